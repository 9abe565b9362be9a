#include "game/play/match/BattleTimer.h"

#include "engine/base/Clock.h"
#include "engine/platform/Input.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/ui/framework/UIManager.h"

namespace game {

REGISTER_STATE("GameLogic.State.BattleState", LocalBattleTimer)

void BattleTimer::OnEnter() {
    ResetRoundEnterTime(0);
    emoji = SignalMgr::Subscribe<EGameEvent::EmojiCallBack>(this, &BattleTimer::OnEmojiCallback);
    Play().UpdateCountdown();
}

// While the player aims, the clock only goes as far as touches have been looked at. After a slow frame, a
// throw that was let go in time is seen late, but still counts. Once the ball rolls, time goes on evenly.
void BattleTimer::ReadClock() {
    const bool isAiming = Play().IsLocalTurn() && Play().Thrown().releaseTime == 0;
    const double now = isAiming ? engine::Input::Reached() : engine::Clock::RealTime();
    time = std::max(time, float(now - roundEnterTime));
}

void BattleTimer::ResetRoundEnterTime(float roundTime) {
    time = roundTime;
    roundEnterTime = engine::Clock::RealTime() - roundTime;
}

void BattleTimer::OnEmojiCallback(int id, EmojiPlayerType player) {
    if (player == EmojiPlayerType::Local) Play().TellEmoji(id);
}

void LocalBattleTimer::OnEnter() {
    BattleTimer::OnEnter();
    Play().EnterTurn(Guarded(this, &LocalBattleTimer::OnRoundEnterResponse));
}

void LocalBattleTimer::OnRoundEnterResponse(EErrorCode code,
                                            const std::optional<RoundEnterResponseData>& data) {
    enterResponse = true;
    if (code != EErrorCode::None || !data) return Play().end.HandleStatus(code);
    ResetRoundEnterTime(std::clamp(data->roundElapsedTime, 0.f, NewMatchPlay::kLongestTurn));
    // The server has ended the turn: LocalPullback refuses a throw, and this clock ends the aiming.
    if (data->isTimeout) return Play().SetReceiveThrowResponse(true);
    if (data->isLastChance) UIManager::Instance().ShowTip(LocalizeKey::Get("match_last_chance"), true);
}

class RemoteBattleTimer final : public BattleTimer {
protected:
    void OnEnter() override {
        BattleTimer::OnEnter();
        SignalMgr::Raise<EGameEvent::PlayerRoundEnter>(EPlayer::RemotePlayer);
    }
};
REGISTER_STATE("GameLogic.State.BattleState", RemoteBattleTimer)

}
