// How far the player's achievements are.
#pragma once
#include "common/records/AchievementRecords.h"
#include "common/records/ErrorCode.h"
#include "game/core/signal/SignalMgr.h"

#include <set>

namespace game {

class AchievementDataKeeper : public engine::Entity {
public:
    AchievementDataKeeper();

    std::vector<AchievementItem> achievements;
    bool doubleRewardToggle = false; // a video doubles their rewards
    void CheckSyncAchievement();     // asks the server, as it does by itself after whatever may count
    void StoreAchievementData(const AchievementInfoResponse& reply);

    const AchievementItem* GetAchievementItem(int id) const; // null when there is none
    int AchievementRewardNum() const;                        // how many have a reward
    std::vector<AchievementItem> AccomplishedAchievements(); // those, each only once
    void MarkAchievementRewarded(int id);

private:
    void OnCoinChanged(bool) { CheckSyncAchievement(); }
    void OnSynced(EErrorCode code, const std::string& info);

    std::set<int> told;
    bool isAsking = false, asksAgain = false;
    Subscriptions subscriptions;
};

}
