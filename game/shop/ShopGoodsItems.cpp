#include "game/shop/ShopGoodsItems.h"

#include "common/records/PurchaseRecords.h"
#include "engine/scene/Layout.h"
#include "game/api/ShopRoutes.h"
#include "game/core/signal/Money.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/shop/ShopChestItems.h"
#include "game/ui/actions/Delivery.h"
#include "game/ui/actions/IAPManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/RequestWithRetry.h"
#include "game/ui/framework/TroubleText.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(ShopCurrencyItemView)
REGISTER_COMPONENT(ShopMaterialItemView)

// ---- coins and cash

void ShopCurrencyItemView::SetData(const ShopData& row) {
    config = &row;
    RefreshView();
}

void ShopCurrencyItemView::RefreshView() {
    numTxt->SetText(GameUtil::FormatCurrency(config->num));
    additionTxt->SetKey(config->name);
    icon->SetSprite(GameResManager::GetShopCurrencySprite(config->resource));
    ShowHotTag(*hotGo, config->isHot);
    discountGo->SetActive(!config->discount.empty());
    NeedInside<Text>(*discountGo, true).SetKey(config->discount);
    // For real money, the table's `cost` is a product's id, else it is the amount.
    costBtn->Sell({.type = config->costType, .num = config->cost, .id = config->cost}, "",
                  [this, sold = config] { Buy(*sold); });
    if (config->costType == CostType::CP && config->isHot == HotTag::Recommend)
        ApplyStyle(costBtn->Owner(), "price-first");
}

// `sold` is a row of the tables, which stay. The replies are only heard while this view is there.
void ShopCurrencyItemView::Buy(const ShopData& sold) {
    if (sold.costType == CostType::CP)
        return IAPManager::Instance().PurchaseShopCash(sold.id, Guarded(this, &ShopCurrencyItemView::OnPaid));
    if (sold.costType != CostType::Cash) return;
    if (Player().cash < sold.cost) return GameUtil::TipTrouble(EErrorCode::CashNotEnough);
    SendWithRetry([view = Handle(*this)] { return bool(view); },
                  [id = sold.id](auto reply) { return NetworkManager::BuyShopCurrency(id, reply); },
                  [this, &sold] { OnBought(sold); });
}

void ShopCurrencyItemView::OnBought(const ShopData& sold) {
    const bool isCoin = sold.shopItemType == ShopItemType::Coins;
    UIManager::Instance().ShowReward(
        RewardItem{.type = isCoin ? ERewardItemType::Coin : ERewardItemType::Cash, .num = sold.num});
    RaiseMoneyChanged();
    Bonus().CheckSyncSkyFallPackage();
}

void ShopCurrencyItemView::OnPaid(EErrorCode code, const std::optional<PurchaseVerifyResponse>& delivery) {
    if (!CheckPayment(code)) return;
    if (delivery) UIManager::Instance().ShowReward(delivery->rewardItems, {});
    RaiseMoneyChanged();
}

// ---- materials

void ShopMaterialItemView::OnCreate() {
    purchase->bought.Connect(this, [this] { purchase->Begin(); });
}

void ShopMaterialItemView::SetData(const ShopData& row) {
    config = &row;
    purchase->Begin();
    RefreshView();
}

void ShopMaterialItemView::RefreshView() {
    const auto* material = FindRow<UpgradeMaterialData>(config->itemId);
    if (!material) return GameLog::LogErrorFormat("material id error {0}", config->itemId);
    const int quality = int(material->quality);
    backgroundImg->SetSprite(GameResManager::GetQualityBackground(quality));
    qualityCardImg->SetSprite(GameResManager::GetQualityBackgroundBar(quality));
    letter->SetText(GameUtil::GetQualityLetter(quality));
    nameTxt->SetKey(material->name);
    description->SetKey(material->description);
    icon->SetSprite(GameResManager::GetMaterialSprite(material->id));
    ShowHotTag(*hotGo, config->isHot);
    purchase->Show(config);
    if (config->isHot != HotTag::None) ApplyStyle(*buy, "price-first");
}

}
