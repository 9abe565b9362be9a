// The older match, which developers start from their menu. It is played over HTTP, without a connection to
// the match server: polls ask again and again for what the opponent does. Both players throw a round at the
// same time: EnterTurn begins each throw, SendThrow sends all of it. Then BeginWatching shows what
// RequestThrowData has brought of the opponent's.
//
// Time that the game spends in the background counts, too: it is taken from the player's turns, and skipped
// in what is shown of the opponent's (BackgroundTime).
#pragma once
#include "game/play/match/NewMatchPlay.h"

namespace game {

class ThrowData;

class MatchPlay final : public NewMatchPlay {
public:
    void Update() override;
    void Dispose() override;
    bool Leave() override;

    void EnterTurn(ReplyHandler<RoundEnterResponseData> begun) override;
    void WatchTurn(ReplyHandler<RemoteRoundEnterResponseData> begun) override;
    void ThrowRequest(bool timeout, int ballIndex) override;
    void ShowThrowRequestLoading() override;
    void TellEmoji(int id) override;
    void UpdateCountdown() override;
    void BallEnterGutter() override { LetIntoGutter(); } // the camera changes when the ball is shown again
    bool IsOlderMatch() const override { return true; }
    void ShortenNextTurns(float seconds) override;
    void AskForResult() override;

protected:
    void OnLaneFailed() override { LeaveMatch(); }
    bool HasSleptThroughTurn() override { return false; }
    void ResumeShownThrow() override {}
    bool IsWarnedOfEnd() const override { return true; } // in the opponent's turn, too
    void Connect() override;
    void SendMove(const BallMoveData& move) override { Thrown().ballMoveDataList.push_back(move); }
    void Upload(std::shared_ptr<const PlaybackData> record) override;

private:
    int RealRound() const { return currentRound + Turn().replayCount; } // each round after a tie counts, too

    engine::Task PackThrow(RoundThrowRequest result, std::shared_ptr<const ThrowData> record);
    void SendThrow(const RoundThrowRequest& result, const std::string& record);
    void RequestWaitDelay();
    void RequestResult();
    void RequestThrowData(); // the opponent's next throw, if there is one in this round
    void OnThrowData(MatchTurn asked, EErrorCode code, const std::optional<ThrowDataResponse>& reply,
                     const std::string& info);
    int NextOfOpponent(); // from 1; 0: none
    void BeginWatching();

    // Acts on codes that end the match. False for others: another try may go better.
    bool HandleFinalCode(EErrorCode code) {
        return code != EErrorCode::ServerInnerError && end.CommonStatusCodeHandle(code);
    }
    // Holds the match up until the player has chosen to try again.
    void Fail(EErrorCode code, const std::string& info, std::function<void()> retry);
    void AskAgain(EErrorCode code, const std::string& info, std::function<void()> retry);
    void ThrowRequestTimeout();

    // ---- the time in the background, in seconds
    float CatchUp(float most);      // takes away what is left of it, but no more than this; tells how much
    float BeginTurn(float longest); // catches up as a turn of this length begins; tells by how much
    void CountTimeAway();           // each frame: catches up within the turn
    float EndOfTurn();              // on the turn's clock: when its throw is over, or has to be thrown

    // ---- the player's throw
    engine::Handle<IRequest> throwRequest;
    std::optional<double> uploadAwaited; // since when the player waits for this try's answer; else empty
    // ---- the opponent's
    ReplyHandler<RemoteRoundEnterResponseData> watch; // waits for it to be shown; else empty
    double watchSince = 0;                            // all moments are on the real-time clock
    std::optional<float> waitDuration; // seconds until the first is shown; empty while the server hasn't told
    engine::Handle<IRequest> delayRequest, opponentDataRequest, resultRequest, emojiRequest; // polls
    // ---- the time in the background
    double turnBegan = 0, lastUpdate = 0;
    bool isTurnOver = false; // what is left of it is for the next turn
};

}
