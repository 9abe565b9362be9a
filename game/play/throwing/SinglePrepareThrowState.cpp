#include "game/play/throwing/EBowlingPlayState.h"
#include "game/play/throwing/LocalPrepareThrowState.h"
#include "game/simulation/RegularBowlingScene.h"

namespace game {

// Aiming where only one player throws: in levels, the daily challenge and the fun modes.
class SinglePrepareThrowState : public LocalPrepareThrowState {
protected:
    void OnValidRelease() override {
        Play().throwParam = throwParam;
        Match().ConsumeCurrentChooseBall();
        changeToState = GetString(EBowlingPlayState::SingleBallPullBack);
    }
    void OnResetBowlingBall() override {
        LocalPrepareThrowState::OnResetBowlingBall();
        changeToState = GetString(EBowlingPlayState::ChooseBall);
    }
};
REGISTER_STATE("GameLogic.State.BowlingPlayState", SinglePrepareThrowState)

}
