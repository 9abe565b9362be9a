// How far the player's achievements are.
#pragma once
#include "common/records/AchievementRecords.h"
#include "engine/base/Entity.h"

#include <set>

namespace game {

class AchievementDataKeeper : public engine::Entity {
public:
    std::vector<AchievementItem> achievements;
    // Those with a reward, each only once.
    std::vector<AchievementItem> AccomplishedAchievements() {
        std::vector<AchievementItem> fresh;
        for (const AchievementItem& item : achievements)
            if (item.status == EAchievementStatus::Reward && told.insert(item.id).second)
                fresh.push_back(item);
        return fresh;
    }

private:
    std::set<int> told;
};

}
