/*
 * Fetches the wheels and spins them, and passes each wheel that a reply brings to WheelDataKeeper.
 * A spin also changes the player's cash and items, but only when the server reports no error. Its
 * reply is handled by two functions: one stores it, the other unpacks it for the caller.
 */
#include "game/api/WheelRoutes.h"

#include "common/records/WheelRecords.h"
#include "common/tables/GlobalConfigData.h"
#include "game/api/SendRequest.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/keepers/WheelDataKeeper.h"

namespace game::NetworkManager {

IRequest* GetWheelData(const std::vector<EWheelType>& wheels, Callback<> callback) {
    return SendRequest<WheelDataResponse>(
        Casual("SpinInfo"), WheelDataRequest{.wheelTypes = wheels},
        [](const WheelDataResponse& reply) {
            for (const WheelInfo& wheel : reply.wheelInfos)
                Module<WheelDataKeeper>::Instance()->UpdateWheelData(wheel);
        },
        callback);
}

IRequest* SpinWheel(const std::string& wheelUuid, EWheelSpinType type,
                    Callback<int, std::vector<RewardItem>> callback) {
    return SendRequest<WheelSpinResult>(
        "SpinReceive", WheelSpinRequest{.wheelUuid = wheelUuid, .wheelType = type},
        [type](EErrorCode code, const std::optional<WheelSpinResult>& reply) {
            // Whose subscription has ended hears how the wheel is without it.
            if (!reply || (code != EErrorCode::None && code != EErrorCode::SubscriptionEnd)) return;
            // This comes before the next check so that a SubscriptionEnd reply still updates the
            // wheel, while it takes no cash and gives no rewards.
            if (reply->wheelInfo) Module<WheelDataKeeper>::Instance()->UpdateWheelData(*reply->wheelInfo);
            if (code != EErrorCode::None) return;
            // The price comes from row 0 of the local config table, not from the reply. Other spin
            // types take no cash here.
            if (type == EWheelSpinType::Cash) Player().ConsumeCash(RowOf<GlobalConfigData>(0).superWheelCost);
            Player().GetRewardItem(reply->rewardItems);
        },
        [callback](EErrorCode code, const std::optional<WheelSpinResult>& reply, const std::string& info) {
            // Without a callback nobody is told, but the function above doesn't depend on one.
            if (!callback) return;
            if (reply)
                callback(code, reply->resultIndex, reply->rewardItems, info);
            else
                callback(code, -1, {}, info);
        });
}

}
