#include "game/play/throwing/EBowlingPlayState.h"

namespace game {

const std::string& GetString(EBowlingPlayState state) {
    static const std::string names[] = {"SinglePrepareThrowState",
                                        "MatchPrepareThrowState",
                                        "RemotePrepareThrowState",
                                        "SingleBallPullBackState",
                                        "SimulateBallPullBackState",
                                        "RealtimeBowlingMovementState",
                                        "SimulateBowlingMovementState",
                                        "TestPlayDataPrepareThrowState",
                                        "StrikeReplayState",
                                        "ChooseBallState",
                                        "MatchChooseBallState"};
    return names[int(state)];
}

}
