// Who is whose friend.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

constexpr std::size_t kMostFriends = 50;

struct FriendCircle {
    static constexpr const char* kTopic = "friends";
    std::vector<PlayerId> friends;  // mutual: this player is in their lists too
    std::vector<PlayerId> requests; // open requests of others; the latest last
    FIELDS(friends, requests)
};

bool HasPlayed(Visit& visit, PlayerId player); // a match

// For the caller, among those who wait for somebody's answer. When there are too many, whoever has played
// takes the place of the latest who hasn't: accounts are free, and nobody is pushed out by new ones. False:
// there is no room.
template <class Waiting, class Who = std::identity>
bool MakeRoom(Visit& visit, Waiting& waiting, std::size_t most, Who who = {}) {
    if (waiting.size() < most) return true;
    const auto isNew = [&](const auto& each) { return !HasPlayed(visit, std::invoke(who, each)); };
    const auto latest = std::find_if(waiting.rbegin(), waiting.rend(), isNew);
    if (latest == waiting.rend() || !HasPlayed(visit, visit.me)) return false;
    waiting.erase(std::next(latest).base());
    return true;
}

bool AreFriends(Visit& visit, PlayerId one, PlayerId other);

}
