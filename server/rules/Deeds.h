// Counts what players have done, all their life long. Features report it, such as Did(visit, player,
// Deed::Strike); achievements, the season pass and rankings go by it.
#pragma once
#include "common/records/ProfileRecords.h"
#include "server/store/Visit.h"

namespace game::server {

// Achievements name them by number (AchievementData::type).
enum class Deed {
    Strike = 1,
    Spare,
    MatchScore, // the best one counts
    Match,
    Win,     // on the ladder
    Level,   // passed for the first time
    FunPlay, // of any kind; it is raised as one of the three below
    Ball,    // owned
    Pins,    // owned
    Chest,   // opened
    WheelSpin,
    Cup, // won
    Friend,
    Club, // joined
    CoinSpent,
    CashSpent,
    CoinWon, // in matches
    LevelUp, // of a ball
    DrunkPlay,
    DominoPlay,
    StrikePlay,
};

struct Deeds : CareerData {
    static constexpr const char* kTopic = "career";
    int bestMatch = 0, chests = 0, wheelSpins = 0, clubs = 0;
    std::int64_t coinsWon = 0;
    int mostBalls = 0, mostPins = 0, mostFriends = 0; // owned at one time
    DERIVED_FIELDS(CareerData, bestMatch, chests, wheelSpins, clubs, coinsWon, mostBalls, mostPins,
                   mostFriends)
};

// For MatchScore, `count` is the score. Call it for a ball, pins, a friend or a level once the player has
// them.
void Did(Visit& visit, PlayerId player, Deed deed, std::int64_t count = 1);
std::int64_t CountOf(Visit& visit, PlayerId player, Deed deed); // so far; never decreases

}
