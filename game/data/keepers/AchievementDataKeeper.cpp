#include "game/data/keepers/AchievementDataKeeper.h"

#include "game/api/AchievementRoutes.h"
#include "game/core/util/Find.h"

namespace game {

AchievementDataKeeper::AchievementDataKeeper() {
    const auto sync = &AchievementDataKeeper::CheckSyncAchievement;
    subscriptions.Add<EGameEvent::LoginSuccess>(this, sync);
    subscriptions.Add<EGameEvent::OnCloseOpenBox>(this, sync);
    subscriptions.Add<EGameEvent::FriendListRefresh>(this, sync);
    subscriptions.Add<EGameEvent::ClubDataRefresh>(this, sync);
    subscriptions.Add<EGameEvent::CoinChanged>(this, &AchievementDataKeeper::OnCoinChanged);
}

void AchievementDataKeeper::CheckSyncAchievement() {
    asksAgain = isAsking;
    if (isAsking) return;
    isAsking = NetworkManager::GetAchievementInfo(Guarded(this, &AchievementDataKeeper::OnSynced)) != nullptr;
}

void AchievementDataKeeper::OnSynced(EErrorCode, const std::string&) {
    isAsking = false;
    if (std::exchange(asksAgain, false)) CheckSyncAchievement();
}

void AchievementDataKeeper::StoreAchievementData(const AchievementInfoResponse& reply) {
    achievements = reply.achievementList;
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
    std::vector<AchievementItem> fresh;
    for (const AchievementItem& item : achievements)
        if (item.status == EAchievementStatus::Reward && told.insert(item.id).second) fresh.push_back(item);
    return fresh;
}

void AchievementDataKeeper::MarkAchievementRewarded(int id) {
    AchievementItem* item = FindBy(achievements, id, &AchievementItem::id);
    if (item && item->status == EAchievementStatus::Reward) item->status = EAchievementStatus::Finish;
}

}
