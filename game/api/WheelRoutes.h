// The lucky wheels.
#pragma once
#include "game/api/NetworkManager.h"

#include <vector>

namespace game {

enum class EWheelSpinType;
enum class EWheelType;
struct RewardItem;

namespace NetworkManager {

IRequest* GetWheelData(const std::vector<EWheelType>& wheels, Callback<> callback);
// The place that has won, -1 without one, and the rewards.
IRequest* SpinWheel(const std::string& wheelUuid, EWheelSpinType type,
                    Callback<int, std::vector<RewardItem>> callback);

}

}
