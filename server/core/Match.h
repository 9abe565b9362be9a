// An online match in progress: whose turn it is, what both games are told, and how it ends. The two players
// have seats, 0 and 1; the one on seat 0 begins each round. A turn goes like this:
//
//   - The thrower's game enters it, and the watcher's asks to watch it. Once both have, the turn begins.
//   - The thrower aims, which the watcher sees, and throws.
//   - The thrower's game sends the record of the throw, which the watcher gets. The next turn is prepared.
//
// Games aren't trusted: a request that makes no sense, or can't be answered yet, gets no answer. Games then
// ask again.
#pragma once
#include "common/records/Envelopes.h"
#include "engine/base/Json.h"
#include "server/core/Watcher.h"
#include "server/rules/Judge.h"
#include "server/rules/Outcomes.h"
#include "server/store/Lobby.h"

namespace game::server {

class Match {
public:
    // What a match needs of its server.
    struct Outside {
        std::function<double()> now; // seconds
        std::function<void(int seat, const ResponseWrapper& frame)> tell;
        std::function<void(int turn, std::string record)> keep; // saves a turn, so that it survives a restart
        // Seconds since the last sign of life on the player's connection. Infinite without a connection.
        std::function<double(int seat)> silence;
        std::function<bool(int seat, const ToldThrow&)> believes; // whether it can be true
        std::function<bool()> isOwnServer;                        // see Store::IsOwnServer
    };

    // `keptTurns`: the turns that `keep` has saved before a restart. Throws if they can't be read.
    Match(MatchPlan plan, Outside outside, const std::vector<std::string>& keptTurns = {});
    Match(const Match&) = delete; // its parts refer to each other

    const MatchPlan plan;
    const MatchProgress& Progress() const { return progress; }
    const std::optional<MatchCourse>& Ended() const { return end; }      // nothing while it goes on
    bool HasCome(int seat) const { return players[seat].hasCome; }       // its game has sent a request
    const std::vector<int>& OfferedBalls() const { return Now().balls; } // for the current throw

    // Also after the last throw, which one of the games may still have to be shown.
    void OnRequest(int seat, const RequestWrapper& request);
    void SetHere(int seat, bool isHere); // whether the player is connected
    void Step();                         // call it several times a second

    // ---- ways to end it

    void Leave(int seat) { End(1 - seat, EMatchEndReason::PlayerLeave); }
    // The player's game was closed.
    void Vanish(int seat) { End(1 - seat, EMatchEndReason::PlayerDisconnected); }
    void CallOff() { end = MatchCourse(); } // nobody wins, whatever was decided before

    // Forgets old records of throws, for which there is no room with so many matches.
    void ForgetRecords(std::size_t matches);

private:
    struct Player {
        std::optional<double> awaySince;       // without a connection
        bool hasBeenHere = false;              // connected since the server has started
        bool hasCome = false;                  // the game has sent a request
        bool mayLeave = false;                 // at no cost, as the game was told last
        int missed = 0;                        // turns without a throw, one after the other
        int emoji = 0;                         // sent so far
        std::optional<RequestWrapper> waiting; // to be answered when the next turn begins
    };

    // ---- what the games are told

    template <class T> void Answer(int seat, const RequestWrapper& request, const T& data);
    void TellOfOpponent(int seat);
    void TellMayLeave();
    void AnswerBegun(int seat, const RequestWrapper& request, const Turn& turn);
    Watcher& WatcherOf(const Turn& turn) { return watchers[std::size_t(1 - turn.step.player)]; }

    // ---- turns

    Turn& Now() { return *turns.back(); }
    const Turn& Now() const { return *turns.back(); }
    void PrepareTurn();
    void TryToBegin();
    bool IsLastChance(const Turn& turn) const;
    template <class T> void Change(T change); // saves what this does to the current turn
    void KeepTurn() { outside.keep(int(turns.size()) - 1, engine::WriteJson(Now())); }
    void Throw(const ThrowBallRequestData& told);
    void TakeResult(int seat, const UploadThrowDataRequestData& told, std::string record);
    void Miss(bool isSkipped = false); // the current turn ends without a throw
    void Score(int fallen);            // the current turn has ended
    void GoOn(const std::string& keptTurn);
    void ForgetOldRecords();
    bool IsTimeOver() const; // the current turn's, before a throw

    // ---- the end

    void EndIfAway();
    bool HasLetWait(int seat) const; // for longer than the opponent has to bear
    bool MayLeave(int seat) const;   // without losing anything
    MatchCourse CourseIf(int winner, EMatchEndReason loserBecause) const; // as if the match ended now
    // The first call decides. Until the server has settled the match, games can still go on with it.
    void End(int winner, EMatchEndReason loserBecause = EMatchEndReason::None);

    // ---- what games say

    template <class T> Turn* Find(const T& data, int thrower); // null: there is no such turn
    bool Believes(int seat, const UploadThrowDataRequestData& told, const std::string& record) const;
    void OnRoundEnter(int seat, const RequestWrapper& request);
    void OnBallOperation(int seat, const RequestWrapper& request);
    void OnThrowBall(int seat, const RequestWrapper& request);
    void OnUploadThrowData(int seat, const RequestWrapper& request);
    void OnRemoteRoundEnter(int seat, const RequestWrapper& request);
    void OnRemoteRoundCheck(int seat, const RequestWrapper& request);
    void OnSyncMatchData(int seat, const RequestWrapper& request);
    void OnSendEmoji(int seat, const RequestWrapper& request);
    void OnLeaveMatch(int seat, const RequestWrapper&) { Leave(seat); }

    const Outside outside;
    MatchProgress progress;
    std::vector<std::unique_ptr<Turn>> turns; // all, since a game may be behind; at least one
    std::array<Player, 2> players;            // by seat
    MatchClock clock{turns, outside.now};
    std::array<Watcher, 2> watchers; // by seat
    std::optional<MatchCourse> end;
};

}
