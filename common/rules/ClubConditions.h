// What a club asks of those who want to join, and the points that its gold chests bring.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

constexpr int kLongestGreeting = 20; // characters

inline bool AsksFirst(const ClubInfo& club) { return !club.conditionNone && club.conditionVerify; }
inline int LeastRating(const ClubInfo& club) { return club.conditionNone ? 0 : club.conditionEloScore; }

constexpr int kGoldChestPoints = 200, kSharedChestPoints = 100; // to who buys one, and to who opens a share

}
