// Achievements.
#pragma once
#include "game/api/NetworkManager.h"

#include <vector>

namespace game {

struct RewardItem;

namespace NetworkManager {

IRequest* GetAchievementInfo(Callback<> callback);
IRequest* GetAchievementReward(int achievementId, bool watchAdGet,
                               Callback<std::vector<RewardItem>> callback);

}

}
