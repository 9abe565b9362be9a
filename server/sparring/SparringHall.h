// Sends sparring partners to players who find no other opponent. Partners are ordinary accounts, with ratings
// from the lowest league to the highest. They accept friends, and play when those challenge them.
//
// Each partner has a place (PartnerPeople.h), by which most functions here name it. One that is invited, or
// accepts a challenge, signs in and becomes a guest of the hall (Welcome), with a connection to the match
// server like a game's. It plays by itself, and leaves after the match, or when nobody has come.
#pragma once
#include "common/records/LoginRecords.h"
#include "server/core/Ask.h"
#include "server/core/Servers.h"

#include <deque>

namespace game::server {

class SparringPartner;

// The partners' accounts, each at its place. Saved as a state of player 0.
struct Partners {
    static constexpr const char* kTopic = "sparring";
    std::vector<PlayerId> players;
    PlayerId At(int place) const { // 0: this partner has no account yet
        return place < int(players.size()) ? players[std::size_t(place)] : 0;
    }
    FIELDS(players)
};

// Ends with the servers that it sends partners to.
class SparringHall {
public:
    // Runs `job`, which may take long, on another thread, and then `done` on the thread of the servers.
    using Work = std::function<void(std::function<void()> job, std::function<void()> done)>;
    explicit SparringHall(Work work);
    ~SparringHall();

    Wire Among(Wire others); // a wire that reaches the partners too
    void Step(Servers& all); // call it several times a second

private:
    struct Guest {
        std::unique_ptr<SparringPartner> partner;
        int place = 0;
        PlayerId opponent = 0;
    };

    // ---- guests
    void HandOverFrames(); // from the match server
    void StepGuests();
    bool StepGuest(const Guest& guest);
    bool IsHere(int place) const;
    SparringPartner& Welcome(int place, PlayerId opponent, int eased = 0); // as the guest `lastId`
    void Leave(const Guest& guest);
    void Leave(int place, const std::string& match);
    void ComeBack(); // resumes the matches that a restart has interrupted
    void ComeBackTo(const Match& match, int place, PlayerId me);

    // ---- accounts
    LoginResponse SignIn(int place);
    bool IsSignedIn(int place, PlayerId player); // not any more once the database was set back
    void FillLeagues();
    void MeetFriends();

    static constexpr int kAnyRequestId = 1; // for routes that are answered anew each time
    int NewRequestId() { return int(servers->store.random() >> 34); }
    // Sends a request of the partner at this place to the game server.
    template <class Reply, class Request>
    ServerMsg<Reply> AskAs(int place, const char* route, const Request& request) {
        return Ask<Reply>(servers->game, route, tokens[place], NewRequestId(), request);
    }

    // ---- players who search
    void ServeWaiting();
    std::vector<MatchServer::Waiting> NextToServe();
    bool Invite(PlayerId player, const MatchWish& wish);
    std::optional<int> Choose(PlayerId player, const MatchWish& wish);
    std::map<std::string, int> PartnersByAddress() const; // that each keeps busy
    bool MayHaveOne(PlayerId player, const std::map<std::string, int>& partners) const;
    bool HasCompany() const;

    // ---- friends, in SparringFriends.cpp
    void VisitLobby(int place);
    void AnswerFriendRequest(int place, Visit& visit, PlayerId me);
    void ReturnGift(int place, PlayerId me);
    void AnswerChallenge(int place);
    void PlayAgain(int place, PlayerId me);

    // ---- clubs and rankings, in SparringClubs.cpp
    void OpenNextClub(); // while few players' clubs have room
    // Gives partners cups and club points bit by bit during the season: while few others play, the rankings
    // need somebody whom players can overtake.
    void FillRankings();
    static bool IsInCompany(Visit& visit, PlayerId player); // whether people are in the player's club
    // In a club of partners: admits who has asked to join, or answers in the chat.
    void LookAfterClub(int place, PlayerId partner);

    const Work work;
    Servers* servers = nullptr;           // since the first step
    std::map<ConnectionId, Guest> guests; // with negative ids, which no listener uses
    ConnectionId lastId = 0;
    std::deque<std::pair<ConnectionId, std::string>> frames; // to the partners
    std::string secret;                                      // by which they sign in
    std::map<int, std::string> tokens;                       // session tokens, by place
    int lastPlace = -1;                                      // of the partner that was chosen last
    PlayerId lastServed = 0;                                 // the player who was looked at last
    double friendsMetAt = 0;
    int lastFriend = 0; // place of the last partner that has met its friends
    int companions = 0; // partners who fill seats of the leagues: the first ones in the list
    bool hasComeBack = false;
};

}
