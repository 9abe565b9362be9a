#include "game/data/keepers/BonusWheelDataKeeper.h"

#include "common/Find.h"
#include "common/records/WheelRecords.h"
#include "common/tables/GlobalConfigData.h"
#include "common/tables/RewardTables.h"
#include "game/api/BonusRoutes.h"
#include "game/api/PurchaseRoutes.h"
#include "game/api/WheelRoutes.h"
#include "game/core/providers/VideoProvider.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"

namespace game {

namespace {

constexpr double kSecondsBetweenTries = 60;

int VideosForTask() {
    const auto* global = FindRow<GlobalConfigData>(0);
    return global ? global->videoTaskTimes : std::numeric_limits<int>::max();
}

// StoreBonusInfo stops this when the answer has come.
engine::Task AskUntilAnswered(double seconds) {
    for (;; seconds = kSecondsBetweenTries) {
        co_await engine::RealSeconds(seconds);
        NetworkManager::GetWheelData({EWheelType::FreeWheel, EWheelType::SuperWheel}, {});
        NetworkManager::PrettyRefreshRequest(
            [](auto...) { SignalMgr::Raise<EGameEvent::RefreshLimitDot>(); });
        NetworkManager::GetBonusInfoRequest({});
    }
}

}

void BonusWheelDataKeeper::OnLoginSuccess() {
    NetworkManager::GetBonusInfoRequest({});
    AskAfter(kSecondsBetweenTries); // in case that request gets lost
}

void BonusWheelDataKeeper::OnWatchAdSuccess() {
    if (!bonusInfo || bonusInfo->videoRewarded) return; // further videos count again tomorrow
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
    if (info.resetTime > 0) AskAfter(double(info.resetTime)); // a new day brings new gifts, packs and spins
}

void BonusWheelDataKeeper::AskAfter(double seconds) {
    asking.Stop();
    asking = StartTask(*this, AskUntilAnswered(seconds));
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

int BonusWheelDataKeeper::CountFreeRewards(bool withVideos) const {
    if (!bonusInfo) return 0;
    return int(std::ranges::count_if(bonusInfo->freeRewardList, [&](const FreeRewardInfo& reward) {
        const auto* row = FindRow<FreeRewardData>(reward.id);
        return row && (withVideos || !row->isWatchAd) && GetFreeRewardCD(reward.id) <= 0;
    }));
}

int BonusWheelDataKeeper::GetFreeRewardDotCount() const {
    const bool areThereVideos = VideoProvider::Instance().IsInitialized(); // if not, their gifts are free
    int count = CountFreeRewards(!areThereVideos);
    if (CanRewardVideoTask()) count++;
    if (CanRewardBindFacebook()) count++;
    return count;
}

bool BonusWheelDataKeeper::CanRewardVideoTask() const {
    return bonusInfo && !bonusInfo->videoRewarded && bonusInfo->watchedVideoNum >= VideosForTask();
}

bool BonusWheelDataKeeper::CanRewardBindFacebook() const {
    return bonusInfo && !bonusInfo->bindFacebookRewarded && !Player().facebookId.empty();
}

}
