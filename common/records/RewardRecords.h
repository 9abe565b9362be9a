// What the server says about gifts and offers.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

struct SevenDayInfo {
    std::vector<int> sevenRewardIds;
    int currentIndex = 0;
    bool canReward = false;
    FIELDS(sevenRewardIds, currentIndex, canReward)
};

struct FreeRewardInfo {
    int id = 0;
    int rewardCD = 0; // seconds until it can be taken
    FIELDS(id, rewardCD)
};

struct BonusInfo {
    SevenDayInfo sevenDayInfo;
    std::vector<FreeRewardInfo> freeRewardList;
    int watchedVideoNum = 0;
    bool videoRewarded = false;
    std::int64_t resetTime = 0; // seconds left
    bool bindFacebookRewarded = false, doubleCashRewardToggle = false, doubleSevenRewardToggle = false;
    FIELDS(sevenDayInfo, freeRewardList, watchedVideoNum, videoRewarded, resetTime, bindFacebookRewarded,
           doubleCashRewardToggle, doubleSevenRewardToggle)
};

struct ShopPackage {
    std::string uuid;
    int id = 0;                  // of its GiftData
    std::int64_t timeRemain = 0; // seconds
    int buyCount = 0;
    bool isShopShow = false;
    FIELDS(uuid, id, timeRemain, buyCount, isShopShow)
};

enum class EAchievementStatus { Doing, Reward, Finish }; // Reward: it can be taken

struct AchievementItem {
    int id = 0; // of its AchievementData
    int current = 0;
    EAchievementStatus status{};
    FIELDS(id, current, status)
};

struct BoxItem {
    int id = 0; // of its BoxData
    std::vector<RewardItem> items;
    FIELDS(id, items)
};

}
