/*
 * Keeps price and action together as one offer, so that a click can't pay one price for another
 * thing. Show stores the offer, a press copies it to `touched`, and OnClick acts on that copy.
 * Sales go on to Spend, which asks first if the cost is much; offers that only lead somewhere act
 * directly. Changes of coins or cash only renew the look of the price.
 */
#include "game/ui/framework/widgets/UICostButton.h"

#include "engine/base/Log.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/scene/Layout.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/GameUtilItems.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(UICostButton)

namespace {

// Very much cash, or two thirds of what the player has. What players soon earn again counts as theirs.
bool IsMuch(const Cost& cost) {
    constexpr int kMuchCash = 200, kCashSoonEarned = 25, kCoinsSoonEarned = 800;
    const bool isCash = cost.type == CostType::Cash, isCoins = cost.type == CostType::Coin;
    if (!isCash && !isCoins) return false; // for real money, the store asks
    if (isCash && cost.num >= kMuchCash) return true;
    // The addition also keeps an empty purse above zero, so that a cost of 0 doesn't count as
    // much.
    const std::int64_t purse = isCash ? Player().cash + kCashSoonEarned : Player().coin + kCoinsSoonEarned;
    // Multiplied out, so that no division rounds. With 4000 coins the purse counts as 4800: a cost
    // of 3200 gives 9600 on both sides and asks, 3199 doesn't.
    return cost.num * 3 >= purse * 2;
}

void AskBeforePaying(const Cost& cost, const std::function<void()>& pay, const std::optional<Countdown>& ends,
                     const std::function<std::string()>& remark) {
    if (!GameUtil::CheckCurrency(cost.type, cost.num)) return pay(); // which says what is missing
    const char* term = cost.type == CostType::Cash ? "pay_question" : "pay_question_coins";
    std::string question = LocalizeKey::Format(term, GameUtil::FormatCurrency(cost.num));
    // The remark is fetched only now, so it tells how things stand when the question opens.
    if (remark) question = remark() + '\n' + question;
    UIManager& ui = UIManager::Instance();
    ui.ShowMessage({.isFinal = true,
                    .content = question,
                    .okString = LocalizeKey::Get("card_pay"),
                    .noString = LocalizeKey::Get("cancel"),
                    .okHandler = pay,
                    .isOver = [ends] { return ends && ends->IsOver(); }});
}

}

void Spend(const Cost& cost, std::function<void()> pay, std::optional<Countdown> ends,
           const std::function<std::string()>& remark) {
    if (IsMuch(cost))
        AskBeforePaying(cost, pay, ends, remark);
    else
        pay();
}

void UICostButton::OnCreate() {
    // A copy of the whole offer: if the price goes from 100 to 150 while the finger is down, the
    // click still does what belongs to 100.
    button->pressed.Connect(this, [this] { touched = shown; });
    button->released.Connect(this, [this] { touched.reset(); }); // a click comes before that
    button->clicked.Connect(this, &UICostButton::OnClick);
    money.Add<EGameEvent::CoinChanged, EGameEvent::CashChanged>(this, &UICostButton::OnMoneyChanged);
}

void UICostButton::Sell(const Cost& cost, const std::string& text, std::function<void()> buy, int discount) {
    Show({cost, std::move(buy)}, text, discount);
}

void UICostButton::LeadTo(const Cost& cost, const std::string& text, std::function<void()> go) {
    Show({cost, std::move(go), false}, text, 0);
}

void UICostButton::Show(Offer offer, const std::string& text, int discount) {
    const Cost& cost = offer.cost;
    const bool isRealMoney = cost.type == CostType::CP, isFree = !isRealMoney && cost.num <= 0;
    auto& deliberate = Owner().Need<DeliberateClick>();
    deliberate.isNeeded = offer.isSale;
    deliberate.ignoresFetching = offer.isSale && !isFree;
    // The component stays on the button between offers, so a question left from a paid one must go
    // before a free one is shown.
    deliberate.doubt = {};
    if (!isRealMoney && !isFree) // a tap that may be meant for something else buys nothing: it asks
        deliberate.doubt = Guarded(this, [this] {
            // Looked up when the question is needed, not when the price is set, so that cost,
            // action and end come from the offer that was touched.
            const Offer meant = MeantOffer();
            AskBeforePaying(meant.cost, Guarded(this, meant.act), meant.ends, meant.remark);
        });
    // The limit of 99 keeps the divisor in ShowCost at 1 or more.
    ShowCost(cost, std::clamp(discount, 0, 99));
    if (buttonTxt) buttonTxt->SetText(text);
    // `cost` refers into `offer`, so the move has to follow its last use. ShowWhetherPayable reads
    // `shown` and so comes after it.
    shown = std::move(offer);
    ShowWhetherPayable();
}

// Show replaces the whole offer, end and remark included, so this has to be called again after
// each Sell.
void UICostButton::SetEnd(const Countdown& ends, std::function<std::string()> remark) {
    shown.ends = ends;
    shown.remark = std::move(remark);
}

void UICostButton::OnClick() {
    const Offer offer = MeantOffer();
    // Before the first Sell or LeadTo the offer has no action, and a click does nothing.
    if (!offer.act) return;
    if (offer.isSale)
        Spend(offer.cost, Guarded(this, offer.act), offer.ends, offer.remark);
    else
        offer.act();
}

void UICostButton::ShowCost(const Cost& cost, int discount) {
    if (cost.type == CostType::CP) {
        const GameUtil::StorePrice price = GameUtil::GetStorePrice(cost.id, discount);
        if (price.text.empty()) LogError("can not find config for id :", cost.id);
        SetPriceText(price.text);
        return ShowOrigin(discount > 0 ? price.originText : "");
    }
    // SetPriceText may have switched the picture off for an earlier price.
    currencyImg->Owner().SetActive(true);
    currencyImg->SetSprite(GameResManager::GetCurrencySprite(cost.type));
    costTxt->SetText(GameUtil::FormatCurrency(cost.num));
    // Works back from the reduced price: 80 at a discount of 20 is 80 * 100 / 80, so 100 is shown
    // as the former one.
    ShowOrigin(discount > 0 ? GameUtil::FormatCurrency(cost.num * 100 / (100 - discount)) : "");
}

void UICostButton::ShowWhetherPayable() {
    const bool isFair = GameUtil::CheckCurrency(shown.cost.type, shown.cost.num);
    ApplyStyle(Owner(), isFair ? "price-fair" : "price-beyond");
}

// Changes only what is seen: the offer keeps its cost, and the next Show writes over the text.
void UICostButton::SetPriceText(const std::string& priceText) {
    currencyImg->Owner().SetActive(false);
    costTxt->SetText(priceText);
}

void UICostButton::ShowOrigin(const std::string& price) {
    if (!originTxt) return;
    originTxt->Owner().SetActive(!price.empty());
    originTxt->SetText(price);
}

}
