// Timed activities: treasures to draw and to find.
#pragma once
#include "common/records/RewardRecords.h"

namespace game {

enum class EActivityType { LuckyTreasure, FindTreasure, GhostTreasure };
enum class EActivityStateType { Open, Close };
enum class ELuckyTreasureType { Old, New };

struct ActivityData {
    EActivityType type{};
    EActivityStateType state{};
    int timer = 0; // seconds left
    std::string icon, enterIcon;
    FIELDS(type, state, timer, icon, enterIcon)
};

struct TreasureItem {
    int id = 0;
    ETokenItemType type{};
    int quality = 0;
    std::optional<RewardItem> award;
    FIELDS(id, type, quality, award)
};

struct LuckyTreasureRefreshData : ActivityData {
    ELuckyTreasureType luckyType{};
    std::optional<RewardItem> award;
    std::vector<int> balls;
    std::vector<TreasureItem> items;
    int lotteryCost = 0, refreshCost = 0;
    DERIVED_FIELDS(ActivityData, luckyType, award, balls, items, lotteryCost, refreshCost)
};

struct FindTreasureRefreshData : ActivityData {
    std::vector<TreasureItem> items;
    float luckValue = 0;
    int basicCost = 0, premimCost = 0;
    DERIVED_FIELDS(ActivityData, items, luckValue, basicCost, premimCost)
};

struct ServerActivityData {
    std::optional<LuckyTreasureRefreshData> luckyData;
    std::optional<FindTreasureRefreshData> findData;
    FIELDS(luckyData, findData)
};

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
    int rewardId = 0, count = 0;
    DERIVED_FIELDS(ActivityRequest, rewardId, count)
};

struct ActivityRewardResponse {
    EActivityType type{};
    std::vector<RewardItem> items;
    std::vector<BoxItem> boxItems;
    int findIndex = 0;
    std::optional<LuckyTreasureRefreshData> luckData;
    std::optional<FindTreasureRefreshData> findData;
    FIELDS(type, items, boxItems, findIndex, luckData, findData)
};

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
