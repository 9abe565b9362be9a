// The match server without its network: it hears of connections and frames, and answers through `wire`. It
// finds opponents, runs all online matches, settles them (SettleMatch gives the prizes), and carries the chat
// of clubs.
#pragma once
#include "server/core/Connections.h"
#include "server/core/Match.h"
#include "server/core/Searches.h"
#include "server/rules/ClubChat.h"
#include "server/rules/Matches.h"
#include "server/store/Store.h"

namespace game::server {

class MatchServer {
public:
    MatchServer(Store& store, Wire wire); // goes on with the matches that a restart has interrupted

    // `from`: the address of another machine; empty for this one.
    void OnOpened(ConnectionId connection, std::string_view token, const std::string& from = {});
    void OnReceived(ConnectionId connection, std::string_view frame);
    void OnClosed(ConnectionId connection);
    void Step(); // call it several times a second

    const Match* Playing(PlayerId player) const; // the player's current match; null: none

    // ---- for the hall that sends sparring partners

    struct Waiting {
        PlayerId player = 0;
        MatchWish wish;
    };
    // Players who have searched for an opponent for at least so many seconds.
    std::vector<Waiting> WaitingFor(double seconds) const;
    // The next sparring partner that searches is paired with this player.
    void CallPartnerFor(PlayerId player) { calledFor = player; }
    void StopWaiting(PlayerId player);  // for a match, in any way
    void GiveUpSearch(PlayerId player); // no match can be saved, which the player is told

private:
    struct Ready {
        std::string match;
        RequestWrapper request;
    };
    // A match that goes on, or has ended lately.
    struct Running {
        std::unique_ptr<Match> match;    // never null
        std::array<int, 2> requestIds{}; // of both players' searches, by seat
        // What both players were told at the end, by seat. Nothing until the match is settled.
        std::optional<std::array<MatchEndResponseData, 2>> results;
        double endedAt = 0;

        const MatchPlan& Plan() const { return match->plan; }
        int SeatOf(PlayerId player) const { return match->plan.SeatOf(player); }
        bool IsSettled() const { return results.has_value(); }
    };

    // ---- what games ask, while they are connected

    using Action = void (MatchServer::*)(PlayerId, const RequestWrapper&);
    void Answer(PlayerId player, const RequestWrapper& request);
    void Reply(PlayerId player, const RequestWrapper& request, EErrorCode status, std::string data = {});
    void OnSearch(PlayerId player, const RequestWrapper& request);
    void OnCancel(PlayerId player, const RequestWrapper& request);
    void OnChallengeReady(PlayerId player, const RequestWrapper& request);
    void OnTurn(PlayerId player, const RequestWrapper& request);
    void OnLeave(PlayerId player, const RequestWrapper& request);
    void OnMatchResult(PlayerId player, const RequestWrapper& request);
    void OnReadChat(PlayerId player, const RequestWrapper& request);
    void OnSendStamp(PlayerId player, const RequestWrapper& request);

    // ---- before a match

    std::optional<PlayerId> FindOpponent(PlayerId player, const MatchWish& wish, const Company& company);
    void Pair(PlayerId player, const MatchWish& wish, const RequestWrapper& request, PlayerId opponent);
    void TellFound(const Running& running, PlayerId player);
    bool TellFoundAgainOrLeave(PlayerId player, EMatchType wanted, int requestId); // false: there is no match
    void TellReady(PlayerId player, const RequestWrapper& request, const MatchPlan& plan);

    // ---- matches

    void RestoreMatches();
    void Begin(const MatchPlan& plan, std::array<int, 2> requestIds);
    Running& Open(const MatchPlan& plan, const std::vector<std::string>& keptTurns = {});
    bool Believes(PlayerId player, const ToldThrow& told, const MatchLane& lane);
    Running* FindMatch(PlayerId player); // the player's latest match; null: none
    void Leave(Running& running, PlayerId player);
    void EndMatch(PlayerId player, const std::string* match); // see Lobby::endMatch
    // Gives prizes and tells the result. `gone`: a player whose game was closed, and can't be told.
    void Settle(Running& running, PlayerId gone = 0);
    void TellEnd(const Running& running, int seat);

    // ---- steps

    void CloseReplaced();
    void StepMatches();
    void SettleAnewAfterFailures();
    void SettleEnded();
    void ForgetOldMatches();
    void ForgetAbsent();

    // ---- the chat of clubs

    void ReplyChat(PlayerId player, const RequestWrapper& request, ChatReply reply);
    void TellClubs(); // sends new messages to members who are here

    Store& store;
    Connections connections;

    Searches searches;
    std::map<PlayerId, int> cancelled; // the latest search that each player has cancelled, by its request
    PlayerId calledFor = 0;            // see CallPartnerFor
    std::map<PlayerId, Ready> ready;   // players who wait for a friend to begin an arranged match

    std::map<std::string, Running> matches;   // by id
    std::map<PlayerId, std::string> matchOf;  // the latest one of each player
    std::vector<std::string> endedByRequests; // matches that requests to the game server have ended
};

}
