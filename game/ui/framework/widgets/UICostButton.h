// A buy button with its price: coins, cash or real money. A discount shows what it was before, struck out.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/ui/framework/View.h"

namespace game {

class UICostButton final : public View {
public:
    Part<engine::Button> button{this, "."};

    void SetCost(const Cost& cost, const std::string& text, int discount = 0); // in percent, below 100
    void SetCostColor(bool canBePaid);                                         // by the player, now
    void SetPriceText(const std::string& priceText);                           // in place of coins or cash

private:
    void ShowOrigin(const std::string& price);

    Part<engine::Text> buttonTxt{this, "label", Optional};
    Part<engine::Text> costTxt{this, "cost"};
    Part<engine::Image> currencyImg{this, "currency"};
    Part<engine::Text> originTxt{this, "origin", Optional};
};

}
