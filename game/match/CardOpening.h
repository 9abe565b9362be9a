// What a reward card costs, and how it is opened.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/tables/MatchTables.h"
#include "game/ui/framework/CommonPopup.h"

namespace game {

class UICostButton;

namespace CardOpening {

void ShowPrice(UICostButton& button, const MatchRewardCostData& cost); // red when it is beyond the purse
bool CanPay(const MatchRewardCostData& cost);                          // else the player is told

// Of the last match. A reward is in the player's hands when `opened` hears of it, and shown in full after
// that. `offersRetry`: when it fails, the player may try again; else they are only told.
void Open(int cardIndex, bool isWatchAd, std::function<void(const RewardItem&)> opened, bool offersRetry);
// After a video; nothing when it wasn't watched.
void WatchAndOpen(int cardIndex, std::function<void(const RewardItem&)> opened, bool offersRetry);

}

}
