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

// Much cash isn't spent by one touch.
static std::function<void()> QuestionFor(Button& button, const Cost& cost) {
    const auto pay = [button = Handle<Button>(button)] {
        if (button) button->Click();
    };
    return [pay, cost] {
        if (!GameUtil::CheckCurrency(cost.type, cost.num)) return pay(); // which says what is missing
        UIManager::Instance().ShowCommonPopup(
            "", LocalizeKey::Format("pay_question", GameUtil::FormatCurrency(cost.num)),
            LocalizeKey::Get("card_pay"), LocalizeKey::Get("cancel"), pay);
    };
}

void UICostButton::SetCost(const Cost& cost, const std::string& text, int discount) {
    constexpr int kMuch = 200; // cash
    discount = std::clamp(discount, 0, 99);
    Owner().Need<DeliberateClick>().question =
        cost.type == CostType::Cash && cost.num >= kMuch ? QuestionFor(*button, cost) : nullptr;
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
