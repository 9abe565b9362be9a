// Timed activities: treasures to draw and to find. `cost` is cash, taken when they succeed.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>
#include <vector>

namespace game {

enum class EActivityType;
struct ActivityRewardResponse;

namespace NetworkManager {

IRequest* ActivityRefreshRequest(const std::vector<EActivityType>& types, int cost, Callback<> callback);
IRequest* LuckTreasureRewardRequest(EActivityType type, int rewardId, int cost,
                                    Callback<std::optional<ActivityRewardResponse>> callback);
IRequest* FindTreasureRewardRequest(EActivityType type, int count, int cost,
                                    Callback<std::optional<ActivityRewardResponse>> callback);
IRequest* LuckyTreasureChangeRequest(const std::vector<int>& ballIds, Callback<bool> callback);

}

}
