// What the shop's purchases have in common once they are answered.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/records/ErrorCode.h"

namespace game {

// Shows what has come, one after the other, and what was in its chest.
void ShowDelivery(const std::vector<RewardItem>& rewards, const std::vector<RewardItem>& chestRewards,
                  int chestId);
// Of a purchase for real money; the player is told why it failed, or that it is yet to come.
bool HasPaid(EErrorCode code);

}
