// An online match: two players take turns on one lane. What the player throws goes to the match server, what
// the opponent throws comes from there. MatchPlayState makes it on entry, from MatchInfoKeeper.
//
// This class leads from throw to throw, counts scores, and talks to the server. What happens in a throw is
// told in its states (MatchState.h), what happens without a connection in MatchLink, and how the match ends
// in MatchEnd. The older match over HTTP, MatchPlay, derives from it.
#pragma once
#include "common/rules/ScoreKeeper.h"
#include "common/tables/PinSolution.h"
#include "game/core/state/StateManager.h"
#include "game/play/RegularPlay.h"
#include "game/play/match/MatchEnd.h"
#include "game/play/match/MatchLink.h"
#include "game/play/match/OpponentThrows.h"

namespace game {

class BattleTimer;
class BattleWindow;

class NewMatchPlay : public RegularPlay {
public:
    static constexpr float kLongestTurn = 3600; // seconds that a server may tell

    static NewMatchPlay* Current(); // the running match, also an older one, or null; defined in MatchPlay.cpp
    NewMatchPlay();
    void Update() override;
    void Dispose() override;

    MatchLink link{*this};
    MatchEnd end{*this};

    // ---- for windows
    std::optional<PinSolution> CurPinSolution() const; // where the pins stand; empty for the usual triangle
    int GetTotalScore(EPlayer player) const { return scores[int(player)].totalScore(); }
    bool IsDecided() const; // somebody has won, and leaving changes that no more
    virtual bool Leave();   // asks the server to end the match; false: there is no connection to it
    void LeaveMatch();      // shows the lobby, without a word to the server

    // ---- for MatchEnd
    virtual void AskForResult();
    void StopThrows();
    engine::Task HideBehindResult(); // the lane, which stays in sight until the result covers it

    // ---- for the states of a throw
    MatchTurn Turn() const { return {currentRound, currentThrow, replayCount}; }
    bool IsLocalTurn() const { return currenPlayer == EPlayer::LocalPlayer; }
    BattleTimer& Timer() const;         // only during a turn
    float TurnTime() const;             // seconds since the turn began; 0 between turns
    BattleWindow& Window() const;       // in all rounds
    void HideCountdown(EPlayer player); // nothing if the window has gone, as after them
    const PinList& StandingPins() const { return startPins; }
    RoundPlaybackData::Throw& Thrown();              // what is known of the current throw, whoever throws
    bool throwTimeout() { return Thrown().timeout; } // it wasn't thrown in time

    virtual void UpdateCountdown(); // as long as the throw may still begin
    void UpdateEmoji();             // shows those of the opponent that are due
    void ThrowTimeout();            // the turn is over, and the current throw counts nothing
    void ResetCurrentThrowPins();
    void CheckThrowResult() override;
    void DisplayThrowResult() override;
    ERoundStatus GetCurrentThrowStatus() const { return Scores().GetRoundStatus(currentRound); }
    void ShowVelocity(float kmh, float ratio) override;

    // ---- turns begin when the server says so: each asks it, and `begun` gets the answer
    template <class Reply> using ReplyHandler = std::function<void(EErrorCode, const std::optional<Reply>&)>;
    virtual void EnterTurn(ReplyHandler<RoundEnterResponseData> begun);       // the player's
    virtual void WatchTurn(ReplyHandler<RemoteRoundEnterResponseData> begun); // the opponent's

    // Asks each second what has become of the opponent's throw, until `request` is aborted.
    void AskAfterThrow(BattleRequests::Request<RemoteRoundCheckResponseData>& request,
                       ReplyHandler<RemoteRoundCheckResponseData> answered);

    // ---- the player's throw is told in two steps: that it was thrown, or not in time, and then its record
    virtual void ThrowRequest(bool timeout, int ballIndex); // later calls for the same throw do nothing
    void UploadPlaybackData();
    void SetReceiveThrowResponse(bool timeout); // the answer to the first
    bool IsDeclaredLate() const { return report.throwAnswer.value_or(false); }
    bool IsUploadLate() const { return report.uploadAnswer.value_or(false); }
    bool localThrowReceived() const { return report.throwAnswer && report.uploadAnswer; }
    virtual void ShowThrowRequestLoading(); // tells the player that the answers are waited for

    // ---- what else the opponent sees
    void TellOperation(BallMoveData move); // what the player does now, before the throw
    virtual void TellEmoji(int id) { BattleRequests::SendEmoji(Turn(), id, TurnTime()); }

    // ---- for the older match
    virtual bool IsOlderMatch() const { return false; } // this is one: it shows throws in its own way
    virtual void ShortenNextTurns(float /*seconds*/) {} // by the time that this turn took too long

protected:
    void PrepareData() override;
    LaneSetup DescribeLane() const override;
    void OnSceneLoadedSetup() override;
    void BeginPlay() override;
    void OnLaneFailed() override;
    void OnRackFull() override;

    // ---- how the server is reached: otherwise in the older match
    virtual void Connect() { link.Start(); }
    virtual void SendMove(const BallMoveData& move) { BattleRequests::BallOperation(move); }
    virtual void Upload(std::shared_ptr<const PlaybackData> record);

    // ---- when the game was away: the older match has its own way to catch up (BackgroundTime)
    virtual bool HasSleptThroughTurn(); // the machine has, and the player's time to throw is over
    virtual void ResumeShownThrow();    // the match was held up while it was shown: it goes on where it was

    virtual bool IsWarnedOfEnd() const { return IsLocalTurn(); } // the player is, as this turn ends

    OpponentThrows opponent;
    // What the server is told of the current throw. The answers, once there, say whether that came too late.
    struct Report {
        std::optional<bool> throwAnswer, uploadAnswer;
        BattleRequests::Request<ThrowBallResponseData> throwRequest;
        BattleRequests::Request<UploadThrowDataResponseData> uploadRequest;
    };
    Report report;

private:
    const BowlingScoreKeeper& Scores() const { return scores[int(currenPlayer)]; }
    std::string TimerName() const; // the state that is this turn's clock
    StateBase* TimerState() const; // null between turns

    void UpdateTurn();
    EPlayer FirstPlayer() const { return firstThrow ? EPlayer::LocalPlayer : EPlayer::RemotePlayer; }
    void NewRound(int round, EPlayer player); // this player's turn in it, with up to three throws
    void NewThrow();
    void PushThrowStates();
    void EndCurrentThrowLogic();
    void ReplayLastRound();
    void WarnOfEnd();

    void OnMesssage(const ResponseWrapper& message);
    void TakeEmoji(const EmojiResponseData& emoji);
    engine::Task Pack(MatchTurn turn, std::shared_ptr<const PlaybackData> record);
    template <class Reply, class F>
    void SendReport(BattleRequests::Request<Reply>& request, float interval, F answered);

    engine::Handle<BattleWindow> battleWindow; // since BeginPlay
    StateManager matchStates{this};
    std::array<BowlingScoreKeeper, 2> scores{BowlingScoreKeeper(1), BowlingScoreKeeper(1)}; // by EPlayer
    bool firstThrow = false; // the player begins each round, not the opponent
    int replayCount = 0;     // how often the last round was played again, after ties

    RoundPlaybackData localRound;                 // the player's throws
    std::vector<EmojiResponseData> emojiDataList; // from the opponent, not shown yet
    engine::Connection messages;

    bool wasPaused = false;   // in the last frame
    bool isTimeShort = false; // the turn is about to end, and its throw may still begin
    bool isWarned = false;    // the player is told of that
    BattleRequests::Request<LeaveMatchResponseData> leaveRequest;
    BattleRequests::Request<MatchResultResponseData> matchResultRequest;
};

}
