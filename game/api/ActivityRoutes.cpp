/*
 * Sends the requests about timed activities, then brings ActivityManager and the player's cash in
 * line with the replies. Both ways of taking a reward share TakeReward, and whatever costs cash
 * goes through Pay. Costs come from the caller and are taken off here only once the server has
 * agreed, so a failed request leaves the purse alone.
 */
#include "game/api/ActivityRoutes.h"

#include "common/records/ActivityRecords.h"
#include "game/api/SendRequest.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ActivityManager.h"

namespace game::NetworkManager {

namespace {

// These replies tell no amounts. `isAtOnce`: purses on the screen don't count down to the new one.
void Pay(int cash, bool isAtOnce) {
    // The cash changes before the signal, so that listeners read the new amount.
    Player().ConsumeCash(cash);
    SignalMgr::Raise<EGameEvent::CashChanged>(isAtOnce);
}

// Of `rewardId` and `count`, the activity uses one; the other is -1.
IRequest* TakeReward(EActivityType type, int rewardId, int count, int cost,
                     Callback<std::optional<ActivityRewardResponse>> callback) {
    ActivityRewardRequest request;
    // The record holds a list of types; here it has just one.
    request.type = {type};
    request.rewardId = rewardId;
    request.count = count;
    return SendRequest<ActivityRewardResponse>(
        "ActivityRewrad", request,
        [cost](EErrorCode code, const std::optional<ActivityRewardResponse>& reply) {
            if (code != EErrorCode::None) return;
            Pay(cost, true); // also if the reply is missing: the server has taken it
            // Gets the optional itself, so it is also told when there is no reply.
            Treasures().RefreshRewardData(reply);
        },
        callback);
}

}

IRequest* ActivityRefreshRequest(const std::vector<EActivityType>& types, int cost, Callback<> callback) {
    return SendRequest<ActivityResponse>(
        "ActivityRefresh", ActivityRequest{.type = types},
        [cost](const ActivityResponse& reply) {
            Treasures().RefreshData(reply.datas);
            Pay(cost, false);
        },
        callback);
}

IRequest* LuckTreasureRewardRequest(EActivityType type, int rewardId, int cost,
                                    Callback<std::optional<ActivityRewardResponse>> callback) {
    return TakeReward(type, rewardId, -1, cost, callback);
}

IRequest* FindTreasureRewardRequest(EActivityType type, int count, int cost,
                                    Callback<std::optional<ActivityRewardResponse>> callback) {
    return TakeReward(type, -1, count, cost, callback);
}

IRequest* LuckyTreasureChangeRequest(const std::vector<int>& ballIds, Callback<bool> callback) {
    return SendRequest<LuckyTreasureChangeResponse>(
        Casual("LuckyTreasureChange"), game::LuckyTreasureChangeRequest{.ballIds = ballIds},
        [ballIds](const LuckyTreasureChangeResponse& reply) {
            ActivityManager& manager = Treasures();
            // The data may have gone, or the server may have refused, while the request was under
            // way.
            if (!reply.isSuccess || !manager.luckyData) return;
            // A copy, so that the loop goes by the old balls whatever ResetOldBall does to the
            // list.
            const std::vector<int> before = manager.luckyData->balls; // one of each type, like the new ones
            // Pairs old and new by position, as far as both lists reach: {3, 7} and {4, 7} give
            // (3, 4) and (7, 7).
            for (std::size_t i = 0; i < std::min(ballIds.size(), before.size()); i++)
                manager.ResetOldBall(before[i], ballIds[i]);
            SignalMgr::Raise<EGameEvent::ActivityRefresh>();
        },
        callback, &LuckyTreasureChangeResponse::isSuccess);
}

}
