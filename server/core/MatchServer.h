// The match server without its network: it hears of connections and frames, and answers through `wire`. It
// finds opponents, begins and leads online matches, and carries the chat of clubs.
//
// A game repeats its search (`searches`) until somebody suits. Then both players pay (EnterMatch), and play
// (`matches`) until the match is settled. Friends who have arranged one wait in `ready` before it.
#pragma once
#include "server/core/Connections.h"
#include "server/core/RunningMatches.h"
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

    const Match* Playing(PlayerId player); // the player's current match; null: none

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

    void PairOrWait(PlayerId player, const MatchWish& wish, const RequestWrapper& request);
    std::optional<PlayerId> FindOpponent(PlayerId player, const MatchWish& wish, const Company& company);
    void Pair(PlayerId player, const MatchWish& wish, const RequestWrapper& request, PlayerId opponent);
    void TellFound(const RunningMatch& running, PlayerId player);
    bool TellFoundAgainOrLeave(PlayerId player, EMatchType wanted, int requestId); // false: there is no match
    void BeginArranged(MatchPlan plan, PlayerId last);
    void TellReady(PlayerId player, const RequestWrapper& request, const MatchPlan& plan);

    // ---- steps

    void CloseReplaced();
    void FreePlayers();

    // ---- the chat of clubs

    void ReplyChat(PlayerId player, const RequestWrapper& request, ChatReply reply);
    void TellClubs(); // sends new messages to members who are here

    Store& store;
    Connections connections;
    RunningMatches matches;
    Searches searches;
    std::map<PlayerId, int> cancelled; // the latest search that each player has cancelled, by its request
    PlayerId calledFor = 0;            // see CallPartnerFor
    std::map<PlayerId, Ready> ready;   // until the friend is, too
};

}
