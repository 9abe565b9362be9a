#include "game/equipment/MaterialOffer.h"

#include "engine/scene/Layout.h"
#include "game/api/ShopRoutes.h"
#include "game/core/providers/Reports.h"
#include "game/core/signal/Money.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/equipment/BallParts.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/UIManager.h"

#include <charconv>

using namespace engine;

namespace game {

REGISTER_COMPONENT(MaterialOffer)

namespace {

constexpr int kMostTyped = 1000;

const ShopData* FindOffer(int materialId) {
    const auto& rows = Module<GameDataHub>::Instance()->GetAllData<ShopData>();
    const auto found = std::ranges::find_if(rows, [&](const ShopData& row) {
        return row.shopItemType == ShopItemType::Material && row.itemId == materialId;
    });
    return found == rows.end() ? nullptr : &*found;
}

}

void MaterialOffer::OnCreate() { numberInput->ended.Connect(this, &MaterialOffer::OnChangeNum); }

void MaterialOffer::Show(int materialId) {
    const auto* row = FindRow<UpgradeMaterialData>(materialId);
    materialItem->SetMaterial(materialId);
    description->SetKey(row ? row->description : "");
    owned->SetText(
        GameUtil::FormatCurrency(Module<UserInfoKeeper>::Instance()->GetMaterialItemNum(materialId)));
    offer = FindOffer(materialId);
    purchase->SetActive(offer);
    SetNumber(number);
}

void MaterialOffer::OnChangeNum(const std::string& text) {
    int typed = 1;
    std::from_chars(text.data(), text.data() + text.size(), typed);
    SetNumber(std::min(typed, kMostTyped));
}

void MaterialOffer::SetNumber(int newNumber) {
    number = std::max(1, newNumber);
    numberInput->Set(std::to_string(number), false);
    if (!offer) return;
    const auto& player = *Module<UserInfoKeeper>::Instance();
    costBtn->SetCost({.type = offer->costType, .num = Total(), .id = offer->cost},
                     LocalizeKey::Get("shop_buy_material_button"));
    const std::int64_t balance = offer->costType == CostType::Cash ? player.cash : player.coin;
    ApplyStyle(costBtn->Owner(), balance < Total() ? "price-beyond" : "price-fair");
}

void MaterialOffer::OnBuy() {
    if (!offer) return;
    const auto& player = *Module<UserInfoKeeper>::Instance();
    if (const auto* row = FindRow<UpgradeMaterialData>(offer->itemId))
        GAHelper::DesignEvent("buy_material_" + QualityEvent(row->quality), float(number));
    if (offer->costType == CostType::Coin && player.coin < Total())
        return UIManager::Instance().ShowLackCoinPopup();
    if (offer->costType == CostType::Cash && player.cash < Total())
        return UIManager::Instance().ShowLackCashPopup();
    if (offer->costType == CostType::CP) return;
    SendWithRetry([view = Handle(*this)] { return view && view->IsActive(); },
                  [id = offer->id, number = number](auto reply) {
                      return NetworkManager::BuyShopMaterial(id, number, reply);
                  },
                  Guarded(this, &MaterialOffer::OnBuyShopMaterial));
}

void MaterialOffer::OnBuyShopMaterial(const std::optional<RewardItem>& material) {
    if (material) UIManager::Instance().ShowReward(*material);
    RaiseMoneyChanged();
    bought.Raise();
}

}
