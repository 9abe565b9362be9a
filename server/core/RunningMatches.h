// All online matches that go on, or have ended lately: begins them, settles them (SettleMatch gives the
// prizes), and tells players how they have ended. After a restart it goes on with those that it has
// interrupted.
#pragma once
#include "server/core/Connections.h"
#include "server/core/Match.h"
#include "server/store/Store.h"

namespace game::server {

struct RunningMatch {
    std::unique_ptr<Match> match;    // never null
    std::array<int, 2> requestIds{}; // of both players' searches, by seat
    // What both players were told at the end, by seat. Nothing until the match is settled.
    std::optional<std::array<MatchEndResponseData, 2>> results;
    double endedAt = 0;

    const MatchPlan& Plan() const { return match->plan; }
    int SeatOf(PlayerId player) const { return match->plan.SeatOf(player); }
    bool IsSettled() const { return results.has_value(); }
};

class RunningMatches {
public:
    RunningMatches(Store& store, const Connections& connections);

    RunningMatch* Find(const std::string& id) { return FindIn(matches, id); } // null: forgotten, or unknown
    RunningMatch* LatestOf(PlayerId player);                                  // null: none
    bool IsPlaying(PlayerId player); // in a match that isn't settled yet

    // Both players leave the match that they are in.
    RunningMatch& Begin(const MatchPlan& plan, std::array<int, 2> requestIds);
    void Leave(RunningMatch& running, PlayerId player);
    void EndByRequest(PlayerId player, const std::string* match); // see Lobby::endMatch
    // For a match that has ended; once. `gone`: a player whose game was closed, and can't be told.
    void Settle(RunningMatch& running, PlayerId gone = 0);
    void TellEnd(const RunningMatch& running, int seat); // for a match that is settled

    void Step(); // call it several times a second
    void ForgetOld();

private:
    void Restore();
    RunningMatch& Open(const MatchPlan& plan, const std::vector<std::string>& keptTurns = {});
    bool Believes(PlayerId player, const ToldThrow& told, const MatchLane& lane);
    void SettleAnewAfterFailures();
    void SettleEnded();

    Store& store;
    const Connections& connections;
    std::map<std::string, RunningMatch> matches; // by id
    std::map<PlayerId, std::string> latest;      // the latest one of each player
    std::vector<std::string> endedByRequests;    // matches that requests to the game server have ended
};

}
