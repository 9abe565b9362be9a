// Ladder, lanes, pin layouts, levels and tournaments.
#pragma once
#include "common/records/Enums.h"
#include "engine/base/Fields.h"

namespace game {

// One band of the ladder.
struct EloData {
    int id = 0;
    int scoreMin = 0;
    std::string nameKey, icon;
    int sceneId = 0;
    int round = 0;
    FIELDS(id, scoreMin, nameKey, icon, sceneId, round)
};

struct EloSeasonRewardData {
    int id = 0;
    int eloId = 0;
    int seasonRewardCoin = 0;
    std::vector<EquipQuality> rewardQuality;
    std::vector<int> rewardNum;
    FIELDS(id, eloId, seasonRewardCoin, rewardQuality, rewardNum)
};

// Several rows have the same levelId, so that none is found by its key.
struct LadderRewardData {
    int levelId = 0; // EloData id + 1
    std::vector<int> rank;
    std::vector<EItemType> reward_type;
    std::vector<int> reward_id, reward_count;

    FIELDS(levelId, rank, reward_type, reward_id, reward_count)
};

// A lane. Those of the ladder come first, with their place as id.
struct SceneConfigData {
    int id = 0;
    std::string sceneName, scenePath;
    std::string miniTexture;
    float pinWeight = 0; // added to a tenth of the pins' own weight; a pin weighs at least 0.1
    float pinGap = 0;    // 0: as the tuning says
    int bgm = 0;
    std::string sceneNameKey;
    std::string miniSpine, nameBackground, eloBackground;
    float ballPos = 0;
    float pinBounce = 0;
    std::vector<int> pinShape; // PinLayoutData ids
    int winAdd = 0, loseCut = 0;
    int getMax = 0; // score that fills the lane's progress bar
    int unlock = 0; // rating
    int enterFee = 0;
    int housePrize = 0; // coins for a win, besides both fees
    int sceneType = 0;  // 0: on the ladder map
    FIELDS(id, sceneName, scenePath, miniTexture, pinWeight, pinGap, bgm, sceneNameKey, miniSpine,
           nameBackground, eloBackground, ballPos, pinBounce, pinShape, winAdd, loseCut, getMax, unlock,
           enterFee, housePrize, sceneType)
};

struct PinLayoutData {
    int id = 0;
    std::vector<int> shape; // spots from 0 to 60
    float aim =
        0; // how far beside the middle the first pins are best met, on the side that the ball comes from
    FIELDS(id, shape, aim)
};

struct TournamentConfigData {
    int id = 0;
    int eloId = 0;
    CostType entryFeeType{};
    int entryFee = 0;
    // One entry for each stage
    std::vector<CurrencyType> winCurrencyType;
    std::vector<int> winCurrencyNum;
    std::vector<EquipQuality> rewardQuality;
    std::vector<int> rewardEquipNum;
    int round = 0;
    FIELDS(id, eloId, entryFeeType, entryFee, winCurrencyType, winCurrencyNum, rewardQuality, rewardEquipNum,
           round)
};

// What a gold card after a match costs: the first row is for the first card that is opened, and so on.
struct MatchRewardCostData {
    int id = 0;
    ECardOpenType openType{};
    bool canWatchAd = false; // a video opens it too
    int openCost = 0;
    FIELDS(id, openType, canWatchAd, openCost)
};

// A block of single levels on one lane.
struct SingleGameConfigData {
    int id = 0;
    int sceneId = 0;
    int levelNum = 0; // how many
    FIELDS(id, sceneId, levelNum)
};

struct SingleGameRewardData {
    int id = 0; // of the level
    CurrencyType rewardType{};
    int rewardNum = 0;
    FIELDS(id, rewardType, rewardNum)
};

// Table "GrandPrixConfig".
struct MatchConfigData {
    int id = 0;
    int enterFee = 0, rateWin = 0;
    FIELDS(id, enterFee, rateWin)
};

enum class Features {
    START = 0,
    Token = 0,
    Subscription,
    SpinRoulette,
    SkyDropGift,
    Achievement,
    Friends,
    Club,
    MATCH_START,
    BigWin = MATCH_START,
    Master,
    Torments,
    SingleLevel,
    MATCH_END = SingleLevel,
    END = SingleLevel,
    ALL_MATCH = 100
};

// Table "Unlock".
struct UnlockConditionData {
    int matchCount = 0, retentionDay = 0, eloScore = 0;
    Features features{};

    int Key() const { return int(features); }

    FIELDS(matchCount, retentionDay, eloScore, features)
};

}
