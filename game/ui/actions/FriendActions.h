// Actions on other players, for all windows that show them. The player is told the result.
#pragma once
#include "common/records/FriendRecords.h"

namespace game {

// Changes of the friend lists raise FriendListRefresh.
void OperateFriend(FriendOperation operation, const std::string& userId);
void ChallengeFriend(const PlayerInfo& player); // who then has half a minute to answer
void ChallengeClubMember(const PlayerInfo& player);

}
