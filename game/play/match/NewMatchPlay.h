// An online match: two players take turns on one lane. What the player throws goes to the match server, what
// the opponent throws comes from there. MatchPlayState makes it on entry, from MatchInfoKeeper.
#pragma once
#include "common/rules/ScoreKeeper.h"
#include "common/tables/PinSolution.h"
#include "game/core/state/StateManager.h"
#include "game/play/RegularPlay.h"
#include "game/play/match/MatchLink.h"
#include "game/play/match/OpponentThrows.h"

namespace game {

class BattleTimer;

class NewMatchPlay : public RegularPlay {
public:
    static constexpr float kLongestTurn = 3600; // seconds that a server may tell

    static NewMatchPlay* Current(); // that is played, over whichever protocol; null: none
    NewMatchPlay();
    virtual void Update(); // once a frame
    void Dispose() override;

    // ---- for windows
    enum class EMatchEndType { NormalEnd, LocalDisconnect, LocalLeave, RemoteDisconnect, RemoteLeave };
    EMatchEndType matchEndType{};
    std::string Notice() const;                        // of an end before the last throw
    std::optional<PinSolution> CurPinSolution() const; // nothing for the usual triangle
    int GetTotalScore(EPlayer player) const { return scores[int(player)].totalScore(); }
    // What any reply of a match may say. False for other codes: a fault of the caller's.
    bool CommonStatusCodeHandle(EErrorCode code);
    void EndWith(EErrorCode code);                                                 // nothing but to leave
    void MatchPlayError(IBattleRequest* request) { link.MatchPlayError(request); } // it has timed out
    bool IsOver() const { return isOver; }
    bool IsDecided() const; // all throws are seen, and nobody can lose it any more by leaving
    virtual bool Leave();   // the server ends the match; false: there is no connection to it
    // What MatchInfoKeeper's match costs whoever leaves it, from when it is found until its play holds this.
    [[nodiscard]] static std::shared_ptr<void> HoldFound();

    // ---- for the states of a throw
    MatchLink link{*this};
    MatchTurn Turn() const { return {currentRound, currentThrow, replayCount}; }
    bool IsLocalTurn() const { return currenPlayer == EPlayer::LocalPlayer; }
    BattleTimer& Timer() const; // of this turn
    float TurnTime() const;     // 0 between turns
    BattleWindow& Window() const;
    void HideCountdown(EPlayer player); // also after the window, when the game ends
    const PinList& StandingPins() const { return startPins; }
    RoundPlaybackData::Throw& Thrown(); // what is known of the current throw
    void HandleStatus(EErrorCode code); // a fault where nobody does

    virtual void UpdateCountdown();
    void UpdateEmoji();  // shows those of the opponent that are due
    void ThrowTimeout(); // the current throw counts nothing
    void ResetCurrentThrowPins();
    void CheckThrowResult() override;
    void DisplayThrowResult() override;
    ERoundStatus GetCurrentThrowStatus() const { return Scores().GetRoundStatus(currentRound); }
    void ShowVelocity(float kmh, float ratio) override;

    // ---- turns begin when the server says so
    template <class Reply> using Heard = std::function<void(EErrorCode, const std::optional<Reply>&)>;
    virtual void EnterTurn(Heard<RoundEnterResponseData> begun);
    virtual void WatchTurn(Heard<RemoteRoundEnterResponseData> begun);

    // ---- what the server says of the player's throw
    virtual void ThrowRequest(bool timeout, int ballIndex); // once for each throw
    void UploadPlaybackData();
    void SetReceiveThrowResponse(bool timeout);
    bool IsDeclaredLate() const { return throwAnswer.value_or(false); }
    bool localThrowReceived() const { return throwAnswer && uploadAnswer; }
    bool IsUploadLate() const { return uploadAnswer.value_or(false); }
    virtual void ShowThrowRequestLoading();
    void TellOperation(BallMoveData move); // of now
    virtual void TellEmoji(int id);

    void LeaveMatch();

    // ---- the older match shows throws in its own way
    virtual bool IsOlder() const { return false; }
    virtual void GiveBack(float /*seconds*/) {} // that a turn took too long: the next ones are shorter

protected:
    void PrepareData() override;
    LaneSetup DescribeLane() const override;
    void OnSceneLoadedSetup() override;
    void BeginPlay() override;
    void OnLaneFailed() override;

    // ---- how the server is reached
    virtual void Connect() { link.Start(); }
    virtual void Tell(const BallMoveData& move);
    virtual void Upload(std::shared_ptr<const PlaybackData> record);
    virtual void AskForResult();
    void OnMatchResultResponse(EErrorCode code);
    void MatchPlayFinish(EMatchEndType type);

    OpponentThrows opponent;
    std::vector<EmojiResponseData> emojiDataList; // of the opponent, that wait for their moment
    int replayCount = 0;                          // of the last round, after ties
    bool isOver = false;
    std::shared_ptr<void> stake; // until then
    // Of the current throw. An answer is whether it came too late.
    std::optional<bool> throwAnswer, uploadAnswer;

private:
    const BowlingScoreKeeper& Scores() const { return scores[int(currenPlayer)]; }
    StateBase* TimerState() const; // null between turns

    bool HasSlept();
    void ShowOn();
    void NewRound();
    void NewThrow();
    void EndCurrentThrowLogic();
    void ReplayLastRound();
    void WarnOfEnd();

    void OnMesssage(const ResponseWrapper& message);
    engine::Task Pack(MatchTurn turn, std::shared_ptr<const PlaybackData> record);
    void MatchPlayCleanup();
    void GotoMatchResult();

    StateManager matchStates{this};
    std::array<BowlingScoreKeeper, 2> scores{BowlingScoreKeeper(1), BowlingScoreKeeper(1)}; // by EPlayer
    bool firstThrow = false; // in every round the player comes first

    RoundPlaybackData localRound;
    engine::Connection messages;

    bool wasPaused = false;                     // in the last frame
    bool throwTimeout = false;                  // the current one
    bool isTimeShort = false, isWarned = false; // while a throw may still begin
    BattleRequests::Request<ThrowBallResponseData> throwBallRequest;
    BattleRequests::Request<UploadThrowDataResponseData> uploadThrowDataRequest;

    BattleRequests::Request<LeaveMatchResponseData> leaveRequest;
    BattleRequests::Request<MatchResultResponseData> matchResultRequest;
    bool resultShown = false;
};

}
