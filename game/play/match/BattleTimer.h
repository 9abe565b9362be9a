// The clock of a turn in an online match: both games tell each other what happens, and show it, by this time.
// It runs on while the connection is lost or the game is in the background. Then a throw that was being shown
// would be missed, so that NewMatchPlay sets the clock back.
//
// It is a state that stays below all others of the turn. It passes on emojis, too, as they carry its time.
#pragma once
#include "engine/base/Event.h"
#include "game/play/match/MatchState.h"

namespace game {

class BattleTimer : public MatchState<ThrowState> {
public:
    float currentTime() const { return time; } // seconds since the turn began; the same throughout a frame
    // As the server tells the time, or back, so that a throw is seen whole.
    void ResetRoundEnterTime(float roundTime);
    void ReadClock(); // once a frame, before the other states update

protected:
    void OnEnter() override;
    void OnUpdate() override { Play().UpdateEmoji(); }

private:
    void OnEmojiCallback(int id, EmojiPlayerType player);

    float time = 0;
    double roundEnterTime = 0; // on the real-time clock
    engine::Connection emoji;
};

// In the player's own turn, which begins when the server says so.
class LocalBattleTimer final : public BattleTimer {
public:
    bool HasBegun() const { return enterResponse; } // the server has said so, or that the match is over

protected:
    void OnEnter() override;

private:
    void OnRoundEnterResponse(EErrorCode code, const std::optional<RoundEnterResponseData>& data);

    bool enterResponse = false;
};

}
