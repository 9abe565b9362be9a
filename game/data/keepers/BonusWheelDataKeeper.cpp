#include "game/data/keepers/BonusWheelDataKeeper.h"

#include "common/records/WheelRecords.h"
#include "common/tables/GlobalConfigData.h"
#include "common/tables/RewardTables.h"
#include "game/api/BonusRoutes.h"
#include "game/api/PurchaseRoutes.h"
#include "game/api/WheelRoutes.h"
#include "game/core/providers/VideoProvider.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/util/Find.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game {

namespace {
constexpr double kAgain = 60; // seconds
int VideosForTask() {
    const auto* global = FindRow<GlobalConfigData>(0);
    return global ? global->videoTaskTimes : std::numeric_limits<int>::max();
}
}

BonusWheelDataKeeper::BonusWheelDataKeeper()
    : loginSuccess(
          SignalMgr::Subscribe<EGameEvent::LoginSuccess>(this, &BonusWheelDataKeeper::OnLoginSuccess)),
      watchAdSuccess(
          SignalMgr::Subscribe<EGameEvent::WatchAdSuccess>(this, &BonusWheelDataKeeper::OnWatchAdSuccess)) {}

void BonusWheelDataKeeper::OnLoginSuccess() {
    NetworkManager::GetBonusInfoRequest({});
    asking.Stop();
    asking = StartTask(*this, AskTomorrow(kAgain)); // if that gets lost
}

void BonusWheelDataKeeper::OnWatchAdSuccess() {
    if (!bonusInfo || bonusInfo->videoRewarded) return; // they count again tomorrow
    bonusInfo->watchedVideoNum = std::min(bonusInfo->watchedVideoNum + 1, VideosForTask());
    SignalMgr::Raise<EGameEvent::UpdateBonusDot>();
}

void BonusWheelDataKeeper::StoreBonusInfo(const BonusInfo& info) {
    bonusInfo = info;
    freeRewardTimes.clear();
    for (const FreeRewardInfo& reward : info.freeRewardList)
        freeRewardTimes[reward.id] = Countdown(reward.rewardCD);
    videoResetTime = Countdown(double(info.resetTime));
    SignalMgr::Raise<EGameEvent::UpdateBonusDot>();
    asking.Stop();
    if (info.resetTime > 0) asking = StartTask(*this, AskTomorrow(double(info.resetTime)));
}

// A new day brings new gifts, packs and spins. The reply to the first request ends this.
engine::Task BonusWheelDataKeeper::AskTomorrow(double seconds) {
    for (;; seconds = kAgain) {
        co_await engine::RealSeconds(seconds);
        NetworkManager::GetWheelData({EWheelType::FreeWheel, EWheelType::SuperWheel}, {});
        NetworkManager::PrettyRefreshRequest(
            [](auto...) { SignalMgr::Raise<EGameEvent::RefreshLimitDot>(); });
        NetworkManager::GetBonusInfoRequest({});
    }
}

const FreeRewardInfo* BonusWheelDataKeeper::GetFreeRewardInfo(int id) const {
    return bonusInfo ? FindBy(bonusInfo->freeRewardList, id, &FreeRewardInfo::id) : nullptr;
}

double BonusWheelDataKeeper::GetFreeRewardCD(int id) const {
    const Countdown* time = FindIn(freeRewardTimes, id);
    return time ? time->Left() : 0;
}

void BonusWheelDataKeeper::UpdateFreeRewardInfo(const FreeRewardInfo& info) {
    if (!bonusInfo) return;
    FreeRewardInfo* found = FindBy(bonusInfo->freeRewardList, info.id, &FreeRewardInfo::id);
    if (!found) return;
    *found = info;
    freeRewardTimes[info.id] = Countdown(info.rewardCD);
}

int BonusWheelDataKeeper::GetFreeRewardDotCount() const {
    if (!bonusInfo) return 0;
    const bool areThereVideos = VideoProvider::Instance().IsInitialized(); // else their gifts are free
    const auto ready = std::ranges::count_if(bonusInfo->freeRewardList, [&](const FreeRewardInfo& reward) {
        const auto* row = FindRow<FreeRewardData>(reward.id);
        return row && !(row->isWatchAd && areThereVideos) && GetFreeRewardCD(reward.id) <= 0;
    });
    return int(ready) + CanRewardVideoTask() + CanRewardBindFacebook();
}

bool BonusWheelDataKeeper::CanRewardVideoTask() const {
    return bonusInfo && !bonusInfo->videoRewarded && bonusInfo->watchedVideoNum >= VideosForTask();
}

bool BonusWheelDataKeeper::CanRewardBindFacebook() const {
    return bonusInfo && !bonusInfo->bindFacebookRewarded &&
           !Module<UserInfoKeeper>::Instance()->facebookId.empty();
}

void BonusWheelDataKeeper::UpdateSevenDayInfo(const SevenDayInfo& info) {
    if (bonusInfo) bonusInfo->sevenDayInfo = info;
}

void BonusWheelDataKeeper::StoreSkyFallPackageInfo(const std::string& uuid, int id) {
    skyFallPackageUuid = uuid;
    skyFallPackageId = id;
}

}
