// Who is whose friend, and who asks to become one.
#pragma once
#include "server/store/Visit.h"

namespace game::server {

constexpr std::size_t kMostFriends = 50;

// A request stands in `asked` of one and `requests` of the other; a no, in `declined` of who has asked.
struct FriendCircle {
    static constexpr const char* kTopic = "friends";
    std::vector<PlayerId> friends;  // mutual: this player is in their lists too
    std::vector<PlayerId> requests; // who waits for this player's answer; the latest last
    std::vector<PlayerId> asked;    // for whose answer this player waits; the latest last
    // Who has said no to this player lately, or had no room for the request any more, and when.
    std::map<std::string, std::int64_t> declined;
    int origin = 0; // equal for players who were last at the same address: see NoteOrigin
    FIELDS(friends, requests, asked, declined, origin)
};

bool AreFriends(Visit& visit, PlayerId one, PlayerId other);
// A number that changes with the caller's friends, their requests and gifts. Games hear it by each
// heartbeat, and so know when to read these lists again.
int FriendState(Visit& visit);

}
