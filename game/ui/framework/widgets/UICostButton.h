// A buy button with its price: coins, cash or real money. A discount shows what it was before, struck out.
// The price is red as long as the player has less than that.
#pragma once
#include "common/records/CommonRecords.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/Countdown.h"
#include "game/ui/framework/View.h"

namespace game {

// Calls `pay`, which buys something. If that costs much, or most of what the player has, the player is asked
// before; the question closes by itself when the offer ends, and `remark` gives a text to stand above it.
void Spend(const Cost& cost, std::function<void()> pay, std::optional<Countdown> ends = {},
           const std::function<std::string()>& remark = {});

class UICostButton final : public View {
public:
    Part<engine::Button> button{this, "."};

    // Shows a price, and sells for nothing else: a click does what belongs to the price that was seen when
    // the finger came down. So `buy` must hold what it buys. The discount is in percent, below 100.
    void Sell(const Cost& cost, const std::string& text, std::function<void()> buy, int discount = 0);
    // Shows the price of something that a click only leads to: it costs nothing yet, and always reacts.
    void LeadTo(const Cost& cost, const std::string& text, std::function<void()> go);
    // ---- after Sell
    void SetPriceText(const std::string& priceText); // in place of the price, such as "free"
    void SetEnd(const Countdown& ends, std::function<std::string()> remark = {}); // see Spend

    void OnCreate() override;

private:
    struct Offer {
        Cost cost;
        std::function<void()> act;
        bool isSale = true; // or only leads to something
        std::optional<Countdown> ends = {};
        std::function<std::string()> remark = {};
    };
    void Show(Offer offer, const std::string& text, int discount);
    void ShowCost(const Cost& cost, int discount);
    void ShowOrigin(const std::string& price); // without the discount; empty: there is none
    void ShowWhetherPayable();
    void OnMoneyChanged(bool) { ShowWhetherPayable(); }

    Offer MeantOffer() const { return touched ? *touched : shown; }
    void OnClick();

    Part<engine::Text> buttonTxt{this, "label", Optional};
    Part<engine::Text> costTxt{this, "cost"};
    Part<engine::Image> currencyImg{this, "currency"};
    Part<engine::Text> originTxt{this, "origin", Optional};
    Offer shown;
    std::optional<Offer> touched; // what was shown when the finger came down that is on the button
    Subscriptions money;
};

}
