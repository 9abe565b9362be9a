// The match server without its network: it is told of connections and frames, and answers through `wire`.
#pragma once
#include "server/core/Match.h"
#include "server/core/Searches.h"
#include "server/rules/ClubChat.h"
#include "server/rules/Matches.h"
#include "server/store/Store.h"

namespace game::server {

using ConnectionId = int;

struct Wire {
    std::function<void(ConnectionId, std::string frame)> send;
    std::function<void(ConnectionId)> close; // without a call of OnClosed
    // Seconds since its last sign of life. Without it, nobody is ever silent.
    std::function<double(ConnectionId)> silence = {};
};

class MatchServer {
public:
    MatchServer(Store& store, Wire wire); // resumes the matches that a restart has interrupted

    // `from`: the address of another machine.
    void OnOpened(ConnectionId connection, std::string_view token, const std::string& from = {});
    void OnReceived(ConnectionId connection, std::string_view frame);
    void OnClosed(ConnectionId connection);
    void Step(); // call it several times a second

    struct Waiting {
        PlayerId player = 0;
        MatchWish wish;
    };
    // Players who have searched for an opponent for at least so many seconds.
    std::vector<Waiting> WaitingFor(double seconds) const;
    void StopWaiting(PlayerId player);
    void GiveUpSearch(PlayerId player); // no match can be kept, which the player hears
    // The next sparring partner that searches is paired with this player at once.
    void CallPartnerFor(PlayerId player) { calledFor = player; }
    const Match* Playing(PlayerId player) const; // the player's current match; null: none

private:
    struct Ready {
        std::string match;
        RequestWrapper request;
    };
    struct Running {
        std::unique_ptr<Match> match;
        std::array<int, 2> requestIds{}; // of both players' searches
        std::optional<std::array<MatchEndResponseData, 2>> results;
        double endedAt = 0;
    };
    using Action = void (MatchServer::*)(PlayerId, const RequestWrapper&);

    void Answer(PlayerId player, const RequestWrapper& request);
    void OnSearch(PlayerId player, const RequestWrapper& request);
    void OnCancel(PlayerId player, const RequestWrapper& request);
    void OnChallengeReady(PlayerId player, const RequestWrapper& request);
    void OnLeave(PlayerId player, const RequestWrapper& request);
    void OnMatchResult(PlayerId player, const RequestWrapper& request);
    void OnReadChat(PlayerId player, const RequestWrapper& request);
    void OnSendStamp(PlayerId player, const RequestWrapper& request);
    void OnOfMatch(PlayerId player, const RequestWrapper& request);

    void EndMatch(PlayerId player, const std::string* match); // see Lobby::endMatch
    void SettleAnewAfterFailures();
    std::optional<PlayerId> FindOpponent(PlayerId player, const MatchWish& wish, const Company& company);
    bool IsPartner(PlayerId player) const { return seats.at(player) < 0; } // a sparring partner
    Running* FindMatch(PlayerId player);                                   // the player's latest match
    void Begin(const MatchPlan& plan, std::array<int, 2> requestIds);
    Running& Open(const MatchPlan& plan, const std::vector<std::string>& turns = {});
    void TellFound(const Running& running, PlayerId player);
    void Settle(Running& running, PlayerId gone = 0); // `gone`: a player who can't be told the result
    void ReplyChat(PlayerId player, const RequestWrapper& request, ChatReply reply);
    void TellClubs();
    void CloseOldSeats();
    double SilenceOf(PlayerId player) const;
    void TellEnd(const Running& running, int seat);

    void Send(PlayerId player, const ResponseWrapper& frame);
    void Reply(PlayerId player, const RequestWrapper& request, EErrorCode status, std::string data = {});

    Store& store;
    Wire wire;
    // Each player's newest connection; older ones are ignored.
    std::map<PlayerId, ConnectionId> seats;
    std::map<PlayerId, std::string> tokens; // session tokens of these connections
    std::map<ConnectionId, PlayerId> players;
    std::set<PlayerId> readable; // players whose games send and receive plain records
    Searches searches;
    std::map<PlayerId, int> cancelled; // the last search request that each player has cancelled
    PlayerId calledFor = 0;
    std::map<PlayerId, Ready> ready; // players who wait for an arranged match to begin
    std::map<std::string, Running> matches;
    std::map<PlayerId, std::string> matchOf;
    std::vector<std::string> endedByRequests; // of the game server, each with its own transaction
};

}
