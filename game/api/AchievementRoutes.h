// Routes about achievements, which AchievementDataKeeper keeps.
#pragma once
#include "game/api/NetworkManager.h"

#include <vector>

namespace game {
struct RewardItem;
}

namespace game::NetworkManager {

IRequest* GetAchievementInfo(Callback<> callback); // how far they are
// Takes an achievement's reward, doubled if the player has watched a video for it.
IRequest* GetAchievementReward(int achievementId, bool watchAdGet,
                               Callback<std::vector<RewardItem>> callback);

}
