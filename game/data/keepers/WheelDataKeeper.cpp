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
    if (info.wheelType == EWheelType::FreeWheel) {
        freeWheelInfo = info;
        freeWheelTime = Countdown(double(info.adRemainCD));
    } else {
        superWheelInfo = info;
        superWheelTime = Countdown(double(info.adRemainCD));
    }
    SignalMgr::Raise<EGameEvent::UpdateWheelDot>();
}

double WheelDataKeeper::GetWheelAdRemainTime(EWheelType type) const {
    const bool isFreeWheel = type == EWheelType::FreeWheel;
    const std::optional<WheelInfo>& info = isFreeWheel ? freeWheelInfo : superWheelInfo;
    if (!info || info->spinType != EWheelSpinType::Ad) return 0;
    return isFreeWheel ? freeWheelTime.Left() : superWheelTime.Left();
}

int WheelDataKeeper::GetWheelDotCount() const {
    if (!freeWheelInfo) return 0;
    const bool canWatch = freeWheelInfo->adRemainCnt > 0 &&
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
