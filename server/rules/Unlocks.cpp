#include "server/rules/Unlocks.h"

#include "common/rules/Unlocks.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"

namespace game::server {

bool HasOpened(Visit& visit, PlayerId player, Features feature) {
    const Profile& profile = visit.Of<Profile>(player);
    if (std::ranges::count(profile.features, int(feature)) > 0) return true; // noted by TakeEvent
    const auto* condition = visit.tables.Find<UnlockConditionData>(int(feature));
    const int rating = std::max(profile.eloScore, visit.Of<Deeds>(player).bestScore);
    return condition && IsMet(*condition, profile.matchCount, profile.signInDays, rating);
}

}
