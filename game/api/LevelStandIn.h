// What the server does for single levels, until there is a sign-in.
#pragma once
#include "common/records/CommonRecords.h"
#include "game/api/NetworkManager.h"

namespace game::LevelStandIn {

inline bool isOn = false;

void LoadProgress(); // into the keeper; from then on it answers in place of the server
IRequest* PassLevel(int levelId, bool win,
                    const NetworkManager::Callback<std::optional<RewardItem>>& callback);
IRequest* DoubleReward(int levelId, const NetworkManager::Callback<std::optional<RewardItem>>& callback);

}
