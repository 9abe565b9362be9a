// What every player has from the first sign-in on, and how it changes hands.
#pragma once
#include "common/records/CommonRecords.h"
#include "common/records/ErrorCode.h"
#include "server/store/Visit.h"

namespace game {
struct EquipmentData;
}

namespace game::server {

struct Profile {
    static constexpr const char* kTopic = "profile";
    std::string name, country, language, facebookId, facebookName;
    int nationId = 0, avatarId = 1;
    int eloScore = 0;
    std::int64_t lastDay = 0; // of a sign-in, since 1970
    int signInDays = 0;
    std::vector<int> tutorials; // the finished ETutorialType
    std::vector<int> features;  // those that have opened
    int videosWatched = 0;      // on that day, for a reward
    int questStatus = 0;        // a bit for each answered question
    std::int64_t questDay = 0;  // of the last answer
    bool isRated = false;
    int matchCount = 0, drunkPlay = 0, dominoPlay = 0, strikePlay = 0, equipLevelupCnt = 0;
    bool hasChosenNation = false; // the first time is free
    bool isBindingRewarded = false;
    std::string antiUserId;
    int consumeMoney = 0; // hundredths of a dollar
    FIELDS(name, country, language, facebookId, facebookName, nationId, hasChosenNation, avatarId, eloScore,
           lastDay, signInDays, tutorials, features, videosWatched, questStatus, questDay, isRated,
           matchCount, drunkPlay, dominoPlay, strikePlay, equipLevelupCnt, antiUserId, consumeMoney,
           isBindingRewarded)
};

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
    std::int64_t countedAt = 0; // when the time left of the pins was right
    FIELDS(owned, ballsInUse, pinInUse, fragments, materials, countedAt)
};

struct LevelProgress {
    static constexpr const char* kTopic = "levels";
    int highest = -1;          // passed
    std::int64_t videoAt = 0;  // when the player began a video that passes one
    std::int64_t passedAt = 0; // the highest
    FIELDS(highest, videoAt, passedAt)
};

void EquipNewPlayer(Visit& visit);
EquipItem NewItem(const EquipmentData& row, std::int64_t duration = -1);
Equipment& MyEquipment(Visit& visit);             // as it is now: pins whose time is over have gone
PlayerInfo InfoOf(Visit& visit, PlayerId player); // what others see
PlayerId FindPlayer(Visit& visit, const std::string& userId); // 0 when there is none

// None, or the code that says what is missing; then nothing is taken.
EErrorCode Pay(Visit& visit, CurrencyType currency, std::int64_t price);

// Adds it to what the player has. `id` names the row of a thing, or the class of a card that may be any ball
// or shards of that class. Nothing when there is no such thing. What tables promise: Prizes.h.
std::optional<RewardItem> Give(Visit& visit, EItemType type, int id, int count);
std::optional<RewardItem> LendPins(Visit& visit, int id, int hours); // longer, when they are there already

}
