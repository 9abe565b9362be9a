// What a club asks of those who want to join.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

inline bool AsksFirst(const ClubInfo& club) { return !club.conditionNone && club.conditionVerify; }
inline int LeastRating(const ClubInfo& club) { return club.conditionNone ? 0 : club.conditionEloScore; }

}
