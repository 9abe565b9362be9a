// A buy button with its price: coins, cash or real money. A discount shows what it was before, struck out.
// Once the player's money changes, the price is red as long as that is too little.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/Countdown.h"
#include "game/ui/framework/View.h"

namespace game {

// Asks first if that is much, or nearly all that the player has; for prices that aren't on such a button. The
// question goes when the offer ends: a yes is for what was there when it was asked.
void Spend(const Cost& cost, std::function<void()> pay, std::optional<Countdown> ends = {});

class UICostButton final : public View {
public:
    Part<engine::Button> button{this, "."};

    // Shows a price and sells for it, for nothing else: a click does what belongs to the price that was seen
    // when the finger came down, whatever the button has come to offer since. So `buy` holds what is bought.
    // The discount is in percent, below 100.
    void Sell(const Cost& cost, const std::string& text, std::function<void()> buy, int discount = 0);
    // Names the price of what a click only leads to: it costs nothing yet, so that it always reacts.
    void LeadTo(const Cost& cost, const std::string& text, std::function<void()> go);
    void SetPriceText(const std::string& priceText); // in place of coins or cash
    std::function<std::string()> remark = {};        // comes before the question whether to pay
    std::optional<Countdown> ends = {};              // when it sells this no longer

    void OnCreate() override;

private:
    struct Offer {
        Cost cost;
        std::function<void()> act;
        bool isSale = true;
    };
    void Show(Offer offer, const std::string& text, int discount);
    void ShowCost(const Cost& cost, int discount);
    void ShowWhetherPayable();
    void OnClick();
    void OnDoubt();
    void Ask(const Offer& offer);
    void OnMoneyChanged(bool) { ShowWhetherPayable(); }
    void ShowOrigin(const std::string& price);

    Part<engine::Text> buttonTxt{this, "label", Optional};
    Part<engine::Text> costTxt{this, "cost"};
    Part<engine::Image> currencyImg{this, "currency"};
    Part<engine::Text> originTxt{this, "origin", Optional};
    Offer shown;
    std::optional<Offer> touched; // as long as a finger is on it
    Subscriptions money;
};

}
