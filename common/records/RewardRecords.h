// Requests about gifts, and the replies: for each day, free ones that come again after some time, those for
// tasks, and cash that some players are offered after a match.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

// Seven gifts, one for each day that the player comes.
struct SevenDayInfo {
    std::vector<int> sevenRewardIds; // of their SevenRewardData
    int currentIndex = 0;            // today's
    bool canReward = false;          // it hasn't been taken yet
    FIELDS(sevenRewardIds, currentIndex, canReward)
};

struct FreeRewardInfo {
    int id = 0;       // of its FreeRewardData
    int rewardCD = 0; // seconds until it can be taken
    FIELDS(id, rewardCD)
};

// All gifts that the player can take, now or later.
struct BonusInfo {
    SevenDayInfo sevenDayInfo;
    std::vector<FreeRewardInfo> freeRewardList;
    int watchedVideoNum = 0;    // today, for the chest that some videos bring
    bool videoRewarded = false; // that chest was taken today
    std::int64_t resetTime = 0; // seconds until the next day
    bool bindFacebookRewarded = false;
    // Whether a video may double free cash, and the gift of the day.
    bool doubleCashRewardToggle = false, doubleSevenRewardToggle = false;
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
    bool isAdGet = false; // a video was watched to double it
    FIELDS(requestPlayer, isAdGet)
};

struct GetSevenDayRewardResponse {
    std::vector<RewardItem> rewardList;
    std::optional<SevenDayInfo> sevenDayInfo;
    FIELDS(rewardList, sevenDayInfo)
};

// Sent as a number: new members come last.
enum class ETaskRewardType { VideoTask, BindFacebook };

struct SubsBoxReward { // as BoxItem, but with `rewardItems`
    int id = 0;        // of its BoxData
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

// After a match: is there cash for a video?
using TriggerLuckyRewardRequest = PlayerRequest;
struct TriggerLuckyRewardResponse {
    int cash = 0; // 0: not this time
    FIELDS(cash)
};

struct GetLuckyRewardRequest {
    RequestPlayer requestPlayer;
    std::string uuid; // empty: it is always about the latest match
    FIELDS(requestPlayer, uuid)
};

using GetLuckyRewardResponse = TriggerLuckyRewardResponse;

// After free cash, a video brings more of it.
struct GetBonusDoubleRewardRequest {
    RequestPlayer requestPlayer;
    int cash = 0; // as it was offered
    FIELDS(requestPlayer, cash)
};

struct GetBonusDoubleRewardResponse {
    int cashReward = 0;
    FIELDS(cashReward)
};

}
