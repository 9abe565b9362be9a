// The older match: played over HTTP, for whoever has no connection to the match server. Both players throw a
// round at once, and then see what the other one has thrown.
#pragma once
#include "game/play/match/NewMatchPlay.h"

namespace game {

class ThrowData;

class MatchPlay final : public NewMatchPlay {
public:
    void Update() override;
    void Dispose() override;
    bool Leave() override;

    void EnterTurn(Heard<RoundEnterResponseData> begun) override;
    void WatchTurn(Heard<RemoteRoundEnterResponseData> begun) override;
    void ThrowRequest(bool timeout, int ballIndex) override;
    void ShowThrowRequestLoading() override;
    void TellEmoji(int id) override;
    void UpdateCountdown() override;
    void BallEnterGutter() override;
    bool IsOlder() const override { return true; }
    void GiveBack(float seconds) override;

protected:
    void Connect() override;
    void Tell(const BallMoveData& move) override { Thrown().ballMoveDataList.push_back(move); }
    void Upload(std::shared_ptr<const PlaybackData> record) override;
    void AskForResult() override;

private:
    int RealRound() const { return currentRound + replayCount; }
    template <class F> auto OfThisThrow(F heard); // later answers are nobody's

    engine::Task PackThrow(std::shared_ptr<const RoundThrowRequest> result,
                           std::shared_ptr<const ThrowData> record);
    void SendThrow(std::shared_ptr<const RoundThrowRequest> result, const std::string& record);
    void RequestWaitDelay();
    void RequestResult();
    void RequestThrowData(); // the opponent's next one, if there is any in this round
    int NextOfOpponent();    // 0: none
    void BeginWatching();

    bool IsAnswered(EErrorCode code) { // false: it may go better next time
        return code != EErrorCode::ServerInnerError && CommonStatusCodeHandle(code);
    }
    // With a way to try again; the match waits meanwhile.
    void Fail(EErrorCode code, const std::string& info, std::function<void()> retry);
    void AskAgain(EErrorCode code, const std::string& info, std::function<void()> retry);
    void ThrowRequestTimeout();

    float CatchUp(float most); // takes so much of the time in the background at once
    float BeginTurn(float longest);
    void CountTimeAway();
    float EndOfTurn();

    std::optional<float> waitDuration; // before the opponent's first throw is shown; nothing: not known yet
    Heard<RemoteRoundEnterResponseData> watch;
    // On the real-time clock.
    double watchSince = 0, turnBegan = 0, lastUpdate = 0;
    std::optional<double> uploadAwaited;
    bool isTurnOver = false; // what is left of the time in the background is for the next one
    engine::Handle<IRequest> delayRequest, opponentDataRequest, throwRequest, resultRequest, emojiRequest;
};

}
