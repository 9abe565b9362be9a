#include "game/shop/GiftBagCell.h"

#include "common/tables/EquipmentTables.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/shop/PackagePurchase.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(GiftBagCell)

void GiftBagCell::SetData(const GiftBagItem& data) {
    const auto* row = FindRow<GiftData>(data.item.id);
    if (!row) return;
    txtTitle->SetKey(row->packName.empty() ? row->name : row->packName);
    txtCoinCount->SetText(GameUtil::GetCountString(row->coin));
    if (txtBillCount) txtBillCount->SetText(GameUtil::GetCountString(row->cash));
    txtDiscount->SetText(GameUtil::GetDiscountString(row->discount));
    price->Sell(CostOf(*row), "", [this, item = data.item] { BuyItem.Raise(item); }, row->discount);
    if (time) {
        time->SetActive(!data.isUnlimit);
        txtCountDown->CountDown(data.time);
    }
    const auto* chest = row->toolType == EPackageToolType::Chest ? FindRow<BoxData>(row->toolId) : nullptr;
    if (chest && chestIcon) {
        chestIcon->SetSprite(GameResManager::GetChestIcon(chest->box_res));
        chestCount->SetText(LocalizeKey::Format("item_count", LocalizeKey::Get(chest->name),
                                                GameUtil::GetCountString(row->toolNum)));
    }
    if (!ball || row->toolType != EPackageToolType::Equip) return;
    if (const auto* equipment = FindRow<EquipmentData>(row->toolId)) DescribeBall(*equipment, row->toolNum);
}

void GiftBagCell::DescribeBall(const EquipmentData& row, int count) {
    shownBall = &row;
    txtRewardCount->SetText(GameUtil::GetCountString(count));
    txtEquipName->SetKey(row.name);
    imgQuality->SetSprite(GameResManager::GetQualityCard(int(row.equipQuality)));
    txtQuality->SetText(GameUtil::GetQualityLetter(int(row.equipQuality)));
    txtVigor->SetText(std::to_string(row.speedShow));
    txtDiameter->SetText(std::to_string(row.sizeShow));
    txtWeight->SetText(std::to_string(row.weightShow));
    txtGuide->SetText(std::to_string(row.trailShow));
    coinLine->SetActive(row.coinAdd > 0);
    txtCoinExta->SetText(GameUtil::GetBonusString(row.coinAdd));
}

void GiftBagCell::Show() {
    if (!ball || !shownBall) return;
    ball->Owner().SetActive(true);
    ball->Show([id = shownBall->id](EquipDisplaySceneControl& scene) {
        constexpr int kLargeBall = 70; // in its full size, it would fill the page
        const bool isLarge = id == kLargeBall;
        scene.SetupGiftBagBowlingBall(id, isLarge, isLarge ? 0.9f : 1);
    });
}

void GiftBagCell::HideBall() {
    if (ball) ball->Owner().SetActive(false);
}

}
