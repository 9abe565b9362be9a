// Routes about single levels, which the player plays alone.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>

namespace game {
struct RewardItem;
}

namespace game::NetworkManager {

IRequest* StartLevelRequest(int levelId);
// Tells how a level has ended, also if it is lost.
IRequest* PassLevelRequest(int levelId, bool win, int score, Callback<std::optional<RewardItem>> callback);
IRequest* SingleLevelDoubleReward(int levelId, Callback<std::optional<RewardItem>> callback); // for a video
IRequest* SingleWatchAd(); // the player has watched a video for another try of the last round

}
