// What players can do with others, in all windows that show them. Each asks the server and tells the result.
#pragma once
#include "common/records/FriendRecords.h"

namespace game {

// Asks for a friendship, answers such a request, or ends one. Lists refresh at the signal FriendListRefresh.
void OperateFriend(FriendOperation operation, const std::string& userId);
// Opens the window that waits for the answer, for half a minute at most.
void ChallengeFriend(const PlayerInfo& player);
void ChallengeClubMember(const PlayerInfo& player);

}
