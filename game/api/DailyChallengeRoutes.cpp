/*
 * Fetches, starts and settles the daily challenge, and leaves the results with Challenge(). A
 * start has to come before its settling, because the reply to it brings the `matchId` that
 * settling sends. Both go by UntilAnswered with a pause of three seconds.
 */
#include "game/api/DailyChallengeRoutes.h"

#include "common/records/DailyChallengeRecords.h"
#include "game/api/SendRequest.h"
#include "game/core/settings/Preferences.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/BowlingChallengeManager.h"

namespace game::NetworkManager {

namespace {
constexpr int kSecondsBetweenChallengeTries = 3;
// Takes just the ChallengeInfo in a reply, so that fetching and settling can share it.
void Store(const ChallengeInfo& reply) { Challenge().StoreInfo(reply); }
}

IRequest* GetDailyChallengeInfo(Callback<std::optional<ChallengeInfo>> callback) {
    return SendRequest<GetInfoResponse>(Casual("DailyChallengeInfo"),
                                        GetRequest{.nothingThrown = Preferences::isChallengeUnthrown}, Store,
                                        callback);
}

IRequest* StartDailyChallenge(bool isFree, Callback<std::optional<StartChallengeRsp>> callback) {
    // The handler captures `isFree` because StoreStart needs it beside the reply.
    return SendRequest<StartChallengeRsp>(
        UntilAnswered("StartDailyChallenge", kSecondsBetweenChallengeTries),
        StartChallengeRqst{.isFree = isFree},
        [isFree](const StartChallengeRsp& reply) { Challenge().StoreStart(reply, isFree); }, callback);
}

IRequest* SettleDailyChallenge(bool isFree, int score, int matchId,
                               Callback<std::optional<SettleChallengeRsp>> callback) {
    return SendRequest<SettleChallengeRsp>(
        UntilAnswered("SettleDailyChallenge", kSecondsBetweenChallengeTries),
        SettleChallengeRqst{.isFree = isFree, .score = score, .matchId = matchId},
        [](const SettleChallengeRsp& reply) {
            // Settling brings a new state as well as rewards, and each goes to its own keeper.
            Store(reply);
            Player().GetRewardItem(reply.rewardItems);
        },
        callback);
}

}
