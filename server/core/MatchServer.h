// The match server without its network: told of connections and frames, it answers through `wire`.
#pragma once
#include "server/core/Match.h"
#include "server/rules/ClubChat.h"
#include "server/rules/Matches.h"
#include "server/store/Store.h"

namespace game::server {

using ConnectionId = int;

struct Wire {
    std::function<void(ConnectionId, std::string frame)> send;
    std::function<void(ConnectionId)> close; // OnClosed needn't follow
};

class MatchServer {
public:
    MatchServer(Store& store, Wire wire); // matches that a server before this one had begun go on

    void OnOpened(ConnectionId connection, std::string_view token);
    void OnReceived(ConnectionId connection, std::string_view frame);
    void OnClosed(ConnectionId connection);
    void Step(); // several times a second

    struct Waiting {
        PlayerId player = 0;
        MatchWish wish;
    };
    // Whoever has been looking for an opponent for so many seconds.
    std::vector<Waiting> WaitingFor(double seconds) const;
    void StopWaiting(PlayerId player);
    // The next search of a sparring partner is for this player, and ends at once.
    void CallPartnerFor(PlayerId player) { calledFor = player; }
    const Match* Playing(PlayerId player) const; // that hasn't ended; null: none

private:
    struct Search {
        MatchWish wish;
        int requestId = 0;
        double since = 0, lastAsked = 0;
    };
    struct Ready {
        std::string match;
        RequestWrapper request;
    };
    struct Running {
        std::unique_ptr<Match> match;
        std::array<int, 2> requestIds{}; // of the searches that led here
        std::array<bool, 2> heardOf{};   // since it was found
        std::optional<std::array<MatchResultResponseData, 2>> results;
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

    void OnGameBegun(PlayerId player);
    std::optional<PlayerId> FindOpponent(PlayerId player, const MatchWish& wish);
    bool IsPartner(PlayerId player) const { return seats.at(player) < 0; } // who only spars
    Running* FindMatch(PlayerId player);                                   // the latest
    void Begin(const MatchPlan& plan, std::array<int, 2> requestIds);
    Running& Open(const MatchPlan& plan, const std::vector<std::string>& turns = {});
    void TellFound(const Running& running, PlayerId player);
    void Settle(Running& running, PlayerId gone = 0); // who can't hear of it any more
    void ReplyChat(PlayerId player, const RequestWrapper& request, ChatReply reply);
    void TellClubs();
    void CloseOldSeats();
    void TellEnd(const Running& running, int seat);

    void Send(PlayerId player, const ResponseWrapper& frame);
    void Reply(PlayerId player, const RequestWrapper& request, EErrorCode status, std::string data = {});

    Store& store;
    Wire wire;
    // A player's newest connection; what an older one does no longer counts.
    std::map<PlayerId, ConnectionId> seats;
    std::map<PlayerId, std::string> tokens; // by which those have come
    std::map<ConnectionId, PlayerId> players;
    std::map<PlayerId, Search> searches;
    std::map<PlayerId, int> cancelled; // the last request of a search that its player gave up
    PlayerId calledFor = 0;
    std::map<PlayerId, Ready> ready; // for an arranged match; such players don't search
    std::map<std::string, Running> matches;
    std::map<PlayerId, std::string> matchOf;
};

}
