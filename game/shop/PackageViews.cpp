#include "game/shop/PackageViews.h"

#include "common/tables/EquipmentTables.h"
#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/shop/PackagePurchase.h"
#include "game/ui/cells/BallPreviews.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

using namespace engine;

namespace game {

void PackageViewBase::SetData(const ShopPackage& package, const GiftData& config) {
    shopPackage = package;
    gift = &config;
    ball = nullptr;
    nameTxt->SetKey(config.name);
    const ShopDataKeeper& shop = *Module<ShopDataKeeper>::Instance();
    time->SetActive(package.timeRemain >= 0);
    if (package.timeRemain >= 0)
        left->CountDown(shop.GetShopPackage(package.uuid) ? Countdown(shop.GetPackageRemainTime(package.uuid))
                                                          : Countdown(double(package.timeRemain)));
    discount->SetActive(config.discount > 0);
    discountTxt->SetText(Concat(config.discount, "%"));
    coins->SetActive(config.coin > 0);
    coinTxt->SetText(GameUtil::GetCountString(config.coin));
    cash->SetActive(config.cash > 0);
    cashTxt->SetText(GameUtil::GetCountString(config.cash));
    if (itemPlace) itemPlace->SetActive(config.packageType != EPackageType::CurrencyPackage);
    ShowPrice();
    ShowContents(config);
    tip->Owner().SetActive(ball && !ball->expBall);
}

void PackageViewBase::ShowPrice() {
    if (!gift) return;
    const Cost cost = CostOf(*gift);
    const UserInfoKeeper& player = *Module<UserInfoKeeper>::Instance();
    const bool isBeyond = (cost.type == CostType::Coin && player.coin < cost.num) ||
                          (cost.type == CostType::Cash && player.cash < cost.num);
    buy->SetCost(cost, "", gift->discount);
    ApplyStyle(buy->Owner(), isBeyond ? "price-beyond" : "price-fair");
}

// ---- what it sells

void PackageViewBase::ShowItem(const Assets::Sprite& sprite, const std::string& number,
                               std::optional<EquipQuality> quality) {
    picture->Owner().SetActive(true);
    picture->SetSprite(sprite);
    if (item) item->SetSprite(sprite);
    if (itemCard)
        itemCard->SetSprite(quality ? GameResManager::GetQualityBackground(int(*quality))
                                    : Assets::FindSprite("card"));
    if (stage) stage->Owner().SetActive(false);
    if (itemCount) itemCount->SetText(number.empty() ? GameUtil::GetCountString(1) : number);
    if (!count) return;
    countPlace->SetActive(!number.empty());
    count->SetText(number);
}

void PackageViewBase::ShowEquip(int id, int number) {
    const auto* row = FindRow<EquipmentData>(id);
    if (!row) return GameLog::LogErrorFormat("Error package equip id {0}", id);
    const bool isBall = row->equipType == EquipType::Ball;
    const std::string hours = number < 0 ? LocalizeKey::durationInfinite()
                                         : GameUtil::GetDurationString(std::int64_t(number) * 3600);
    ShowItem(GameResManager::GetEquipSprite(id),
             !isBall      ? hours
             : number < 2 ? ""
                          : GameUtil::GetCountString(number),
             row->equipQuality);
    if (!isBall) return;
    ball = row;
    if (!stage) return;
    picture->Owner().SetActive(false);
    stage->Owner().SetActive(true);
    stage->Show([row](EquipDisplaySceneControl& scene) { scene.SetupBowlingBall(*row, false); });
}

void PackageViewBase::ShowChest(int id, int number) {
    const auto* chest = FindRow<BoxData>(id);
    if (!chest) return GameLog::LogErrorFormat("Error package chest id {0}", id);
    ShowItem(GameResManager::GetChestIcon(chest->box_res), GameUtil::GetCountString(number));
}

// ---- touches and time

void PackageViewBase::OnBuy() {
    if (shopPackage && gift) BuyPackage(*shopPackage, *gift);
}

void PackageViewBase::OnTip() {
    if (!ball) return;
    if (!best) {
        Object* bubble = Instantiate("Cell/BallAtBest", &Owner(), false);
        if (!bubble) return;
        best = bubble->Need<MaxPreviewBubbleWindow>();
    }
    best->SetData(*ball);
    UIManager::Instance().ShowBubblePopupWindow(*best);
}

void PackageViewBase::OnTimeOver() {
    if (!gift) return;
    gift = nullptr; // nobody can buy it any more
    Module<ShopDataKeeper>::Instance()->RemovePackage(shopPackage->uuid);
    SignalMgr::Raise<EGameEvent::ShopPackageChanged>();
}

// ---- the kinds

namespace {

class CurrencyPackageView final : public PackageViewBase {
    void ShowContents(const GiftData& row) override {
        constexpr const char *kCoins = "shop_icon_gold_5", *kCash = "shop_icon_cash_4";
        ShowItem(GameResManager::GetShopCurrencySprite(row.coin > 0 ? kCoins : kCash), "");
    }
};

class MaterialPackageView final : public PackageViewBase {
    void ShowContents(const GiftData& row) override {
        const auto* part = FindRow<UpgradeMaterialData>(row.toolId);
        ShowItem(GameResManager::GetMaterialSprite(row.toolId), GameUtil::GetCountString(row.toolNum),
                 part ? std::optional(part->quality) : std::nullopt);
    }
};

class ChestPackageView final : public PackageViewBase {
    void ShowContents(const GiftData& row) override { ShowChest(row.toolId, row.toolNum); }
};

// Shards of a ball look like the ball that they are for.
class EquipPackageView final : public PackageViewBase {
    void ShowContents(const GiftData& row) override {
        if (row.toolType != EPackageToolType::Fragments) return ShowEquip(row.toolId, row.toolNum);
        const auto* shards = FindRow<FragmentData>(row.toolId);
        ShowItem(GameResManager::GetFragmentSprite(row.toolId), GameUtil::GetCountString(row.toolNum),
                 shards ? std::optional(shards->equipQuality) : std::nullopt);
    }
};

class ActivityPackage final : public PackageViewBase {
    void ShowContents(const GiftData& row) override {
        if (row.packageType != EPackageType::ToolPackage) return GameLog::LogError("活动礼包道具类型错误");
        if (row.toolType == EPackageToolType::Equip) ShowEquip(row.toolId, row.toolNum);
        if (row.toolType == EPackageToolType::Chest) ShowChest(row.toolId, row.toolNum);
    }
};

REGISTER_COMPONENT(CurrencyPackageView)
REGISTER_COMPONENT(MaterialPackageView)
REGISTER_COMPONENT(ChestPackageView)
REGISTER_COMPONENT(EquipPackageView)
REGISTER_COMPONENT(ActivityPackage)

}

}
