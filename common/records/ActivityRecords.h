// Requests about the treasure of the week, and their replies. It is either a board of chests, which players
// open one after the other, or a ring of prizes to draw from. Costs are in cash.
#pragma once
#include "common/records/RewardRecords.h"

namespace game {

// Enums are sent as numbers: new members come last.
enum class EActivityType { LuckyTreasure, FindTreasure, GhostTreasure }; // FindTreasure: the ring
enum class EActivityStateType { Open, Close };
enum class ELuckyTreasureType { Old, New }; // Old: players choose which balls can be the best prize

struct ActivityData {
    EActivityType type{};
    EActivityStateType state{};
    int timer = 0;               // seconds left
    std::string icon, enterIcon; // enterIcon: the id of a ball for the button that leads there; may be empty
    FIELDS(type, state, timer, icon, enterIcon)
};

struct TreasureItem {
    int id = 0; // its place, from 0
    ETokenItemType type{};
    int quality = 0; // an EquipQuality
    std::optional<RewardItem> award;
    FIELDS(id, type, quality, award)
};

struct LuckyTreasureRefreshData : ActivityData { // the board
    ELuckyTreasureType luckyType{};
    std::optional<RewardItem> award;      // the best prize, unless players choose it
    std::vector<int> balls;               // those that the player has chosen: EquipmentData ids
    std::vector<TreasureItem> items;      // of the chests that are open
    int lotteryCost = 0, refreshCost = 0; // of a chest, and of a new board
    DERIVED_FIELDS(ActivityData, luckyType, award, balls, items, lotteryCost, refreshCost)
};

struct FindTreasureRefreshData : ActivityData { // the ring
    std::vector<TreasureItem> items;
    float luckValue = 0;               // percent; with 100, the best prize comes next
    int basicCost = 0, premimCost = 0; // of one draw, and of ten
    DERIVED_FIELDS(ActivityData, items, luckValue, basicCost, premimCost)
};

struct ServerActivityData {
    std::optional<LuckyTreasureRefreshData> luckyData;
    std::optional<FindTreasureRefreshData> findData;
    FIELDS(luckyData, findData)
};

// With one type, the player buys a new board; with several, the game only asks what there is.
struct ActivityRequest {
    RequestPlayer requestPlayer;
    std::vector<EActivityType> type;
    FIELDS(requestPlayer, type)
};

struct ActivityResponse {
    std::optional<ServerActivityData> datas;
    FIELDS(datas)
};

struct ActivityRewardRequest : ActivityRequest {
    int rewardId = 0; // the chest's place
    int count = 0;    // how many draws from the ring
    DERIVED_FIELDS(ActivityRequest, rewardId, count)
};

struct ActivityRewardResponse {
    EActivityType type{};
    std::vector<RewardItem> items;
    std::vector<BoxItem> boxItems;
    int findIndex = 0; // the place of the last prize that was drawn from the ring
    std::optional<LuckyTreasureRefreshData> luckData;
    std::optional<FindTreasureRefreshData> findData;
    FIELDS(type, items, boxItems, findIndex, luckData, findData)
};

// The player chooses the balls that can be the best prize.
struct LuckyTreasureChangeRequest {
    RequestPlayer requestPlayer;
    std::vector<int> ballIds;
    FIELDS(requestPlayer, ballIds)
};

struct LuckyTreasureChangeResponse {
    bool isSuccess = false;
    FIELDS(isSuccess)
};

}
