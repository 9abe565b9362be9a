// Rows of the design tables about rewards, fun modes, clubs, and what players choose for their profile. Where
// a reward has a single number, it is an amount of coins or cash, or the id of anything else. Texts called
// name or description are keys of translated texts; icons are names of pictures.
#pragma once
#include "common/records/Enums.h"
#include "engine/base/Fields.h"

namespace game {

// A free gift that players can take again and again.
struct FreeRewardData {
    int id = 0;
    EBonusRewardType rewardType{};
    int rewardNum = 0;
    bool isWatchAd = false; // it takes a video
    int coolDown = 0;       // seconds until the next one
    FIELDS(id, rewardType, rewardNum, isWatchAd, coolDown)
};

// One of the seven gifts for coming each day.
struct SevenRewardData {
    int id = 0;
    EItemType rewardType{};
    int numOrId = 0;
    FIELDS(id, rewardType, numOrId)
};

// A sector of a lucky wheel.
struct WheelData {
    int id = 0;
    EItemType rewardType{};
    int numOrId = 0;
    int weight = 0;        // how often it is drawn, beside the others
    int wheelType = 0;     // an EWheelType
    int PiecesQuality = 0; // which shards: for Fragment a FragmentData id, for FragmentCard a class
    FIELDS(id, rewardType, numOrId, weight, wheelType, PiecesQuality)
};

// A level of the season pass, with a reward for everybody and one for buyers.
struct PlacardData {
    int id = 0;            // the level, from 1
    int pointPerLevel = 0; // points that it takes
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
    int type = 0;    // what is counted, such as strikes: see server/rules/Deeds.h
    int goalNum = 0; // how many of them
    EItemType rewardType{};
    int rewardNum = 0;
    FIELDS(id, name, icon, description, type, goalNum, rewardType, rewardNum)
};

// What a fun mode brings players of one league.
struct ActivityConfigData {
    int id = 0;
    FunPlayType type{};
    int eloId = 0; // the league
    // One entry for each grade, from C to S: the score that it begins at, and its reward
    std::vector<int> scoreGrade;
    std::vector<EItemType> rewardType;
    std::vector<int> rewardNum;
    int round = 0; // how many rounds are played
    FIELDS(id, type, eloId, scoreGrade, rewardType, rewardNum, round)
};

struct AvatarIconData {
    int id = 0;
    std::string icon;
    FIELDS(id, icon)
};

// A country.
struct NationConfigData {
    int id = 0;
    std::string name, icon, code; // code: such as "FI"
    FIELDS(id, name, icon, code)
};

struct EmojiData {
    int id = 0;
    EEmojiType type{};
    std::string resource; // a picture, or the key of a text
    FIELDS(id, type, resource)
};

// A language in which the game can be played.
struct LocalizationData {
    int id = 0;
    std::string code; // such as "en"
    std::string name; // its column in the text table
    std::string nameKey;
    FIELDS(id, code, name, nameKey)
};

// A rank of clubs. The best one comes first, and the last one is for all clubs that have no other.
struct ClubBuffData {
    int id = 0;
    int buffLevel = 0;         // the rank as members read it: 5 is the best
    int attributeAdd = 0;      // points for each attribute of members' balls
    int clubRank = 0;          // 1 is the best
    int place = 0, points = 0; // the worst place in the season, and the least points, that bring it
    int piecesRewardId = 0, piecesNum = 0; // shards for each member after the season
    FIELDS(id, buffLevel, attributeAdd, clubRank, place, points, piecesRewardId, piecesNum)
};

// The rules of clubs. There is one row.
struct ClubConfigData {
    int id = 0;
    int createClub = 0, changeNameCost = 0; // cash
    // The most characters of a text
    int clubNameLength = 0, clubIntroduceLength = 0, clubAnnouncementLength = 0;
    int clubMember = 0, administratorNumber = 0; // the most members and managers
    int exitClubCD = 0;                       // seconds until somebody who has left a club can join another
    int verifyCD = 0;                         // seconds until somebody can ask the same club again
    int clubChest = 0, clubChestPurchase = 0; // the free chest and the gold one: BoxData ids
    // Points for a victory on the ladder, and for one against a member of another club: least and most
    std::vector<int> winNormal, winClub;
    int clubChestPurchasePoint = 0; // the gold chest's product: an IdentifierData id
    std::vector<int> ladderRequire; // ratings that a club can ask new members for
    FIELDS(id, createClub, changeNameCost, clubNameLength, clubIntroduceLength, clubAnnouncementLength,
           clubMember, administratorNumber, exitClubCD, verifyCD, clubChest, clubChestPurchase, winNormal,
           winClub, clubChestPurchasePoint, ladderRequire)
};

}
