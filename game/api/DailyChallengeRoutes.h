// The daily bowling challenge.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>

namespace game {

struct ChallengeInfo;
struct SettleChallengeRsp;
struct StartChallengeRsp;

namespace NetworkManager {

// A try that was left unthrown comes back.
IRequest* GetDailyChallengeInfo(Callback<std::optional<ChallengeInfo>> callback);
IRequest* StartDailyChallenge(bool isFree, Callback<std::optional<StartChallengeRsp>> callback);
IRequest* SettleDailyChallenge(bool isFree, int score, int matchId,
                               Callback<std::optional<SettleChallengeRsp>> callback);

}

}
