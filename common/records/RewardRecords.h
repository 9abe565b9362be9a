// Gifts: daily, free, for tasks and for luck.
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
    std::int64_t resetTime = 0; // seconds until the daily reset
    bool bindFacebookRewarded = false, doubleCashRewardToggle = false, doubleSevenRewardToggle = false;
    FIELDS(sevenDayInfo, freeRewardList, watchedVideoNum, videoRewarded, resetTime, bindFacebookRewarded,
           doubleCashRewardToggle, doubleSevenRewardToggle)
};

struct GetFreeRewardRequest {
    RequestPlayer requestPlayer;
    int id = 0;
    FIELDS(requestPlayer, id)
};

struct GetFreeRewardResponse {
    std::optional<FreeRewardInfo> freeRewardInfo;
    std::optional<RewardItem> reward;
    FIELDS(freeRewardInfo, reward)
};

struct GetSevenDayRewawrdRequest {
    RequestPlayer requestPlayer;
    bool isAdGet = false;
    FIELDS(requestPlayer, isAdGet)
};

struct GetSevenDayRewardResponse {
    std::vector<RewardItem> rewardList;
    std::optional<SevenDayInfo> sevenDayInfo;
    FIELDS(rewardList, sevenDayInfo)
};

enum class ETaskRewardType { VideoTask, BindFacebook };

struct SubsBoxReward {
    int id = 0;
    std::vector<RewardItem> rewardItems;
    FIELDS(id, rewardItems)
};

struct GetTaskRewardRequest {
    RequestPlayer requestPlayer;
    ETaskRewardType type{};
    FIELDS(requestPlayer, type)
};

struct GetTaskRewardResponse {
    std::vector<RewardItem> rewardItems;
    std::vector<SubsBoxReward> boxItems;
    std::optional<BonusInfo> bonusInfo;
    FIELDS(rewardItems, boxItems, bonusInfo)
};

using TriggerLuckyRewardRequest = PlayerRequest;

struct TriggerLuckyRewardResponse {
    int cash = 0;
    FIELDS(cash)
};

struct GetLuckyRewardRequest {
    RequestPlayer requestPlayer;
    std::string uuid;
    FIELDS(requestPlayer, uuid)
};

struct GetLuckyRewardResponse {
    int cash = 0;
    FIELDS(cash)
};

struct GetBonusDoubleRewardRequest {
    RequestPlayer requestPlayer;
    int cash = 0;
    FIELDS(requestPlayer, cash)
};

struct GetBonusDoubleRewardResponse {
    int cashReward = 0;
    FIELDS(cashReward)
};

}
