// What every player has from the first sign-in on: the records of it, and functions by which all features
// take the player's money and give things.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/records/ErrorCode.h"
#include "server/store/Visit.h"

namespace game {
struct EquipmentData;
enum class ETutorialType;
}

namespace game::server {

struct Profile {
    static constexpr const char* kTopic = "profile";
    std::string name, country, language, facebookId, facebookName;
    int nationId = 0, avatarId = 1;
    int eloScore = 0;
    std::int64_t lastDay = 0; // on which the player was here, counted from 1970
    int signInDays = 0;
    std::vector<int> tutorials; // the finished ETutorialType
    std::vector<int> features;  // unlocked ones
    int videosWatched = 0;      // for rewards, on `lastDay`
    int questStatus = 0;        // mask of the answered survey questions
    std::int64_t questDay = 0;  // of the last answer, in days since 1970
    std::vector<int> answers;   // by question: 1 yes, 2 no; ReportsOf reads these by name
    bool isRated = false;
    int stars = 0; // that the player gave the game
    int matchCount = 0, drunkPlay = 0, dominoPlay = 0, strikePlay = 0, equipLevelupCnt = 0;
    bool hasChosenNation = false;   // by themselves
    bool isBindingRewarded = false; // for linking the account to another service
    std::string antiUserId;         // at the service that checks real names
    int consumeMoney = 0;           // spent, in hundredths of a dollar
    FIELDS(name, country, language, facebookId, facebookName, nationId, hasChosenNation, avatarId, eloScore,
           lastDay, signInDays, tutorials, features, videosWatched, questStatus, questDay, answers, isRated,
           stars, matchCount, drunkPlay, dominoPlay, strikePlay, equipLevelupCnt, antiUserId, consumeMoney,
           isBindingRewarded)
};

// Whether the guide has led the player through this step.
inline bool HasFinished(const Profile& profile, ETutorialType step) {
    return std::ranges::count(profile.tutorials, int(step)) > 0;
}

struct Wallet {
    static constexpr const char* kTopic = "wallet";
    std::int64_t coin = 0, cash = 0;
    FIELDS(coin, cash)
};

struct Equipment {
    static constexpr const char* kTopic = "equipment";
    std::vector<EquipItem> owned; // balls and pins, one of each id
    std::vector<std::string> ballsInUse;
    std::string pinInUse;
    std::vector<FragmentSingleItem> fragments;
    std::vector<MaterialItem> materials;
    std::int64_t countedAt = 0; // when the rented pins' remaining time was last updated
    FIELDS(owned, ballsInUse, pinInUse, fragments, materials, countedAt)
};

struct LevelProgress {
    static constexpr const char* kTopic = "levels";
    int highest = -1;          // the last level that was passed; -1: none
    std::int64_t videoAt = 0;  // when the player started a video that passes a level
    std::int64_t passedAt = 0; // when `highest` was passed
    FIELDS(highest, videoAt, passedAt)
};

// ---- equipment

// The player's balls and pins as they are now: without rented pins whose time is over. Calling it again in
// the same visit changes nothing, so references to items stay valid until something is given.
Equipment& MyEquipment(Visit& visit);
void GiveFirstEquipment(Visit& visit);                                        // for a new player
EquipItem NewItem(const EquipmentData& row, std::int64_t rentedSeconds = -1); // -1: it isn't rented
const EquipmentData* DrawBall(Visit& visit, int quality); // at random; null: the class has none
// How many more of this ball the player can use. Each further one is worth coins instead.
int UsefulCopies(Visit& visit, const EquipmentData& ball);

// ---- players

PlayerInfo InfoOf(Visit& visit, PlayerId player); // the public profile
struct LineUp {
    std::vector<EquipItem> balls;
    std::optional<EquipItem> pins;
};
LineUp LineUpOf(Visit& visit, PlayerId player); // what the player plays with, as it was at their last visit
PlayerId FindPlayer(Visit& visit, const std::string& userId); // 0 when there is none

// ---- paying and giving

inline CurrencyType CurrencyOf(CostType type) { // of what costs no real money
    return type == CostType::Cash ? CurrencyType::Cash : CurrencyType::Coin;
}
// Takes the price. A player who can't pay keeps everything, and the error code says what is missing.
EErrorCode Pay(Visit& visit, CurrencyType currency, std::int64_t price);

// Gives the player an item. `id` is its row or, for a random ball or shards, their class. Nothing when there
// is no such row. Several equal balls need the function below. For the rewards in design tables see Prizes.h.
std::optional<RewardItem> Give(Visit& visit, EItemType type, int id, int count);
// The same, and adds to `rewards` what the player has got. Of several equal balls, those that the player can
// use are one entry, and the coins for the others another.
void Give(Visit& visit, const Item& item, std::vector<RewardItem>& rewards);
std::optional<RewardItem> LendPins(Visit& visit, int id, int hours); // extends a rental that is still running

}
