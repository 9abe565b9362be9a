// Who is whose friend.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

constexpr std::size_t kMostFriends = 50;

struct FriendCircle {
    static constexpr const char* kTopic = "friends";
    std::vector<PlayerId> friends;                // mutual: this player is in their lists too
    std::vector<PlayerId> requests;               // open requests of others; the latest last
    std::map<std::string, std::int64_t> declined; // when others have declined this player, by their number
    std::map<std::string, std::int64_t> gaveWay; // when this player's request to others made room for another
    int origin = 0;                              // equal for players who were last at the same address
    FIELDS(friends, requests, declined, gaveWay, origin)
};

bool HasPlayed(Visit& visit, PlayerId player); // a match

// For the caller, among those who wait for the host's answer. Accounts are free, so that strangers could take
// all places. When there are too many, a stranger gives way, and one elsewhere before those at the host's own
// address: one of those at the address that has most places, of them who has played least, of them the
// latest. So whoever asks gets a place, and a flood only takes its own.
using IsKnown = std::function<bool(PlayerId player)>;
PlayerId WhoGivesWay(Visit& visit, PlayerId host, const std::vector<PlayerId>& waiting,
                     const IsKnown& isKnown);
void NoteOrigin(Visit& visit);
// Returns who has lost a place, or 0.
template <class Waiting, class Who = std::identity> PlayerId MakeRoom(Visit& visit, PlayerId host,
                                                                      Waiting& waiting, std::size_t most,
                                                                      const IsKnown& isKnown, Who who = {}) {
    NoteOrigin(visit);
    if (waiting.size() < most) return 0;
    std::vector<PlayerId> players;
    for (const auto& each : waiting) players.push_back(std::invoke(who, each));
    const PlayerId gone = WhoGivesWay(visit, host, players, isKnown);
    std::erase_if(waiting, [&](const auto& each) { return std::invoke(who, each) == gone; });
    return gone;
}

bool AreFriends(Visit& visit, PlayerId one, PlayerId other);

}
