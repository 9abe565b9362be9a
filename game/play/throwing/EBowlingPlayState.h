// The states that a throw goes through, on the state machine of its play.
#pragma once
#include <string>

namespace game {

inline constexpr const char* kThrowStates = "GameLogic.State.BowlingPlayState";

enum class EBowlingPlayState {
    SingleLocalPrepare,
    MatchLocalPrepare,
    RemotePrepare,
    SingleBallPullBack,
    MatchBallPullBack,
    RealtimeBowlingMovement,
    SimulateBowlingMovement,
    TestPlayDataPrepareThrow,
    StrikeReplay,
    ChooseBall,
    MatchChooseBall
};

const std::string& GetString(EBowlingPlayState state); // the name of its class

}
