#include "game/rewards/WheelItemView.h"

#include "common/tables/EquipmentTables.h"
#include "game/core/log/GameLog.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(WheelItemView)

void WheelItemView::Show(const Assets::Sprite& icon, const std::string& name, float scale) {
    itemIcon->SetSprite(icon);
    itemIcon->Owner().SetLocalScale({scale, scale, 1});
    nameTxt->SetText(name);
}

void WheelItemView::SetData(const WheelData& row) {
    constexpr float kBallScale = 1.15f; // a larger one would leave its place
    const std::string count = GameUtil::GetCountString(row.numOrId);
    const Item prize{.id = row.numOrId, .type = row.rewardType};
    switch (row.rewardType) {
    case EItemType::Coin:
    case EItemType::Cash:
        return Show(GameResManager::GetItemSprite(prize), GameUtil::FormatCurrency(row.numOrId));
    case EItemType::Card:
        return Show(GameResManager::GetItemSprite(prize), "x1");
    case EItemType::Equip:
        if (FindRow<EquipmentData>(prize.id))
            return Show(GameResManager::GetItemSprite(prize), GameUtil::GetItemName(prize), kBallScale);
        return GameLog::LogErrorFormat("Error equipment id {0}", row.numOrId);
    case EItemType::Material:
        if (FindRow<UpgradeMaterialData>(prize.id))
            Show(GameResManager::GetItemSprite(prize), GameUtil::GetItemName(prize));
        return;
    case EItemType::Fragment: // of one ball: here, PiecesQuality is the id of its shards
        return Show(GameResManager::GetFragmentSprite(row.PiecesQuality), count);
    case EItemType::FragmentCard: // for all balls of the class PiecesQuality
        return Show(GameResManager::GetCommonFragmentSprite(row.PiecesQuality), count);
    }
}

}
