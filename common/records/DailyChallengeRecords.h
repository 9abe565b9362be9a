// Requests about the challenge of the day, and their replies: all players throw the same balls at the same
// pins, a few times a day, and win by how many fall.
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
    FIELDS(score, rewardItems)
};

struct DailyChallengeCfg {
    int pinId = 0;                  // the pins: an EquipmentData id
    int scene = 0;                  // the lane: a SceneConfigData id
    std::vector<int> shapes;        // ids of PinSolution, one of which is drawn
    std::vector<BallBase> ballList; // for the player to choose from
    // For tries that were bought, and for free ones
    std::vector<ScoreReward> feeRewards, freeRewards;
    int identifierId = 0;  // the product that sells a set of tries: an IdentifierData id
    std::string productId; // its name in the app store
    FIELDS(pinId, scene, shapes, ballList, feeRewards, freeRewards, identifierId, productId)
};

// What the player can do today.
struct ChallengeInfo {
    int payTimesMax = 0, payTimes = 0;       // sets of tries that may be bought, and that were
    std::int64_t startTime = 0, endTime = 0; // of the challenge, in seconds from now
    int freeCount = 0, buyCount = 0;         // single tries left, free and bought
    bool isOpen = false;
    std::optional<DailyChallengeCfg> cfgInfo;
    FIELDS(payTimesMax, payTimes, startTime, endTime, freeCount, buyCount, isOpen, cfgInfo)
};

// Asks what the player can do.
using GetRequest = TriesRequest;
using GetInfoResponse = ChallengeInfo;

struct StartChallengeRqst {
    RequestPlayer requestPlayer;
    bool isFree = false; // false: a try that was bought
    FIELDS(requestPlayer, isFree)
};

struct StartChallengeRsp : ChallengeInfo {
    int matchId = 0; // names the try when its result is sent
    DERIVED_FIELDS(ChallengeInfo, matchId)
};

struct SettleChallengeRqst {
    RequestPlayer requestPlayer;
    bool isFree = false; // no server reads it: `matchId` names the try
    int score = 0, matchId = 0;
    FIELDS(requestPlayer, isFree, score, matchId)
};

struct SettleChallengeRsp : ChallengeInfo {
    std::vector<RewardItem> rewardItems;
    DERIVED_FIELDS(ChallengeInfo, rewardItems)
};

}
