// Who is whose friend.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

constexpr std::size_t kMostFriends = 50;
constexpr std::size_t kMostAsking = 200, kAskingShown = 100; // of those who wait for one player's answer

struct FriendCircle {
    static constexpr const char* kTopic = "friends";
    std::vector<PlayerId> friends;  // mutual: this player is in their lists too
    std::vector<PlayerId> requests; // open requests of others; the latest last
    std::vector<PlayerId> asked;    // whose answer this player waits for; the latest last
    // When others have declined this player, or had no room for the request any more; by their number.
    std::map<std::string, std::int64_t> declined;
    int origin = 0; // equal for players who were last at the same address
    FIELDS(friends, requests, asked, declined, origin)
};

bool HasPlayed(Visit& visit, PlayerId player); // a match

// Those who wait for somebody's answer, in the order in which that one sees them. Accounts are free, so
// that strangers could send any number. So known players come first. Then each address has its turn, again
// and again: with its latest request, its earliest, its second latest and so on. However many come from one
// address, they hide none from another, and of their own neighbours neither who asked before nor who asks
// now.
using IsKnown = std::function<bool(PlayerId player)>;
std::vector<PlayerId> InTurns(Visit& visit, const std::vector<PlayerId>& waiting, const IsKnown& isKnown);
void NoteOrigin(Visit& visit);
// Adds the caller to those who wait, the latest last. When there are too many, the last in turn loses the
// place. Returns who that is, or 0.
template <class Waiting, class Who = std::identity> PlayerId QueueUp(Visit& visit, Waiting& waiting,
                                                                     typename Waiting::value_type caller,
                                                                     const IsKnown& isKnown, Who who = {}) {
    NoteOrigin(visit);
    waiting.push_back(std::move(caller));
    if (waiting.size() <= kMostAsking) return 0;
    std::vector<PlayerId> players;
    for (const auto& each : waiting) players.push_back(std::invoke(who, each));
    const PlayerId gone = InTurns(visit, players, isKnown).back();
    std::erase_if(waiting, [&](const auto& each) { return std::invoke(who, each) == gone; });
    return gone;
}

// Who makes room for a newcomer where sparring partners have none left: their friends, or the guests of a
// club. Accounts are free, so that one person's may take up all of it. So of an address with many there, the
// one who was away longest goes first, then who hasn't come for `tooLong` seconds. 0: all are well at home.
PlayerId WhoMakesRoom(Visit& visit, const std::vector<PlayerId>& players, std::int64_t tooLong);

bool AreFriends(Visit& visit, PlayerId one, PlayerId other);
int FriendState(Visit& visit); // for HeartbeatResponse

}
