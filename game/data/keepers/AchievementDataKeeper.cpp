#include "game/data/keepers/AchievementDataKeeper.h"

#include "common/Find.h"
#include "engine/base/Clock.h"
#include "game/api/AchievementRoutes.h"

namespace game {

AchievementDataKeeper::AchievementDataKeeper() {
    using Self = AchievementDataKeeper;
    subscriptions.Add<EGameEvent::LoginSuccess>(this, &Self::CheckSyncAchievement);
    subscriptions.Add<EGameEvent::CoinChanged>(this, &Self::OnCoinChanged);
    subscriptions.Add<EGameEvent::OnCloseOpenBox>(this, &Self::OnDeed);
    subscriptions.Add<EGameEvent::WheelSpinFinish>(this, &Self::OnDeed);
    subscriptions.Add<EGameEvent::OnGetNewEquipment>(this, &Self::OnDeed);
    subscriptions.Add<EGameEvent::FriendListRefresh>(this, &Self::OnDeed);
    subscriptions.Add<EGameEvent::ClubDataRefresh>(this, &Self::OnDeed);
}

void AchievementDataKeeper::OnDeed() {
    constexpr double kSecondsToWait = 1; // as several deeds may come together
    asksAt = engine::Clock::RealTime() + kSecondsToWait;
}

void AchievementDataKeeper::Update() {
    if (asksAt && engine::Clock::RealTime() >= *asksAt) CheckSyncAchievement();
}

void AchievementDataKeeper::CheckSyncAchievement() {
    asksAt.reset();
    NetworkManager::GetAchievementInfo({});
}

void AchievementDataKeeper::StoreAchievementData(const AchievementInfoResponse& reply) {
    achievements = reply.achievementList;
    std::erase_if(achievements, [](const AchievementItem& item) {
        return item.status < EAchievementStatus::Doing || item.status > EAchievementStatus::Finish;
    });
    doubleRewardToggle = reply.doubleRewardToggle;
    SignalMgr::Raise<EGameEvent::UpdateAchievement>();
}

const AchievementItem* AchievementDataKeeper::GetAchievementItem(int id) const {
    return FindBy(achievements, id, &AchievementItem::id);
}

int AchievementDataKeeper::AchievementRewardNum() const {
    return int(std::ranges::count(achievements, EAchievementStatus::Reward, &AchievementItem::status));
}

std::vector<AchievementItem> AchievementDataKeeper::AccomplishedAchievements() {
    std::vector<AchievementItem> untold;
    for (const AchievementItem& item : achievements)
        if (item.status == EAchievementStatus::Reward && !toldIds.contains(item.id)) {
            toldIds.insert(item.id);
            untold.push_back(item);
        }
    return untold;
}

void AchievementDataKeeper::MarkAchievementRewarded(int id) {
    AchievementItem* item = FindBy(achievements, id, &AchievementItem::id);
    if (item && item->status == EAchievementStatus::Reward) item->status = EAchievementStatus::Finish;
}

}
