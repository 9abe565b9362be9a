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
    if (!untilStart || IsPaused()) return;
    *untilStart -= engine::Clock::FrameDelta();
    if (*untilStart > 0) return;
    Reset();
    NewRound();
}

void ActivityPlay::Reset() {
    untilStart.reset();
    SoloPlay::Reset();
}

bool ActivityPlay::HasThrown() const {
    return currentRound > 0 && (currentRound > 1 || currentThrow > 1 || !IsAiming());
}

void ActivityPlay::GiveUp() {
    if (!isUnthrown) return Leave();
    const auto listens = [play = engine::Handle(*this)] { return bool(play); };
    const auto leave = engine::Guarded(this, &ActivityPlay::Leave);
    SendWithRetry(listens, [this](auto reply) { return AskForTries(reply); }, leave,
                  {.isVital = false, .noHandler = leave, .isOwed = true});
}

void ActivityPlay::ShowVelocity(float kmh, float ratio) { hud->ShowVelocityBoard(kmh, ratio); }

void ActivityPlay::HoldForUpload() {
    ending = hud->StandStill(); // it is too late to leave
    stake = GameFramework::Hold({.lastWord = [this](PopupHandler then) {
        quit = std::move(then);
        return true;
    }});
}

RequestFailure ActivityPlay::UploadFailure() {
    return OwedResult(engine::Guarded(this, [this] { EndUpload([this] { Leave(); }); }));
}

void ActivityPlay::EndUpload(const PopupHandler& next) {
    stake.reset();
    const PopupHandler then = quit ? quit : next;
    quit = {};
    then();
}

}
