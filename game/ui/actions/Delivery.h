// Shows players what they have bought.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/records/ErrorCode.h"

namespace game {

// Shows the delivered items one after another, and the contents of a chest.
void ShowDelivery(const std::vector<RewardItem>& rewards, const std::vector<RewardItem>& chestRewards,
                  int chestId);
// Whether a purchase for real money has worked. If it failed or is delayed, tells the player.
bool CheckPayment(EErrorCode code);

}
