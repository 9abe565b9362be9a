// What opens as the player gets on; everything is open yet.
#pragma once
#include "common/tables/MatchTables.h"
#include "game/core/service/Singleton.h"

namespace game {

class UserFeatureManager : public Singleton<UserFeatureManager> {
public:
    bool TryToUnlock(Features) { return true; }
    bool IsUnlocked(Features) const { return true; }
};

}
