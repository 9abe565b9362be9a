// What a reward card of the last match costs, and how it is opened. Two windows use this: the result of a
// match (CardController) and OpenCardPopupWindow.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/records/ErrorCode.h"
#include "common/tables/MatchTables.h"
#include "game/net/Session.h"

namespace game {

class UICostButton;

struct OpenCardPopupWindowData {
    MatchRewardCostData openCost; // what opens this card
    int cardIndex = 0;
    std::function<void(const RewardItem&)> onOpen; // called once the card is open
};

namespace CardOpening {

// Lets the button show the price; `open` is called when the player pays it.
void Sell(UICostButton& button, const MatchRewardCostData& cost, std::function<void()> open);
bool CanPay(const MatchRewardCostData& cost); // if not, the player is told

struct Try {
    int cardIndex;
    bool isWatchAd = false;            // paid by a video
    int number = Session::NewNumber(); // however often it is sent, the server opens one card for it
};

// Asks the server. When `opened` is called, the player has the reward already; some time later it is shown
// in full. `failed` is called after each failure. The player may try again then.
void Open(const Try& attempt, std::function<void(const RewardItem&)> opened,
          std::function<void(EErrorCode)> failed = {});
void Watch(std::function<void()> then); // shows a video; `then` is only called if it was watched

}

}
