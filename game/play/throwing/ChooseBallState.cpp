#include "engine/base/Clock.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/play/ToturialPlay.h"
#include "game/play/throwing/EBowlingPlayState.h"
#include "game/play/throwing/ThrowState.h"
#include "game/simulation/RegularBowlingScene.h"

namespace game {

// The player picks one of three balls.
class ChooseBallState : public ThrowState {
protected:
    void OnEnter() override {
        auto* returned = std::any_cast<ChooseBowlingParam>(&param);
        Lane().Balls().OnChooseBallEnter(EPlayer::LocalPlayer, Keeper(), {},
                                         returned ? std::optional(*returned) : std::nullopt);
        Lane().CameraChooseBall();
        SignalMgr::Raise<EGameEvent::PlayerRoundEnter>(EPlayer::LocalPlayer);
        click = SignalMgr::Subscribe<EGameEvent::ChooseBallClick>(this, &ChooseBallState::OnChooseBall);
        complete = SignalMgr::Subscribe<EGameEvent::ChooseBallComplete>(
            this, &ChooseBallState::OnChooseBallComplete);
    }

    void OnUpdate() override {
        constexpr float kPatience = 5;
        const float before = std::exchange(waited, waited + engine::Clock::FrameDelta());
        if (!confirmed && before <= kPatience && waited > kPatience)
            SignalMgr::Raise<EGameEvent::ChooseBallLate>();
    }

    void OnExit() override {
        click.Reset();
        complete.Reset();
    }

private:
    static MatchInfoKeeper& Keeper() { return *Module<MatchInfoKeeper>::Instance(); }

    void OnChooseBall(int ballIndex) {
        if (std::exchange(confirmed, true)) return;
        Lane().Balls().ChooseBallConfirm(ballIndex, EPlayer::LocalPlayer, Keeper());
    }
    // The tutorial goes on by itself.
    void OnChooseBallComplete() {
        if (!Module<ToturialPlay>::Instance())
            changeToState = GetString(EBowlingPlayState::SingleLocalPrepare);
    }

    bool confirmed = false;
    float waited = 0;
    engine::Subscription click, complete;
};
REGISTER_STATE("GameLogic.State.BowlingPlayState", ChooseBallState)

}
