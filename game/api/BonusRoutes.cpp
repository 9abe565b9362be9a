/*
 * Sends the requests about gifts and spreads the answers over two keepers: what is on offer goes
 * to Bonus(), what the player receives goes to Player(). A function here gives SendRequest the
 * route, the request record, a handler that stores the reply, and the caller's callback. Where the
 * callback wants only a part of the reply, a pointer to that field goes along, or AsReward turns
 * an amount of cash into a reward. Two handlers also take the error code, and must check it
 * themselves before they grant anything.
 */
#include "game/api/BonusRoutes.h"

#include "common/records/RewardRecords.h"
#include "common/records/ShopRecords.h"
#include "common/tables/GlobalConfigData.h"
#include "game/api/SendRequest.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game::NetworkManager {

namespace {

// Some replies only tell an amount of cash, which windows want to show as a reward.
std::optional<RewardItem> Cash(int amount) {
    // Zero or less gives no reward instead of an empty one: Cash(0) is nullopt, Cash(50) a Cash
    // item with num 50. The handlers below pass the result on unchecked, so GetRewardItem may get
    // nullopt.
    if (amount <= 0) return {};
    return RewardItem{.type = ERewardItemType::Cash, .num = amount};
}

// Lets a callback that wants a reward hear of such a reply. `cash` is the field with the amount.
template <class Reply>
Callback<std::optional<Reply>> AsReward(Callback<std::optional<RewardItem>> callback, int Reply::* cash) {
    // The lambda outlives this call, so it holds its own copy of the callback. The pointer to
    // member lets one template read fields with different names, such as `cashReward` and `cash`.
    return [callback, cash](EErrorCode code, const std::optional<Reply>& reply, const std::string& info) {
        // This wrapper is never empty itself, so nobody further down can tell that the caller
        // passed no callback; calling an empty std::function would throw.
        if (!callback) return;
        const std::optional<RewardItem> reward = reply ? Cash((*reply).*cash) : std::nullopt;
        callback(code, reward, info);
    };
}

}

IRequest* GetBonusInfoRequest(Callback<> callback) {
    return SendRequest<BonusInfo>(
        Casual("RewardFreeCoinInfo"), RequestPlayer{},
        [](const BonusInfo& reply) { Bonus().StoreBonusInfo(reply); }, callback);
}

IRequest* GetFreeReward(int id, Callback<std::optional<RewardItem>> callback) {
    return SendRequest<GetFreeRewardResponse>(
        "RewardReceiveFreeCoin", GetFreeRewardRequest{.id = id},
        [](const GetFreeRewardResponse& reply) {
            // A reply without this part leaves the kept state as it is; the reward is granted
            // either way.
            if (reply.freeRewardInfo) Bonus().UpdateFreeRewardInfo(*reply.freeRewardInfo);
            Player().GetRewardItem(reply.reward);
        },
        callback, &GetFreeRewardResponse::reward);
}

IRequest* GetSevenDayReward(bool isAdGet, Callback<std::vector<RewardItem>> callback) {
    return SendRequest<GetSevenDayRewardResponse>(
        "RewardReceiveDailyReward", GetSevenDayRewawrdRequest{.isAdGet = isAdGet},
        [](const GetSevenDayRewardResponse& reply) {
            if (reply.sevenDayInfo) Bonus().UpdateSevenDayInfo(*reply.sevenDayInfo);
            Player().GetRewardItem(reply.rewardList);
        },
        callback, &GetSevenDayRewardResponse::rewardList);
}

IRequest* GetTaskReward(ETaskRewardType type, Callback<std::optional<GetTaskRewardResponse>> callback) {
    return SendRequest<GetTaskRewardResponse>(
        "RewardReceiveTaskReward", GetTaskRewardRequest{.type = type},
        [](EErrorCode code, const std::optional<GetTaskRewardResponse>& reply) {
            // The order of these checks matters: any reply may bring a new state, but only a
            // success brings rewards.
            if (!reply) return;
            if (reply->bonusInfo) Bonus().StoreBonusInfo(*reply->bonusInfo); // a refusal may correct it
            if (code != EErrorCode::None) return;
            // Granting both lists would count the first chest twice. With chests A and B,
            // `rewardItems` is skipped and the loop grants A and B once each.
            if (reply->boxItems.empty()) Player().GetRewardItem(reply->rewardItems);
            for (const SubsBoxReward& chest : reply->boxItems) Player().GetRewardItem(chest.rewardItems);
        },
        callback);
}

IRequest* GetBonusDoubleReward(int cash, Callback<std::optional<RewardItem>> callback) {
    // What is granted is the amount in the reply, not the `cash` that was sent.
    return SendRequest<GetBonusDoubleRewardResponse>(
        "RewardReceiveBonusDouble", GetBonusDoubleRewardRequest{.cash = cash},
        [](const GetBonusDoubleRewardResponse& reply) { Player().GetRewardItem(Cash(reply.cashReward)); },
        AsReward(callback, &GetBonusDoubleRewardResponse::cashReward));
}

IRequest* RequestLuckyRewardInfo(Callback<int> callback) {
    // Nothing is stored or granted here: the handler is empty, and the amount goes only to the
    // callback.
    return SendRequest<TriggerLuckyRewardResponse>("UserTriggerLuckyReward", PlayerRequest{}, {}, callback,
                                                   &TriggerLuckyRewardResponse::cash);
}

IRequest* GetLuckyReward(Callback<std::optional<RewardItem>> callback) {
    return SendRequest<GetLuckyRewardResponse>(
        "UserGetLuckyReward", GetLuckyRewardRequest{},
        [](const GetLuckyRewardResponse& reply) { Player().GetRewardItem(Cash(reply.cash)); },
        AsReward(callback, &GetLuckyRewardResponse::cash));
}

IRequest* RequestSkyFallPackageInfo(Callback<> callback) {
    return SendRequest<SkyFallPackageResponse>(
        "SkyFallPackage", PlayerRequest{},
        [](const SkyFallPackageResponse& reply) {
            // Without a uuid nothing is stored, and a package that is already kept stays.
            if (!reply.uuid.empty()) Bonus().StoreSkyFallPackageInfo(reply.uuid, reply.id);
        },
        callback);
}

IRequest* GetSkyFallPackage(const std::string& uuid, GetMethod method,
                            Callback<std::vector<RewardItem>> callback) {
    return SendRequest<GetSkyFallPackageResponse>(
        "GetSkyFallPackage", GetSkyFallPackageRequest{.packageUuid = uuid, .method = method},
        [method](EErrorCode code, const std::optional<GetSkyFallPackageResponse>& reply) {
            if (code != EErrorCode::None) return;
            // The game reckons this cost itself, from its own table, which is why the handler
            // captures `method`.
            if (method == GetMethod::cash) Player().ConsumeCash(RowOf<GlobalConfigData>(0).skyfallCashCost);
            if (reply) Player().GetRewardItem(reply->rewardItems);
            Bonus().RemoveSkyFallPackage();
        },
        callback, &GetSkyFallPackageResponse::rewardItems);
}

}
