// How far the player's achievements are, as the server last told it. While windows show their number, it
// asks again after whatever may have counted for one.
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
    void Update();                   // each frame while their number is shown
    void StoreAchievementData(const AchievementInfoResponse& reply);

    const AchievementItem* GetAchievementItem(int id) const; // null when there is none
    int AchievementRewardNum() const;                        // how many have a reward that can be taken
    // Those with such a reward that no earlier call has given: the player is told of each only once.
    std::vector<AchievementItem> AccomplishedAchievements();
    void MarkAchievementRewarded(int id); // the reward was taken

private:
    void OnDeed(); // the player has done something that may count
    void OnCoinChanged(bool) { OnDeed(); }

    std::set<int> toldIds;        // the player has been told of these
    std::optional<double> asksAt; // on the real-time clock
    Subscriptions subscriptions;
};

inline AchievementDataKeeper& Achievements() { return *Module<AchievementDataKeeper>::Instance(); }

}
