// The daily bowling challenge.
#pragma once
#include "common/records/TriesRequest.h"

namespace game {

struct BallBase {
    int id = 0; // of its EquipmentData
    int level = 0;
    FIELDS(id, level)
};

struct ScoreReward {
    int score = 0; // pins needed
    std::vector<RewardItem> rewardItems;

    bool operator<(const ScoreReward& other) const { return score > other.score; } // highest first

    FIELDS(score, rewardItems)
};

struct DailyChallengeCfg {
    int pinId = 0;           // of its EquipmentData
    int scene = 0;           // of its SceneConfigData
    std::vector<int> shapes; // ids of PinSolution, one of which is drawn
    std::vector<BallBase> ballList;
    std::vector<ScoreReward> feeRewards, freeRewards;
    int identifierId = 0; // of the product that sells one try
    std::string productId;
    FIELDS(pinId, scene, shapes, ballList, feeRewards, freeRewards, identifierId, productId)
};

struct ChallengeInfo {
    int payTimesMax = 0, payTimes = 0;       // tries that may be bought, and that were
    std::int64_t startTime = 0, endTime = 0; // of the challenge, in seconds from now
    int freeCount = 0, buyCount = 0;         // tries left
    bool isOpen = false;
    std::optional<DailyChallengeCfg> cfgInfo;
    FIELDS(payTimesMax, payTimes, startTime, endTime, freeCount, buyCount, isOpen, cfgInfo)
};

using GetRequest = TriesRequest;
using GetInfoResponse = ChallengeInfo;

struct StartChallengeRqst {
    RequestPlayer requestPlayer;
    bool isFree = false;
    FIELDS(requestPlayer, isFree)
};

struct StartChallengeRsp : ChallengeInfo {
    int matchId = 0;
    DERIVED_FIELDS(ChallengeInfo, matchId)
};

struct SettleChallengeRqst {
    RequestPlayer requestPlayer;
    bool isFree = false;
    int score = 0, matchId = 0;
    FIELDS(requestPlayer, isFree, score, matchId)
};

struct SettleChallengeRsp : ChallengeInfo {
    std::vector<RewardItem> rewardItems;
    DERIVED_FIELDS(ChallengeInfo, rewardItems)
};

}
