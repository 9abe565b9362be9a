// Who is whose friend.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

constexpr std::size_t kMostFriends = 50;

struct FriendCircle {
    static constexpr const char* kTopic = "friends";
    std::vector<PlayerId> friends;  // who have this player in theirs too
    std::vector<PlayerId> requests; // from those who would like to be; the latest is the last
    FIELDS(friends, requests)
};

bool AreFriends(Visit& visit, PlayerId one, PlayerId other);

}
