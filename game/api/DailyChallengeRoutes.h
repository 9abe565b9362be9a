// Routes about the daily bowling challenge, which BowlingChallengeManager keeps.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>

namespace game {
struct ChallengeInfo;
struct SettleChallengeRsp;
struct StartChallengeRsp;
}

namespace game::NetworkManager {

// If the last try was left before its first throw, the server gives it back.
IRequest* GetDailyChallengeInfo(Callback<std::optional<ChallengeInfo>> callback);
IRequest* StartDailyChallenge(bool isFree, Callback<std::optional<StartChallengeRsp>> callback);
// `matchId` names the try, as the reply to its start did.
IRequest* SettleDailyChallenge(bool isFree, int score, int matchId,
                               Callback<std::optional<SettleChallengeRsp>> callback);

}
