#include "game/rewards/AchievementItemView.h"

#include "common/tables/EquipmentTables.h"
#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/AchievementDataKeeper.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(AchievementItemView)

static const char* StyleOf(EAchievementStatus status) {
    switch (status) {
    case EAchievementStatus::Reward:
        return "achievement-ready";
    case EAchievementStatus::Finish:
        return "achievement-taken";
    default:
        return "achievement-doing";
    }
}

void AchievementItemView::SetData(const AchievementData& row) {
    const AchievementItem* known = Achievements().GetAchievementItem(row.id);
    const AchievementItem item = known ? *known : AchievementItem{}; // others haven't been begun
    ApplyStyle(Owner(), StyleOf(item.status));
    getRewardBtn->SetInteractable(item.status == EAchievementStatus::Reward);
    achieveIcon->SetSprite(GameResManager::GetAchievementSprite(row.id));
    nameTxt->SetKey(row.name);
    achieveDescriptionTxt->SetKey(row.description);
    achieveProgressTxt->SetText(
        Concat(GameUtil::FormatCurrency(item.current), '/', GameUtil::FormatCurrency(row.goalNum)));
    progressSlider->Set(item.status == EAchievementStatus::Doing ? float(item.current) / float(row.goalNum)
                                                                 : 1);
    ShowReward(row);
}

// `rewardNum` is an amount of money, or else the id of the ball, material or card.
void AchievementItemView::ShowReward(const AchievementData& row) {
    rewardIcon->SetSprite(GameResManager::GetItemSprite({.id = row.rewardNum, .type = row.rewardType}));
    if (row.rewardType == EItemType::Equip) {
        const auto* ball = FindRow<EquipmentData>(row.rewardNum);
        rewardNumTxt->SetKey(ball ? ball->name : "");
    } else if (row.rewardType == EItemType::Material) {
        const auto* material = FindRow<UpgradeMaterialData>(row.rewardNum);
        rewardNumTxt->SetKey(material ? material->name : "");
    } else {
        rewardNumTxt->SetText(
            GameUtil::GetCountString(row.rewardType == EItemType::Card ? 1 : row.rewardNum));
    }
}

}
