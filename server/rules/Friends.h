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

bool AreFriends(Visit& visit, PlayerId one, PlayerId other);

}
