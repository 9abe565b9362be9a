// Rewards, fun modes, clubs, and what players choose for their profile.
// Where a reward has one number, it is an amount of coins or cash, or the id of anything else.
#pragma once
#include "common/records/Enums.h"
#include "engine/base/Fields.h"

namespace game {

struct FreeRewardData {
    int id = 0;
    EBonusRewardType rewardType{};
    int rewardNum = 0;
    bool isWatchAd = false;
    int coolDown = 0;
    FIELDS(id, rewardType, rewardNum, isWatchAd, coolDown)
};

struct SevenRewardData {
    int id = 0;
    EItemType rewardType{};
    int numOrId = 0;
    FIELDS(id, rewardType, numOrId)
};

struct WheelData {
    int id = 0;
    EItemType rewardType{};
    int numOrId = 0;
    int weight = 0;
    int wheelType = 0;
    int PiecesQuality = 0; // of a fragment its id, of a fragment card the quality
    FIELDS(id, rewardType, numOrId, weight, wheelType, PiecesQuality)
};

// One level of the season pass; the id is the level.
struct PlacardData {
    int id = 0;
    int pointPerLevel = 0;
    ETokenItemType payRewardType{};
    int payRewardId = 0, payRewardNum = 0;
    ETokenItemType freeRewardType{};
    int freeRewardId = 0, freeRewardNum = 0;
    FIELDS(id, pointPerLevel, payRewardType, payRewardId, payRewardNum, freeRewardType, freeRewardId,
           freeRewardNum)
};

struct AchievementData {
    int id = 0;
    std::string name, icon, description;
    int type = 0;
    int goalNum = 0;
    EItemType rewardType{};
    int rewardNum = 0;
    FIELDS(id, name, icon, description, type, goalNum, rewardType, rewardNum)
};

// A fun mode for one band of the ladder.
struct ActivityConfigData {
    int id = 0;
    FunPlayType type{};
    int eloId = 0;
    // One entry for each grade
    std::vector<int> scoreGrade;
    std::vector<EItemType> rewardType;
    std::vector<int> rewardNum;
    int round = 0;
    FIELDS(id, type, eloId, scoreGrade, rewardType, rewardNum, round)
};

struct AvatarIconData {
    int id = 0;
    std::string icon;
    FIELDS(id, icon)
};

struct NationConfigData {
    int id = 0;
    std::string name, icon, code;
    FIELDS(id, name, icon, code)
};

struct EmojiData {
    int id = 0;
    EEmojiType type{};
    std::string resource;
    FIELDS(id, type, resource)
};

// An interface language.
struct LocalizationData {
    int id = 0;
    std::string code;
    std::string name; // its column in the text table
    std::string nameKey;
    FIELDS(id, code, name, nameKey)
};

struct ClubBuffData {
    int id = 0;
    int buffLevel = 0;
    int attributeAdd = 0; // to each attribute of a member's balls
    int clubRank = 0;
    int place = 0, points = 0; // that a club needs in the season
    int piecesRewardId = 0, piecesNum = 0;
    FIELDS(id, buffLevel, attributeAdd, clubRank, place, points, piecesRewardId, piecesNum)
};

struct ClubConfigData {
    int id = 0;
    int createClub = 0, changeNameCost = 0; // cash
    int clubNameLength = 0, clubIntroduceLength = 0, clubAnnouncementLength = 0;
    int clubMember = 0, administratorNumber = 0;
    int exitClubCD = 0, verifyCD = 0;         // seconds
    int clubChest = 0, clubChestPurchase = 0; // BoxData ids
    std::vector<int> winNormal, winClub;      // least and most
    int clubChestPurchasePoint = 0;           // an IdentifierData id
    std::vector<int> ladderRequire;
    FIELDS(id, createClub, changeNameCost, clubNameLength, clubIntroduceLength, clubAnnouncementLength,
           clubMember, administratorNumber, exitClubCD, verifyCD, clubChest, clubChestPurchase, winNormal,
           winClub, clubChestPurchasePoint, ladderRequire)
};

}
