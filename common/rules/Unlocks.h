// Features such as clubs open to a player after some matches and days, and with some rating. This tells
// whether the condition in the table is met, and which matches count.
#pragma once
#include "common/tables/MatchTables.h"

namespace game {

// `days`: on which the player has been here. `rating`: the highest that the player ever had.
inline bool IsMet(const UnlockConditionData& condition, int matches, int days, int rating) {
    return matches >= condition.matchCount && days >= condition.retentionDay && rating >= condition.eloScore;
}

// `result`: the result of a match, as a game gets it on either connection. Those that nobody could win or
// lose don't count.
template <class Result> bool CountsAsPlayed(const Result& result) { return result.counts && !result.isShort; }

}
