// Functions that store the result of the match that MatchInfoKeeper names, and give the player its rewards.
// If the match has its result already, they change nothing.
#pragma once

namespace game {
struct MatchResultResponse;
struct MatchResultResponseData;
}

namespace game::BattleRequests {

void StoreMatchResult(const MatchResultResponseData& result); // of an online match
bool StoreMatchResult(const MatchResultResponse& result);     // of any match; false if there was one already

}
