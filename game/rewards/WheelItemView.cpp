#include "game/rewards/WheelItemView.h"

#include "common/tables/EquipmentTables.h"
#include "game/core/log/GameLog.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(WheelItemView)

Item PrizeOf(const WheelData& row) {
    switch (row.rewardType) {
    case EItemType::Coin:
    case EItemType::Cash:
        return {.type = row.rewardType, .num = row.numOrId};
    case EItemType::Fragment: // of one ball: here, PiecesQuality is the id of its shards
        return {.id = row.PiecesQuality, .type = row.rewardType, .num = row.numOrId};
    case EItemType::FragmentCard: // for all balls of the class PiecesQuality, which is looked up in this row
        return {.id = row.id, .type = row.rewardType, .num = row.numOrId};
    default:
        return {.id = row.numOrId, .type = row.rewardType, .num = 1};
    }
}

void WheelItemView::Show(const Assets::Sprite& icon, const std::string& name, float scale) {
    itemIcon->SetSprite(icon);
    itemIcon->Owner().SetLocalScale({scale, scale, 1});
    nameTxt->SetText(name);
}

void WheelItemView::SetData(const WheelData& row) {
    constexpr float kBallScale = 1.15f; // a larger one would leave its place
    const Item prize = PrizeOf(row);
    const std::string count = GameUtil::GetCountString(prize.num);
    switch (prize.type) {
    case EItemType::Coin:
    case EItemType::Cash:
        return Show(GameResManager::GetItemSprite(prize), GameUtil::FormatCurrency(prize.num));
    case EItemType::Card:
        return Show(GameResManager::GetItemSprite(prize), "x1");
    case EItemType::Equip:
        if (FindRow<EquipmentData>(prize.id))
            return Show(GameResManager::GetItemSprite(prize), GameUtil::GetItemName(prize), kBallScale);
        return GameLog::LogErrorFormat("Error equipment id {0}", prize.id);
    case EItemType::Material:
        if (FindRow<UpgradeMaterialData>(prize.id))
            Show(GameResManager::GetItemSprite(prize), GameUtil::GetItemName(prize));
        return;
    case EItemType::Fragment:
        return Show(GameResManager::GetItemSprite(prize), count);
    case EItemType::FragmentCard:
        return Show(GameResManager::GetCommonFragmentSprite(row.PiecesQuality), count);
    }
}

}
