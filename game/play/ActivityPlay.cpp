#include "game/play/ActivityPlay.h"

#include "engine/base/Clock.h"
#include "game/core/util/LocalizeKey.h"
#include "game/ui/framework/OwedResult.h"
#include "game/ui/framework/UIManager.h"

namespace game {

void ActivityPlay::StartSoon(ActivityBattleData shown) {
    constexpr float kReadySeconds = 2;
    ending.reset();
    shown.play = engine::Handle(*this);
    hud = static_cast<ActivityBattle*>(
        UIManager::Instance().ShowWindow(EWindow::ActivityBattle, ShowOption::Data(shown)));
    untilStart = kReadySeconds;
    isUnthrown = true;
    stake =
        GameFramework::Hold({.price = [this] { return HasThrown() ? LocalizeKey::Get("leave_try") : ""; }});
}

void ActivityPlay::Update() {
    SoloPlay::Update();
    if (isUnthrown && HasThrown()) isUnthrown = false;
    if (untilStart <= 0 || IsPaused()) return;
    untilStart -= engine::Clock::FrameDelta();
    if (untilStart > 0) return;
    Reset();
    NewRound();
}

void ActivityPlay::Reset() {
    untilStart = 0;
    SoloPlay::Reset();
}

bool ActivityPlay::HasThrown() const {
    return currentRound > 0 && (currentRound > 1 || currentThrow > 1 || !IsAiming());
}

void ActivityPlay::GiveUp() {
    if (!isUnthrown) return Leave();
    const auto leave = engine::Guarded(this, &ActivityPlay::Leave);
    SendWithRetry([play = engine::Handle(*this)] { return bool(play); },
                  [this](auto reply) { return AskForTries(reply); }, leave,
                  {.isVital = false, .noHandler = leave, .isOwed = true});
}

void ActivityPlay::GoOn(const PopupHandler& next) {
    stake.reset();
    const PopupHandler quit = std::exchange(quitsNext, {});
    quit ? quit() : next();
}

void ActivityPlay::ShowVelocity(float kmh, float ratio) { hud->ShowVelocityBoard(kmh, ratio); }

RequestFailure ActivityPlay::UploadFailure() {
    return OwedResult(engine::Guarded(this, [this] { GoOn([this] { Leave(); }); }));
}

}
