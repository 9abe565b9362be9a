#include "game/data/keepers/WheelDataKeeper.h"

#include "game/api/WheelRoutes.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/data/managers/PerttyManager.h"

namespace game {

void WheelDataKeeper::OnLoginSuccess() {
    NetworkManager::GetWheelData({EWheelType::FreeWheel, EWheelType::SuperWheel}, {});
}

// Subscribers have free spins on the super wheel. So if it still costs cash, what is known of it is out of
// date.
void WheelDataKeeper::OnSubscribed() {
    const bool costsCash = superWheelInfo && superWheelInfo->spinType == EWheelSpinType::Cash;
    if (costsCash && Perks().IsSubscription()) NetworkManager::GetWheelData({EWheelType::SuperWheel}, {});
}

void WheelDataKeeper::UpdateWheelData(const WheelInfo& info) {
    const bool isKnown = info.wheelType >= EWheelType::FreeWheel &&
                         info.wheelType <= EWheelType::SuperWheel && info.spinType >= EWheelSpinType::Free &&
                         info.spinType <= EWheelSpinType::Cash;
    if (!isKnown) return GameLog::LogError("Unknown wheel: ", int(info.wheelType), int(info.spinType));
    std::optional<Wheel>& wheel = info.wheelType == EWheelType::FreeWheel ? freeWheelInfo : superWheelInfo;
    wheel = Wheel{info, Countdown(double(info.adRemainCD))};
    SignalMgr::Raise<EGameEvent::UpdateWheelDot>();
}

double WheelDataKeeper::GetWheelAdRemainTime(EWheelType type) const {
    const std::optional<Wheel>& wheel = type == EWheelType::FreeWheel ? freeWheelInfo : superWheelInfo;
    return wheel && wheel->spinType == EWheelSpinType::Ad ? wheel->untilVideo.Left() : 0;
}

int WheelDataKeeper::GetWheelDotCount() const {
    if (!freeWheelInfo) return 0;                           // both wheels are asked for together
    const bool canWatch = freeWheelInfo->adRemainCnt > 0 && // also while there is a free spin besides
                          GetWheelAdRemainTime(EWheelType::FreeWheel) <= 0 &&
                          MoPubAdManager::IsVideoAvailable();
    int count = 0;
    if (freeWheelInfo->spinType == EWheelSpinType::Free) count++;
    if (canWatch) count++;
    if (IsSubscriptionJump()) count++;
    return count;
}

bool WheelDataKeeper::IsSubscriptionJump() const {
    return superWheelInfo && superWheelInfo->spinType == EWheelSpinType::Free && Perks().IsSubscription();
}

}
