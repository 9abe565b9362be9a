// The daily bowling challenge.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>

namespace game {

struct ChallengeInfo;
struct SettleChallengeRsp;
struct StartChallengeRsp;

namespace NetworkManager {

IRequest* GetDailyChallengeInfo(Callback<std::optional<ChallengeInfo>> callback);
IRequest* LeaveDailyChallengeUnthrown(Callback<> callback); // its try comes back
IRequest* StartDailyChallenge(bool isFree, Callback<std::optional<StartChallengeRsp>> callback);
IRequest* SettleDailyChallenge(bool isFree, int score, int matchId,
                               Callback<std::optional<SettleChallengeRsp>> callback);

}

}
