#include "game/ui/framework/widgets/UICostButton.h"

#include "engine/base/Log.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/scene/Layout.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/GameUtilItems.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(UICostButton)

namespace {

bool IsMuch(const Cost& cost) {
    constexpr int kMuch = 200; // cash
    return cost.type == CostType::Cash && cost.num >= kMuch;
}

// Much cash isn't spent by one touch, nor anything by a tap that may be meant for something else.
void PayAfterQuestion(const Cost& cost, const std::function<void()>& pay) {
    if (!GameUtil::CheckCurrency(cost.type, cost.num)) return pay(); // which says what is missing
    const char* question = cost.type == CostType::Cash ? "pay_question" : "pay_question_coins";
    UIManager::Instance().Confirm(LocalizeKey::Format(question, GameUtil::FormatCurrency(cost.num)),
                                  LocalizeKey::Get("card_pay"), LocalizeKey::Get("cancel"), pay);
}

}

void UICostButton::OnCreate() {
    button->pressed.Connect(this, [this] { touched = shown; });
    button->released.Connect(this, [this] { touched.reset(); });
    button->clicked.Connect(this, &UICostButton::OnClick);
    money.Add<EGameEvent::CoinChanged>(this, &UICostButton::OnMoneyChanged);
    money.Add<EGameEvent::CashChanged>(this, &UICostButton::OnMoneyChanged);
}

void UICostButton::OnMoneyChanged(bool) {
    if (shown.cost.num > 0 && shown.cost.type != CostType::CP)
        SetCostColor(GameUtil::CheckCurrency(shown.cost.type, shown.cost.num));
}

void UICostButton::Sell(const Cost& cost, const std::string& text, std::function<void()> buy, int discount) {
    SetCost(cost, text, discount);
    SetCostColor(GameUtil::CheckCurrency(cost.type, cost.num));
    auto& deliberate = Owner().Need<DeliberateClick>();
    deliberate.question = nullptr; // OnClick asks
    if (IsMuch(cost)) deliberate.doubt = nullptr;
    shown.buy = std::move(buy);
}

void UICostButton::OnDoubt() {
    const Offer offer = touched ? *touched : shown;
    std::function<void()> pay = Guarded(button.Get(), &Button::Click);
    if (offer.buy) pay = Guarded(this, offer.buy);
    PayAfterQuestion(offer.cost, pay);
}

void UICostButton::OnClick() {
    const Offer offer = touched ? *touched : shown;
    if (!offer.buy) return;
    IsMuch(offer.cost) ? PayAfterQuestion(offer.cost, Guarded(this, offer.buy)) : offer.buy();
}

void UICostButton::SetCost(const Cost& cost, const std::string& text, int discount) {
    discount = std::clamp(discount, 0, 99);
    shown = {cost, {}};
    const auto click = Guarded(button.Get(), &Button::Click);
    auto& deliberate = Owner().Need<DeliberateClick>();
    deliberate.question =
        IsMuch(cost) ? [cost, click] { PayAfterQuestion(cost, click); } : std::function<void()>();
    deliberate.doubt = cost.type != CostType::CP && cost.num > 0
                           ? std::function<void()>(Guarded(this, &UICostButton::OnDoubt))
                           : nullptr;
    if (cost.type == CostType::CP) {
        GameUtil::StorePrice price = GameUtil::GetStorePrice(cost.id, discount);
        if (price.text.empty()) return LogError("can not find config for id :", cost.id);
        SetPriceText(price.text);
        ShowOrigin(discount > 0 ? price.originText : "");
    } else {
        currencyImg->Owner().SetActive(true);
        currencyImg->SetSprite(GameResManager::GetCurrencySprite(cost.type));
        costTxt->SetText(GameUtil::FormatCurrency(cost.num));
        ShowOrigin(discount > 0 ? GameUtil::FormatCurrency(cost.num * 100 / (100 - discount)) : "");
    }
    if (buttonTxt) buttonTxt->SetText(text);
}

void UICostButton::SetCostColor(bool canBePaid) {
    ApplyStyle(Owner(), canBePaid ? "price-fair" : "price-beyond");
}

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
