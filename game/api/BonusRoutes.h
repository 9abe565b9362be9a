// Routes about gifts, which BonusWheelDataKeeper keeps: free ones, those of each day, those for tasks and
// for luck.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>
#include <vector>

namespace game {
enum class ETaskRewardType;
enum class GetMethod;
struct GetTaskRewardResponse;
struct RewardItem;
}

namespace game::NetworkManager {

IRequest* GetBonusInfoRequest(Callback<> callback);
IRequest* GetFreeReward(int id, Callback<std::optional<RewardItem>> callback);
IRequest* GetSevenDayReward(bool isAdGet, Callback<std::vector<RewardItem>> callback); // the gift of the day
// Subscribers get several chests. Then `boxItems` has what was in each, and `rewardItems` only repeats the
// first one.
IRequest* GetTaskReward(ETaskRewardType type, Callback<std::optional<GetTaskRewardResponse>> callback);
IRequest* GetBonusDoubleReward(int cash, Callback<std::optional<RewardItem>> callback); // as much again

// ---- cash that is offered after a match
IRequest* RequestLuckyRewardInfo(Callback<int> callback); // how much it is
IRequest* GetLuckyReward(Callback<std::optional<RewardItem>> callback);

// ---- a package that falls from the sky
IRequest* RequestSkyFallPackageInfo(Callback<> callback);
IRequest* GetSkyFallPackage(const std::string& uuid, GetMethod method,
                            Callback<std::vector<RewardItem>> callback);

}
