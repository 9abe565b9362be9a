// How far the player's achievements are.
#pragma once
#include "common/records/AchievementRecords.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"

#include <set>

namespace game {

class AchievementDataKeeper : public engine::Entity {
public:
    AchievementDataKeeper();

    std::vector<AchievementItem> achievements;
    bool doubleRewardToggle = false; // a video doubles their rewards
    void CheckSyncAchievement();     // asks the server
    void Update();                   // while their number is shown: asks after whatever may have counted
    void StoreAchievementData(const AchievementInfoResponse& reply);

    const AchievementItem* GetAchievementItem(int id) const; // null when there is none
    int AchievementRewardNum() const;                        // how many have a reward
    std::vector<AchievementItem> AccomplishedAchievements(); // those, each only once
    void MarkAchievementRewarded(int id);

private:
    void OnDeed();
    void OnCoinChanged(bool) { OnDeed(); }

    std::set<int> told;
    std::optional<double> asksAt; // on the real-time clock
    Subscriptions subscriptions;
};

inline AchievementDataKeeper& Achievements() { return *Module<AchievementDataKeeper>::Instance(); }

}
