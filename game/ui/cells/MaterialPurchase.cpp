#include "game/ui/cells/MaterialPurchase.h"

#include "game/api/ShopRoutes.h"
#include "game/core/signal/Money.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/GameUtilItems.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/UIManager.h"

#include <charconv>

using namespace engine;

namespace game {

REGISTER_COMPONENT(MaterialPurchase)

namespace {

constexpr int kMostTyped = 1000;

std::string ReportOf(EquipQuality quality) {
    static constexpr char kLetters[] = "dcbas";
    return std::string("buy_material_") + kLetters[std::size_t(quality)];
}

}

void MaterialPurchase::OnCreate() { numberInput->ended.Connect(this, &MaterialPurchase::OnChangeNum); }

void MaterialPurchase::Show(const ShopData* row) {
    offer = row;
    Owner().SetActive(offer);
    SetNumber(number);
}

void MaterialPurchase::OnChangeNum(const std::string& text) {
    int typed = 1;
    std::from_chars(text.data(), text.data() + text.size(), typed);
    SetNumber(std::min(typed, kMostTyped));
}

void MaterialPurchase::SetNumber(int newNumber) {
    number = std::max(1, newNumber);
    numberInput->Set(std::to_string(number), false);
    minusBtn->SetInteractable(number > 1);
    if (!offer) return;
    costBtn->SetCost({.type = offer->costType, .num = Total(), .id = offer->cost},
                     LocalizeKey::Get("shop_buy_material_button"));
    costBtn->SetCostColor(GameUtil::CheckCurrency(offer->costType, Total()));
}

void MaterialPurchase::OnBuy() {
    if (!offer) return;
    if (const auto* row = FindRow<UpgradeMaterialData>(offer->itemId))
        GAHelper::DesignEvent(ReportOf(row->quality), float(number));
    if (!GameUtil::CheckCurrency(offer->costType, Total()))
        return offer->costType == CostType::Cash ? UIManager::Instance().ShowLackCashPopup()
                                                 : UIManager::Instance().ShowLackCoinPopup();
    if (offer->costType == CostType::CP) return;
    SendWithRetry([view = Handle(*this)] { return view && view->IsActive(); },
                  [id = offer->id, number = number](auto reply) {
                      return NetworkManager::BuyShopMaterial(id, number, reply);
                  },
                  Guarded(this, &MaterialPurchase::OnBuyShopMaterial));
}

void MaterialPurchase::OnBuyShopMaterial(const std::optional<RewardItem>& material) {
    if (material) UIManager::Instance().ShowReward(*material);
    RaiseMoneyChanged();
    bought.Raise();
    Module<BonusWheelDataKeeper>::Instance()->CheckSyncSkyFallPackage();
}

}
