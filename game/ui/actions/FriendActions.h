// What players do with others, wherever they meet them. The player is told how it went.
#pragma once
#include "common/records/FriendRecords.h"

namespace game {

// What changes the lists raises FriendListRefresh.
void OperateFriend(FriendOperation operation, const std::string& userId);
void ChallengeFriend(const PlayerInfo& player); // who then has half a minute to answer
void ChallengeClubMember(const PlayerInfo& player);

}
