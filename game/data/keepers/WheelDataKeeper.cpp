#include "game/data/keepers/WheelDataKeeper.h"

#include "game/api/WheelRoutes.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/data/managers/PerttyManager.h"

namespace game {

WheelDataKeeper::WheelDataKeeper()
    : loginSuccess(SignalMgr::Subscribe<EGameEvent::LoginSuccess>(this, &WheelDataKeeper::OnLoginSuccess)),
      subscribed(
          SignalMgr::Subscribe<EGameEvent::SubscriptionSyncData>(this, &WheelDataKeeper::OnSubscribed)) {}

void WheelDataKeeper::OnLoginSuccess() {
    NetworkManager::GetWheelData({EWheelType::FreeWheel, EWheelType::SuperWheel}, {});
}

// A subscriber has free spins.
void WheelDataKeeper::OnSubscribed() {
    if (superWheelInfo && superWheelInfo->spinType == EWheelSpinType::Cash &&
        Module<PerttyManager>::Instance()->IsSubscription())
        NetworkManager::GetWheelData({EWheelType::SuperWheel}, {});
}

void WheelDataKeeper::UpdateWheelData(const WheelInfo& info) {
    const bool isKnown = info.wheelType >= EWheelType::FreeWheel &&
                         info.wheelType <= EWheelType::SuperWheel && info.spinType >= EWheelSpinType::Free &&
                         info.spinType <= EWheelSpinType::Cash;
    if (!isKnown) return GameLog::LogError("Unknown wheel: ", int(info.wheelType), int(info.spinType));
    const bool isFree = info.wheelType == EWheelType::FreeWheel;
    (isFree ? freeWheelInfo : superWheelInfo) = info;
    (isFree ? freeWheelTime : superWheelTime) = Countdown(double(info.adRemainCD));
    SignalMgr::Raise<EGameEvent::UpdateWheelDot>();
}

double WheelDataKeeper::GetWheelAdRemainTime(EWheelType type) const {
    const bool isFree = type == EWheelType::FreeWheel;
    const auto& info = isFree ? freeWheelInfo : superWheelInfo;
    if (!info || info->spinType != EWheelSpinType::Ad) return 0;
    return (isFree ? freeWheelTime : superWheelTime).Left();
}

int WheelDataKeeper::GetWheelDotCount() const {
    if (!freeWheelInfo) return 0;
    const bool canWatch = freeWheelInfo->adRemainCnt > 0 &&
                          GetWheelAdRemainTime(EWheelType::FreeWheel) <= 0 &&
                          MoPubAdManager::IsVideoAvailable();
    return (freeWheelInfo->spinType == EWheelSpinType::Free) + canWatch + IsSubscriptionJump();
}

bool WheelDataKeeper::IsSubscriptionJump() const {
    return superWheelInfo && superWheelInfo->spinType == EWheelSpinType::Free &&
           Module<PerttyManager>::Instance()->IsSubscription();
}

}
