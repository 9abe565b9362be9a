// What a reward card costs, and how it is opened.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/records/ErrorCode.h"
#include "common/tables/MatchTables.h"
#include "game/net/Session.h"

namespace game {

class UICostButton;

namespace CardOpening {

void Sell(UICostButton& button, const MatchRewardCostData& cost, std::function<void()> open);
bool CanPay(const MatchRewardCostData& cost); // else the player is told

struct Try {
    int cardIndex;
    bool isWatchAd = false;
    int number = Session::NewNumber(); // one that is made again under the same counts once
};

// Of the last match. A reward is in the player's hands when `opened` hears of it, and shown in full after
// that. `failed` hears of each failure, after which the player may try again.
void Open(const Try& attempt, std::function<void(const RewardItem&)> opened,
          std::function<void(EErrorCode)> failed = {});
void Watch(std::function<void()> then); // a video; nothing follows when it wasn't watched

}

}
