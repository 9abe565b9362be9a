// Routes about timed activities: treasures to draw and to find, which ActivityManager keeps. `cost` is the
// cash that a success costs the player.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>
#include <vector>

namespace game {
enum class EActivityType;
struct ActivityRewardResponse;
}

namespace game::NetworkManager {

IRequest* ActivityRefreshRequest(const std::vector<EActivityType>& types, int cost, Callback<> callback);
// Draw the reward with this id, and search so many times.
IRequest* LuckTreasureRewardRequest(EActivityType type, int rewardId, int cost,
                                    Callback<std::optional<ActivityRewardResponse>> callback);
IRequest* FindTreasureRewardRequest(EActivityType type, int count, int cost,
                                    Callback<std::optional<ActivityRewardResponse>> callback);
// Lets the player choose which balls can be drawn. Calls back with whether that has worked.
IRequest* LuckyTreasureChangeRequest(const std::vector<int>& ballIds, Callback<bool> callback);

}
