// Routes about the lucky wheels, which WheelDataKeeper keeps.
#pragma once
#include "game/api/NetworkManager.h"

#include <vector>

namespace game {
enum class EWheelSpinType;
enum class EWheelType;
struct RewardItem;
}

namespace game::NetworkManager {

IRequest* GetWheelData(const std::vector<EWheelType>& wheels, Callback<> callback);
// Calls back with the place on the wheel that has won, or -1 if no reply came, and with the rewards. After a
// refusal, they mean nothing.
IRequest* SpinWheel(const std::string& wheelUuid, EWheelSpinType type,
                    Callback<int, std::vector<RewardItem>> callback);

}
