#include "game/play/throwing/ChooseBallState.h"

#include "engine/base/Clock.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/platform/Input.h"
#include "engine/tween/Tween.h"
#include "game/core/service/Module.h"
#include "game/play/ToturialPlay.h"
#include "game/play/throwing/EBowlingPlayState.h"
#include "game/simulation/RegularBowlingScene.h"

namespace game {

REGISTER_STATE("GameLogic.State.BowlingPlayState", ChooseBallState)

void ChooseBallState::OnEnter() {
    auto* returned = std::any_cast<ChooseBowlingParam>(&param); // a ball that the player has put back
    Lane().Balls().OnChooseBallEnter(EPlayer::LocalPlayer, Match(), {},
                                     returned ? std::optional(*returned) : std::nullopt);
    Lane().CameraChooseBall();
    SignalMgr::Raise<EGameEvent::PlayerRoundEnter>(EPlayer::LocalPlayer);
    signals.Add<EGameEvent::ChooseBallClick>(this, &ChooseBallState::OnChooseBall);
    signals.Add<EGameEvent::ChooseBallComplete>(this, &ChooseBallState::OnChooseBallComplete);
}

void ChooseBallState::OnUpdate() {
    if (!confirmed) return RemindIfLate();
    // Whoever already wants to throw needn't see the ball roll to its place.
    const auto isNew = [](const engine::Touch& touch) {
        return touch.phase == engine::TouchPhase::Began &&
               !engine::CanvasInput::BeganOnInterface(touch.finger);
    };
    if (std::ranges::any_of(engine::Input::Touches(), isNew))
        engine::Tween::KillAll(Lane().bowlingBall().Owner(), true);
}

void ChooseBallState::RemindIfLate() {
    constexpr float kPatience = 5; // seconds
    const bool wasLate = waited > kPatience;
    waited += engine::Clock::FrameDelta();
    if (!wasLate && waited > kPatience) SignalMgr::Raise<EGameEvent::ChooseBallLate>();
}

void ChooseBallState::OnChooseBall(int ballIndex) {
    if (confirmed) return;
    confirmed = true;
    Lane().Balls().ChooseBallConfirm(ballIndex, EPlayer::LocalPlayer, Match());
}

void ChooseBallState::OnChooseBallComplete() {
    const bool isTutorial = Module<ToturialPlay>::Instance(); // which goes on by itself
    if (!isTutorial) changeToState = GetString(EBowlingPlayState::SingleLocalPrepare);
}

}
