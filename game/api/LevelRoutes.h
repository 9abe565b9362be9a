// Single levels.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>

namespace game {

struct RewardItem;

namespace NetworkManager {

IRequest* StartLevelRequest(int levelId);
IRequest* PassLevelRequest(int levelId, bool win, int score, Callback<std::optional<RewardItem>> callback);
IRequest* SingleLevelDoubleReward(int levelId, Callback<std::optional<RewardItem>> callback);
IRequest* SingleWatchAd(); // for another try of the last round

}

}
