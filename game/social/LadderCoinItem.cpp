#include "game/social/LadderCoinItem.h"

#include "common/tables/EquipmentTables.h"
#include "engine/canvas/RectTransform.h"
#include "engine/scene/Layout.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/GameUtil.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(LadderCoinItem)

void ShowRewardLines(Object& parent, const std::vector<RewardItem>& rewards, float width, const char* coins) {
    DestroyChildren(parent);
    const auto add = [&](const Assets::Sprite* icon, const std::string& text, std::int64_t num) {
        Object* line = Instantiate("Cell/RewardLine", &parent);
        if (!line) return;
        line->rect->SetSize({width, line->rect->Size().y});
        if (icon) line->Find("icon")->Need<Image>().SetSprite(*icon);
        line->Find("text")->Need<Text>().SetText(text);
        line->Find("num")->Need<Text>().SetText(GameUtil::GetCountString(num));
    };
    for (auto item = rewards.rbegin(); item != rewards.rend(); ++item)
        if (item->type == ERewardItemType::Fragment)
            if (const auto* row = FindRow<FragmentData>(item->itemId))
                add(&GameResManager::GetFragmentSprite(row->id), GameUtil::GetFragmentName(*row), item->num);
    for (const RewardItem& item : rewards)
        if (item.type == ERewardItemType::Coin) {
            add(nullptr, LocalizeKey::Get(coins), item.num);
        } else if (item.type == ERewardItemType::Cash) {
            add(&GameResManager::GetCurrencySprite(CurrencyType::Cash), LocalizeKey::Get("cash"), item.num);
        } else if (item.type == ERewardItemType::Material) {
            if (const auto* row = FindRow<UpgradeMaterialData>(item.itemId))
                add(&GameResManager::GetMaterialSprite(row->id), LocalizeKey::Get(row->name), item.num);
        } else if (item.type == ERewardItemType::Equip) {
            if (const auto* row = FindRow<EquipmentData>(item.itemId))
                add(&GameResManager::GetEquipSprite(row->id), LocalizeKey::Get(row->name), item.num);
        }
}

std::string SeasonText(int season) { return LocalizeKey::Format("leaderboard_season", season); }

void LadderCoinItem::SetData(const LadderRewardData& row) {
    levelId = row.levelId;
    std::vector<RewardItem> rewards;
    for (std::size_t i = 0;
         i < std::min({row.reward_type.size(), row.reward_id.size(), row.reward_count.size()}); i++)
        if (row.reward_type[i] == EItemType::Fragment || row.reward_type[i] == EItemType::Coin)
            rewards.push_back({.type = row.reward_type[i] == EItemType::Coin ? ERewardItemType::Coin
                                                                             : ERewardItemType::Fragment,
                               .itemId = row.reward_id[i],
                               .num = row.reward_count[i]});
    ShowRewardLines(*lines, rewards, lines->rect->Size().x, "season_coins");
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
