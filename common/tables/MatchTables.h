// Rows of the design tables about matches: the leagues of the ladder, lanes, where pins stand, levels,
// tournaments, and what opens each feature. Texts called name or key are keys of translated texts.
#pragma once
#include "common/records/Enums.h"
#include "engine/base/Fields.h"

namespace game {

// A league of the ladder.
struct EloData {
    int id = 0;
    int scoreMin = 0; // the rating from which on a player belongs to it
    std::string nameKey, icon;
    int sceneId = 0; // its hall: a SceneConfigData id
    int round = 0;   // rounds of its matches
    FIELDS(id, scoreMin, nameKey, icon, sceneId, round)
};

// What the end of a season brings everybody in a league: coins, and so many balls of each class.
struct EloSeasonRewardData {
    int id = 0;
    int eloId = 0;
    int seasonRewardCoin = 0;
    std::vector<EquipQuality> rewardQuality;
    std::vector<int> rewardNum;
    FIELDS(id, eloId, seasonRewardCoin, rewardQuality, rewardNum)
};

// What the end of a season brings besides for some places in a league. A league has several rows, so that
// none can be found by its key.
struct LadderRewardData {
    int levelId = 0;       // the league, counted from 1: EloData id + 1
    std::vector<int> rank; // the first and the last place
    // One entry for each reward
    std::vector<EItemType> reward_type;
    std::vector<int> reward_id, reward_count;

    FIELDS(levelId, rank, reward_type, reward_id, reward_count)
};

// A lane with its hall. The halls of the ladder come first, in the order in which they open, from id 0 on.
struct SceneConfigData {
    int id = 0;
    std::string sceneName, scenePath; // scenePath: the asset
    std::string miniTexture;
    float pinWeight = 0; // added to a tenth of the pins' own weight; a pin weighs at least 0.1
    float pinGap = 0;    // between neighbouring pins; 0: the usual distance
    int bgm = 0;         // the tune
    std::string sceneNameKey;
    std::string miniSpine, nameBackground, eloBackground;
    float ballPos = 0; // where balls begin, across the lane
    float pinBounce = 0;
    std::vector<int> pinShape;   // PinLayoutData ids, one of which is drawn for each match
    int winAdd = 0, loseCut = 0; // points of the rating for a victory, and for a defeat
    int getMax = 0;              // the rating that fills the hall's progress bar
    int unlock = 0;              // the rating that opens it
    int enterFee = 0;
    int housePrize = 0; // coins for a win, besides both fees
    int sceneType = 0;  // 0: on the ladder map
    FIELDS(id, sceneName, scenePath, miniTexture, pinWeight, pinGap, bgm, sceneNameKey, miniSpine,
           nameBackground, eloBackground, ballPos, pinBounce, pinShape, winAdd, loseCut, getMax, unlock,
           enterFee, housePrize, sceneType)

    bool IsOfLadder() const { return sceneType == 0; }
};

// Where the pins of a match stand.
struct PinLayoutData {
    int id = 0;
    std::vector<int> shape; // the spot of each pin: see common/lane/PinSpots.h
    // For sparring partners: how far beside the middle it is best to hit the first pins, on the side from
    // which the ball comes.
    float aim = 0;
    FIELDS(id, shape, aim)
};

struct TournamentConfigData {
    int id = 0;
    int eloId = 0; // for players from this league on
    CostType entryFeeType{};
    int entryFee = 0; // for real money an IdentifierData id
    // One entry for each match that is won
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

// The bets that players can choose from, in coins. Its table is called GrandPrixConfig.
struct MatchConfigData {
    int id = 0;
    int enterFee = 0;
    int rateWin = 0; // nothing reads this
    FIELDS(id, enterFee, rateWin)
};

// What isn't open to new players. Those from MATCH_START to MATCH_END are kinds of matches; ALL_MATCH stands
// for all of these.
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

// What it takes to open a feature: so many matches, days on which the player was here, and rating. Its table
// is called Unlock.
struct UnlockConditionData {
    int matchCount = 0, retentionDay = 0, eloScore = 0;
    Features features{};

    int Key() const { return int(features); }

    FIELDS(matchCount, retentionDay, eloScore, features)
};

}
