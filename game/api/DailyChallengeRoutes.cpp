#include "game/api/DailyChallengeRoutes.h"

#include "common/records/DailyChallengeRecords.h"
#include "game/api/SendRequest.h"

namespace game::NetworkManager {

IRequest* GetDailyChallengeInfo(Callback<std::optional<ChallengeInfo>> callback) {
    return SendRequest<GetInfoResponse>("DailyChallengeInfo", GetRequest{}, {}, callback);
}

IRequest* StartDailyChallenge(bool isFree, Callback<std::optional<StartChallengeRsp>> callback) {
    return SendRequest<StartChallengeRsp>("StartDailyChallenge", StartChallengeRqst{.isFree = isFree}, {},
                                          callback);
}

IRequest* SettleDailyChallenge(bool isFree, int score, int matchId,
                               Callback<std::optional<SettleChallengeRsp>> callback) {
    return SendRequest<SettleChallengeRsp>(
        "SettleDailyChallenge", SettleChallengeRqst{.isFree = isFree, .score = score, .matchId = matchId}, {},
        callback);
}

}
