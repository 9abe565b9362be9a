/*
 * Works out what the end of a season brings and builds the widgets that show it. SeasonRewardsOf
 * gathers the chest of a place and the items of a league into one SeasonRewards: coins first, then
 * the ladder table's items, then balls or shards by class. ShowRewardPictures draws that struct,
 * while ShowRewardLines draws a list of RewardItem and gets the chest separately. Both empty the
 * parent before they fill it, so they can be called again on the same one.
 */
#include "game/social/SeasonRewards.h"

#include "common/Find.h"
#include "common/rules/ItemList.h"
#include "common/rules/SeasonChests.h"
#include "common/tables/EquipmentTables.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/RectTransform.h"
#include "engine/canvas/Text.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/View.h"

using namespace engine;

namespace game {

// ---- what a league brings: two tables have a part of it each

// Adds so many of a kind. `id` is a class for a Card, which stands for any ball of it, and for a
// FragmentCard, which stands for its common shards.
static void AddReward(std::vector<Item>& items, EItemType type, int id, int num) {
    // A FragmentCard doesn't reach the list: it becomes a Fragment with the id of the first common
    // row of its class, so that later lookups get a real shard.
    if (type == EItemType::FragmentCard) {
        const auto& rows = Tables().GetAllData<FragmentData>();
        const auto common = std::ranges::find_if(
            rows, [id](const FragmentData& row) { return row.isCommon && int(row.equipQuality) == id; });
        // A class without common shards adds nothing; `common` must not be read then.
        if (common == rows.end()) return;
        type = EItemType::Fragment;
        id = common->id;
    }
    AddTo(items, {id, type, num});
}

static void AddLadderRewards(std::vector<Item>& items, int league) {
    // This table counts by level, so league 3 reads the row with levelId 4. A league without a row
    // adds nothing here.
    const auto* row = FindBy(Tables().GetAllData<LadderRewardData>(), league + 1, &LadderRewardData::levelId);
    if (!row) return;
    for (std::size_t i = 0; i < row->reward_type.size(); i++) {       // tables with shorter lists are refused
        // Coins come from seasonRewardCoin in SeasonRewardsOf; taking these as well would count
        // them twice.
        const bool isInBoth = row->reward_type[i] == EItemType::Coin; // the other table counts
        if (!isInBoth) AddReward(items, row->reward_type[i], row->reward_id[i], row->reward_count[i]);
    }
}

// Balls or shards of some classes; GlobalConfigData says which of them.
static void AddClassRewards(std::vector<Item>& items, const EloSeasonRewardData& row) {
    const bool areBalls = GameUtil::GetSystemItemType(ESystemType::Season) == ESystemItemType::Ball;
    for (std::size_t i = 0; i < row.rewardQuality.size(); i++) {
        const int quality = int(row.rewardQuality[i]);
        // For shards, a class that compares lower than C is raised to C, as AddReward would
        // otherwise find no common row and drop the reward.
        if (areBalls)
            AddReward(items, EItemType::Card, quality, row.rewardNum[i]);
        else // there are no common shards below class C
            AddReward(items, EItemType::FragmentCard, std::max(quality, int(EquipQuality::C)),
                      row.rewardNum[i]);
    }
}

SeasonRewards SeasonRewardsOf(int league, int place) {
    SeasonRewards rewards{.chest = FindRow<BoxData>(SeasonChest(place))};
    // A league without a row here still gets the ladder table's items, but no coins and no class
    // rewards.
    const auto* own = FindBy(Tables().GetAllData<EloSeasonRewardData>(), league, &EloSeasonRewardData::eloId);
    if (own) AddReward(rewards.items, EItemType::Coin, 0, own->seasonRewardCoin);
    AddLadderRewards(rewards.items, league);
    if (own) AddClassRewards(rewards.items, *own);
    return rewards;
}

// ---- how it is shown

void ShowRewardLines(Object& parent, const std::vector<RewardItem>& rewards, Vec2 size, const char* coins,
                     const BoxData* chest) {
    DestroyChildren(parent);
    const auto add = [&](const Assets::Sprite* icon, const std::string& text, std::int64_t num) {
        Object& line = NeedNew("Cell/RewardLine", parent);
        line.rect->SetSize(size);
        // Coins are added with no icon; their line keeps what the layout has there.
        if (icon) NeedChild(line, "icon").Need<Image>().SetSprite(*icon);
        NeedChild(line, "text").Need<Text>().SetText(text);
        NeedChild(line, "num").Need<Text>().SetText(GameUtil::GetCountString(num));
    };
    const auto addItem = [&](EItemType type, const RewardItem& reward) {
        const Item item{.id = reward.itemId, .type = type};
        const std::string name = GameUtil::GetItemName(item);
        // An item without a name gets no line at all, rather than a blank one with a number.
        if (!name.empty()) add(&GameResManager::GetItemSprite(item), name, reward.num);
    };
    if (chest) add(&GameResManager::GetChestIcon(chest->box_res), LocalizeKey::Get(chest->name), 1);
    // Shards have a pass of their own to stand above the rest; the loop below passes over them.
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
        Object& card = NeedNew(cell, parent);
        NeedChild(card, "icon").Need<Image>().SetSprite(picture);
        NeedChild(card, "num").Need<Text>().SetText(GameUtil::GetCountString(num));
    };
    if (rewards.chest) add(GameResManager::GetChestIcon(rewards.chest->box_res), 1);
    for (const Item& item : rewards.items)
        if (item.type != EItemType::Coin) add(GameResManager::GetItemSprite(item), item.num);
}

std::string SeasonText(int season) { return LocalizeKey::Format("leaderboard_season", season); }

}
