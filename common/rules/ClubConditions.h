// What a club asks of those who want to join, and how many points its gold chests bring it.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

constexpr int kLongestGreeting = 20; // characters that somebody who asks to join may write

// Whether the club has to agree to each new member.
inline bool AsksFirst(const ClubInfo& club) { return !club.conditionNone && club.conditionVerify; }
inline int LeastRating(const ClubInfo& club) { return club.conditionNone ? 0 : club.conditionEloScore; }

constexpr int kGoldChestPoints = 200;   // when a member buys one, and shares it
constexpr int kSharedChestPoints = 100; // when another member opens that share

}
