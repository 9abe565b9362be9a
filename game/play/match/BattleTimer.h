// The clock of a turn. It runs on while the match is held up or the game is in the background, but waits for
// a throw that is being shown.
#pragma once
#include "engine/base/Event.h"
#include "game/play/match/MatchState.h"

namespace game {

class BattleTimer : public MatchState<ThrowState> {
public:
    float currentTime() const { return time; } // seconds into the turn, the same throughout a frame
    void ResetRoundEnterTime(float roundTime); // it reads that now
    void ReadClock();                          // before anybody asks

protected:
    void OnEnter() override;
    void OnUpdate() override { Play().UpdateEmoji(); }

private:
    void OnEmojiCallback(int id, EmojiPlayerType player);

    float time = 0;
    double roundEnterTime = 0; // on the real-time clock
    engine::Connection emoji;
};

class LocalBattleTimer final : public BattleTimer {
public:
    bool enterResponse = false; // the server has begun the turn

protected:
    void OnEnter() override;

private:
    void OnRoundEnterResponse(EErrorCode code, const std::optional<RoundEnterResponseData>& data);
};

}
