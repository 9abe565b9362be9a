// How far the player's achievements are.
#pragma once
#include "common/records/AchievementRecords.h"
#include "engine/base/Event.h"

#include <set>

namespace game {

class AchievementDataKeeper : public engine::Entity {
public:
    AchievementDataKeeper();

    std::vector<AchievementItem> achievements;
    bool doubleRewardToggle = false; // a video doubles their rewards
    void CheckSyncAchievement();
    void StoreAchievementData(const AchievementInfoResponse& reply);

    const AchievementItem* GetAchievementItem(int id) const; // null when there is none
    int AchievementRewardNum() const;                        // how many have a reward
    std::vector<AchievementItem> AccomplishedAchievements(); // those, each only once
    void MarkAchievementRewarded(int id);

private:
    std::set<int> told;
    engine::Subscription loginSuccess;
};

}
