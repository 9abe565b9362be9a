// A match in progress. Players are known by their seats; seat 0 begins each round. Clients aren't trusted: a
// request that makes no sense, or can't be answered yet, gets no answer, and clients repeat theirs.
#pragma once
#include "common/records/Envelopes.h"
#include "common/records/MatchFrames.h"
#include "common/rules/MatchProgress.h"
#include "engine/base/Json.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Judge.h"
#include "server/store/Lobby.h"

namespace game::server {

class Match {
public:
    struct Outside {
        std::function<double()> now; // seconds
        std::function<void(int seat, const ResponseWrapper& frame)> tell;
        std::function<void(int turn, std::string record)> keep; // saves a turn, to survive a restart
        // Seconds since the player's connection gave its last sign of life; there may be none.
        std::function<double(int seat)> silence = [](int) { return 0; };
        std::function<bool(int seat, const ToldThrow&)> believes = [](int, const ToldThrow&) { return true; };
        std::function<bool()> isOwnServer = [] { return false; };
    };

    // `turns`: the saved turns, to resume a match after a restart.
    Match(MatchPlan plan, Outside outside, const std::vector<std::string>& turns = {});

    const MatchPlan plan;
    const MatchProgress& Progress() const { return progress; }
    const std::optional<MatchCourse>& Ended() const { return end; }
    bool HasCome(int seat) const { return seats[std::size_t(seat)].hasCome; }    // its game has responded
    const std::vector<int>& OfferedBalls() const { return turns.back()->balls; } // for the current player

    void OnRequest(int seat, const RequestWrapper& request);
    void SetHere(int seat, bool isHere); // whether the player is connected
    void Leave(int seat) { End(1 - seat, EMatchEndReason::PlayerLeave); }
    void Vanish(int seat) { End(1 - seat, EMatchEndReason::PlayerDisconnected); } // its game was closed
    void CallOff() { end = MatchCourse(); }
    void Step();
    void ForgetRecords(std::size_t matches); // for which there is no room

private:
    struct Turn {
        MatchStep step;
        double preparedAt = 0;
        std::optional<double> enteredAt, beganAt, thrownAt, doubtedAt;
        std::vector<int> balls;
        std::vector<BallMoveData> moves;
        std::optional<RemoteThrowResponseData> thrown;
        std::optional<TransmitThrowDataResponseData> result;
        std::string record;
        bool isTimeout = false, isSkipped = false; // skipped: ended before its time was over
        bool isLastChance = false;                 // who misses it, too, loses the match
        int doubts = 0;
        double before = 0; // seconds that it may have lasted before the server began anew

        bool IsOver() const { return result || isTimeout; }
        FIELDS(step, preparedAt, enteredAt, beganAt, thrownAt, doubtedAt, balls, moves, thrown, result,
               record, isTimeout, isSkipped)
    };
    struct Seat {
        std::optional<double> awaySince;
        bool hasBeenHere = false; // since the server began
        bool hasCome = false;
        bool mayLeave = false; // at no cost, as its game knows
        double delay = 0;      // seconds by which it has held up the match so far
        int missed = 0;        // consecutive turns without a throw
        int emoji = 0;
        const Turn* watched = nullptr;
        const Turn* sent = nullptr;            // the turn whose record is under way on its connection,
        double arrivesAt = 0;                  // at the latest, however slow the line is
        std::optional<RequestWrapper> waiting; // to be answered when the next turn begins
    };

    void OnRoundEnter(int seat, const RequestWrapper& request);
    void OnBallOperation(int seat, const RequestWrapper& request);
    void OnThrowBall(int seat, const RequestWrapper& request);
    void OnUploadThrowData(int seat, const RequestWrapper& request);
    void OnRemoteRoundEnter(int seat, const RequestWrapper& request);
    void OnRemoteRoundCheck(int seat, const RequestWrapper& request);
    void OnSyncMatchData(int seat, const RequestWrapper& request);
    void OnSendEmoji(int seat, const RequestWrapper& request);
    void OnLeaveMatch(int seat, const RequestWrapper&) { Leave(seat); }

    template <class T> Turn* Find(const T& data, int thrower);
    template <class T> void Answer(int seat, const RequestWrapper& request, const T& data);
    template <class T> void Push(int seat, const T& data, EMessageType type, std::string record = {});
    void PushResult(int seat, const Turn& turn);
    void TellOfOpponent(int seat);
    bool IsWatched(const Turn& turn) const {
        return seats[std::size_t(1 - turn.step.player)].watched == &turn;
    }

    struct Hold { // who has to act next, and for how many seconds longer than it usually takes
        int seat = 0;
        double seconds = 0;
    };
    Hold Held() const;
    double ShownUntil() const; // the last throw, by both games
    double ThrowerDueAt() const;
    bool IsTooLong(double atOnce) const; // the hold: `atOnce` is the most if nothing was held up before
    void CountHold() { seats[std::size_t(Held().seat)].delay += std::max(0., Held().seconds); }

    double Time() const;
    double Age() const { return outside.now() - turns.front()->preparedAt; } // since the server began
    Turn& Now() { return *turns.back(); }
    void PrepareTurn();
    void ForgetOldRecords();
    void GoOn(const std::string& kept); // resumes a saved turn
    void KeepTurn() { outside.keep(int(turns.size()) - 1, engine::WriteJson(Now())); }
    void TryToBegin();
    bool IsTimeOver() const; // of a turn without a throw
    void AnswerBegun(int seat, const RequestWrapper& request, const Turn& turn);
    void Repeat(int watcher);                 // sends all messages of the current turn again
    template <class T> void Change(T change); // changes the current turn and saves it
    void Score(int fallen);
    void Miss(bool isSkipped = false);
    bool HasLetWait(int seat) const;
    bool MayLeave(int seat) const;                                        // without losing anything
    MatchCourse CourseIf(int winner, EMatchEndReason loserBecause) const; // it ended now
    void End(int winner, EMatchEndReason loserBecause = EMatchEndReason::None);

    const Outside outside;
    MatchProgress progress;
    std::vector<std::unique_ptr<Turn>> turns; // since a client may lag; old ones without records
    std::array<Seat, 2> seats;
    std::optional<double> emptySince; // neither player is there
    double emptyFor = 0;              // seconds before that
    std::optional<MatchCourse> end;
};

}
