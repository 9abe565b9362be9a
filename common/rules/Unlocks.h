// What opens a feature to a player, and which matches count for it.
#pragma once
#include "common/tables/MatchTables.h"

namespace game {

// `rating`: the best that the player ever had.
inline bool IsMet(const UnlockConditionData& condition, int matches, int days, int rating) {
    return matches >= condition.matchCount && days >= condition.retentionDay && rating >= condition.eloScore;
}

// By its result. One that nobody could win or lose is as good as none.
template <class Result> bool CountsAsPlayed(const Result& result) { return result.counts && !result.isShort; }

}
