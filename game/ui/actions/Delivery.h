// What all windows that sell for real money do after a purchase.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/records/ErrorCode.h"

namespace game {

// Shows the delivered items one after another, then the chest with its contents.
void ShowDelivery(const std::vector<RewardItem>& rewards, const std::vector<RewardItem>& chestRewards,
                  int chestId);
// Whether the purchase has worked. If it has failed or is delayed, tells the player.
bool CheckPayment(EErrorCode code);

}
