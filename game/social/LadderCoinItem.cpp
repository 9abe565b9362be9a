#include "game/social/LadderCoinItem.h"

#include "engine/canvas/RectTransform.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/social/SeasonRewards.h"
#include "game/ui/framework/GameUtilItems.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(LadderCoinItem)

void LadderCoinItem::SetData(const LadderRewardData& row) {
    levelId = row.levelId;
    std::vector<RewardItem> rewards;
    const SeasonRewards all = SeasonRewardsOf(levelId - 1);
    for (const Item& item : all.items)
        if (item.type != EItemType::Card) // a reward can't say "any ball of this class"
            rewards.push_back(GameUtil::ItemToRewardItem(item));
    constexpr float kLineHeight = 80; // so that six have room
    ShowRewardLines(*lines, rewards, {lines->rect->Size().x, kLineHeight}, "season_coins", all.chest);
    if (const auto* band = FindRow<EloData>(levelId - 1))
        badge->SetSprite(GameResManager::GetEloIconById(band->id));
    RefreshText();
    SetTipEnabled(false);
}

void LadderCoinItem::RefreshText() {
    if (const auto* band = FindRow<EloData>(levelId - 1)) league->SetText(LocalizeKey::Get(band->nameKey));
}

void LadderCoinItem::SetTipEnabled(bool isOn) { here->SetActive(isOn); }

}
