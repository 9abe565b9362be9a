// A match that is being played. It knows players by their seats: 0 begins each round. Nothing that it hears
// is taken for true; what makes no sense, or can't be answered yet, gets no answer, and clients ask again.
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
        std::function<void(int turn, std::string record)> keep; // for the match to go on after a restart
        std::function<bool(int seat, const ToldThrow&)> believes = [](int, const ToldThrow&) { return true; };
    };
    struct End {
        int winner = 0;
        EMatchEndReason loserBecause{}; // None: by its score
    };

    // `turns`: what was kept of a match that goes on.
    Match(MatchPlan plan, Outside outside, const std::vector<std::string>& turns = {});

    const MatchPlan plan;
    const MatchProgress& Progress() const { return progress; }
    const std::optional<End>& Ended() const { return end; }
    bool WasIdle() const; // it ended without a throw, and the winner didn't care either
    const std::vector<int>& OfferedBalls() const { return turns.back()->balls; } // of whose turn it is
    int TurnsPlayed() const; // in which something was thrown, or the time ran out
    bool IsEndless() const { return progress.Now().replayCount >= kMostTies; }

    void OnRequest(int seat, const RequestWrapper& request);
    void SetHere(int seat, bool isHere); // whether the player has a connection
    void Leave(int seat) { GiveUp(seat, EMatchEndReason::PlayerLeave); }
    void Vanish(int seat) { GiveUp(seat, EMatchEndReason::PlayerDisconnected); } // its game has ended
    void Step();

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
        bool isTimeout = false, isSkipped = false; // before its time was over
        int doubts = 0;

        bool IsOver() const { return result || isTimeout; }
        FIELDS(step, preparedAt, enteredAt, beganAt, thrownAt, doubtedAt, balls, moves, thrown, result,
               record, isTimeout, isSkipped)
    };
    struct Seat {
        std::optional<double> awaySince;
        int missed = 0; // turns, one after another
        int emoji = 0;
        const Turn* watched = nullptr;
        std::optional<RequestWrapper> waiting; // for a turn to begin
    };

    void OnRoundEnter(int seat, const RequestWrapper& request);
    void OnBallOperation(int seat, const RequestWrapper& request);
    void OnThrowBall(int seat, const RequestWrapper& request);
    void OnUploadThrowData(int seat, const RequestWrapper& request);
    void OnRemoteRoundEnter(int seat, const RequestWrapper& request);
    void OnRemoteRoundCheck(int seat, const RequestWrapper& request);
    void OnSyncMatchData(int seat, const RequestWrapper& request);
    void OnSendEmoji(int seat, const RequestWrapper& request);

    template <class T> Turn* Find(const T& data, int thrower);
    template <class T> void Answer(int seat, const RequestWrapper& request, const T& data);
    template <class T> void Push(int seat, const T& data, EMessageType type, std::string record = {});
    bool IsWatched(const Turn& turn) const {
        return seats[std::size_t(1 - turn.step.player)].watched == &turn;
    }

    Turn& Now() { return *turns.back(); }
    void PrepareTurn();
    void ForgetOldRecords();
    void GoOn(const std::string& kept); // the turn that was prepared
    void KeepTurn() { outside.keep(int(turns.size()) - 1, engine::WriteJson(Now())); }
    void TryToBegin();
    void AnswerBegun(int seat, const RequestWrapper& request);
    void Repeat(int watcher);                 // all that it should have heard of the turn
    template <class T> void Change(T change); // of the turn
    void Score(int fallen);
    void Miss(bool isSkipped = false);
    void GiveUp(int seat, EMatchEndReason reason);

    const Outside outside;
    MatchProgress progress;
    std::vector<std::unique_ptr<Turn>> turns; // all of them, for a game may be behind; the last ones whole
    std::array<Seat, 2> seats;
    std::optional<End> end;
};

}
