// What players can do with others, in all windows that show them. Each asks the server and tells the result.
#pragma once
#include "common/records/FriendRecords.h"

namespace game {

// Asks somebody to become a friend, answers such a request, or ends a friendship. Windows that show lists of
// friends refresh them at the signal FriendListRefresh.
void OperateFriend(FriendOperation operation, const std::string& userId);
// Opens the window that waits for the answer, for half a minute at most.
void ChallengeFriend(const PlayerInfo& player);
void ChallengeClubMember(const PlayerInfo& player);

}
