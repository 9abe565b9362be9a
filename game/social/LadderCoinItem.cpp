#include "game/social/LadderCoinItem.h"

#include "common/rules/ItemList.h"
#include "common/rules/SeasonChests.h"
#include "common/tables/EquipmentTables.h"
#include "engine/canvas/RectTransform.h"
#include "engine/scene/Layout.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/GameUtilItems.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(LadderCoinItem)

// ---- what a league brings: two tables have a part of it each

// Adds so many of a kind. A FragmentCard of a class stands for its common shards.
static void AddReward(std::vector<Item>& items, EItemType type, int id, int num) {
    if (type == EItemType::FragmentCard) {
        const auto& rows = Tables().GetAllData<FragmentData>();
        const auto common = std::ranges::find_if(
            rows, [id](const FragmentData& row) { return row.isCommon && int(row.equipQuality) == id; });
        if (common == rows.end()) return;
        type = EItemType::Fragment;
        id = common->id;
    }
    AddTo(items, {id, type, num});
}

static void AddLadderRewards(std::vector<Item>& items, int league) {
    const auto& rows = Tables().GetAllData<LadderRewardData>();
    const auto row = std::ranges::find(rows, league + 1, &LadderRewardData::levelId);
    if (row == rows.end()) return;
    for (std::size_t i = 0; i < row->reward_type.size(); i++) {
        const bool isInBoth = row->reward_type[i] == EItemType::Coin; // the other table counts
        if (!isInBoth) AddReward(items, row->reward_type[i], row->reward_id[i], row->reward_count[i]);
    }
}

// Balls or shards of some classes; GlobalConfigData says which of them.
static void AddClassRewards(std::vector<Item>& items, const EloSeasonRewardData& row) {
    const bool areBalls = GameUtil::GetSystemItemType(ESystemType::Season) == ESystemItemType::Ball;
    for (std::size_t i = 0; i < std::min(row.rewardQuality.size(), row.rewardNum.size()); i++) {
        const int quality = int(row.rewardQuality[i]);
        if (areBalls)
            AddReward(items, EItemType::Card, quality, row.rewardNum[i]);
        else // there are no common shards below class C
            AddReward(items, EItemType::FragmentCard, std::max(quality, int(EquipQuality::C)),
                      row.rewardNum[i]);
    }
}

SeasonRewards SeasonRewardsOf(int league, int place) {
    SeasonRewards rewards{.chest = FindRow<BoxData>(SeasonChest(place))};
    const auto& leagues = Tables().GetAllData<EloSeasonRewardData>();
    const auto own = std::ranges::find(leagues, league, &EloSeasonRewardData::eloId);
    if (own != leagues.end()) AddReward(rewards.items, EItemType::Coin, 0, own->seasonRewardCoin);
    AddLadderRewards(rewards.items, league);
    if (own != leagues.end()) AddClassRewards(rewards.items, *own);
    return rewards;
}

// ---- how it is shown

void ShowRewardLines(Object& parent, const std::vector<RewardItem>& rewards, Vec2 size, const char* coins,
                     const BoxData* chest) {
    DestroyChildren(parent);
    const auto add = [&](const Assets::Sprite* icon, const std::string& text, std::int64_t num) {
        Object* line = Instantiate("Cell/RewardLine", &parent);
        if (!line) return;
        line->rect->SetSize(size);
        if (icon) line->Find("icon")->Need<Image>().SetSprite(*icon);
        line->Find("text")->Need<Text>().SetText(text);
        line->Find("num")->Need<Text>().SetText(GameUtil::GetCountString(num));
    };
    const auto addItem = [&](EItemType type, const RewardItem& reward) {
        const Item item{.id = reward.itemId, .type = type};
        const std::string name = GameUtil::GetItemName(item);
        if (!name.empty()) add(&GameResManager::GetItemSprite(item), name, reward.num);
    };
    if (chest) add(&GameResManager::GetChestIcon(chest->box_res), LocalizeKey::Get(chest->name), 1);
    for (auto item = rewards.rbegin(); item != rewards.rend(); ++item)
        if (item->type == ERewardItemType::Fragment) addItem(EItemType::Fragment, *item);
    for (const RewardItem& item : rewards) {
        if (item.type == ERewardItemType::Coin) add(nullptr, LocalizeKey::Get(coins), item.num);
        if (item.type == ERewardItemType::Cash) addItem(EItemType::Cash, item);
        if (item.type == ERewardItemType::Material) addItem(EItemType::Material, item);
        if (item.type == ERewardItemType::Equip) addItem(EItemType::Equip, item);
    }
}

void ShowRewardPictures(Object& parent, const SeasonRewards& rewards, const char* cell) {
    DestroyChildren(parent);
    const auto add = [&](const Assets::Sprite& picture, std::int64_t num) {
        Object* card = Instantiate(cell, &parent);
        if (!card) return;
        card->Find("icon")->Need<Image>().SetSprite(picture);
        card->Find("num")->Need<Text>().SetText(GameUtil::GetCountString(num));
    };
    if (rewards.chest) add(GameResManager::GetChestIcon(rewards.chest->box_res), 1);
    for (const Item& item : rewards.items)
        if (item.type != EItemType::Coin) add(GameResManager::GetItemSprite(item), item.num);
}

std::string SeasonText(int season) { return LocalizeKey::Format("leaderboard_season", season); }

// ---- a league's page

void LadderCoinItem::SetData(const LadderRewardData& row) {
    levelId = row.levelId;
    std::vector<RewardItem> rewards;
    const SeasonRewards all = SeasonRewardsOf(levelId - 1);
    for (const Item& item : all.items)
        if (item.type != EItemType::Card) rewards.push_back(GameUtil::ItemToRewardItem(item));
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
