#include "game/play/throwing/ChooseBallState.h"

#include "engine/base/Clock.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/platform/Input.h"
#include "engine/tween/Tween.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/play/ToturialPlay.h"
#include "game/play/throwing/EBowlingPlayState.h"
#include "game/simulation/RegularBowlingScene.h"

namespace game {

REGISTER_STATE("GameLogic.State.BowlingPlayState", ChooseBallState)

void ChooseBallState::OnEnter() {
    auto* returned = std::any_cast<ChooseBowlingParam>(&param);
    Lane().Balls().OnChooseBallEnter(EPlayer::LocalPlayer, Match(), {},
                                     returned ? std::optional(*returned) : std::nullopt);
    Lane().CameraChooseBall();
    SignalMgr::Raise<EGameEvent::PlayerRoundEnter>(EPlayer::LocalPlayer);
    click = SignalMgr::Subscribe<EGameEvent::ChooseBallClick>(this, &ChooseBallState::OnChooseBall);
    complete =
        SignalMgr::Subscribe<EGameEvent::ChooseBallComplete>(this, &ChooseBallState::OnChooseBallComplete);
}

// Whoever already throws needn't see the ball roll to its place.
void ChooseBallState::OnUpdate() {
    const auto isNew = [](const engine::Touch& touch) {
        return touch.phase == engine::TouchPhase::Began &&
               !engine::CanvasInput::BeganOnInterface(touch.finger);
    };
    if (confirmed && std::ranges::any_of(engine::Input::Touches(), isNew))
        return engine::Tween::KillAll(Lane().bowlingBall().Owner(), true);
    constexpr float kPatience = 5;
    const float before = std::exchange(waited, waited + engine::Clock::FrameDelta());
    if (!confirmed && before <= kPatience && waited > kPatience)
        SignalMgr::Raise<EGameEvent::ChooseBallLate>();
}

void ChooseBallState::OnExit() {
    click.Reset();
    complete.Reset();
}

void ChooseBallState::OnChooseBall(int ballIndex) {
    if (std::exchange(confirmed, true)) return;
    Lane().Balls().ChooseBallConfirm(ballIndex, EPlayer::LocalPlayer, Match());
}

// The tutorial goes on by itself.
void ChooseBallState::OnChooseBallComplete() {
    if (!Module<ToturialPlay>::Instance()) changeToState = GetString(EBowlingPlayState::SingleLocalPrepare);
}

}
