#include "game/core/service/Module.h"
#include "game/core/state/GameFramework.h"
#include "game/data/managers/MoPubAdManager.h"

namespace game {

namespace {

engine::Task StartRunningInNextFrame(engine::Handle<StateBase> state) {
    co_await engine::NextFrame();
    if (state) state->changeToState = GetString(EGameState::Running);
}

}

// The first state after a start or restart. One frame later, GameRunningState takes its place. If that can't
// begin, this state is entered again; a request made in OnEnter would then be lost, so a task makes it.
class GameInitializeState : public StateBase {
protected:
    void OnEnter() override {
        if (auto videos = Module<MoPubAdManager>::Instance()) videos->Initialize();
        GameFramework::RunTask(StartRunningInNextFrame(*this));
    }
};
REGISTER_STATE("GameLogic.State.GameState", GameInitializeState)

}
