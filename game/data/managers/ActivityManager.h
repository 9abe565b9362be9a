// Timed activities. There are none yet.
#pragma once
#include "game/core/service/Singleton.h"

namespace game {

class ActivityManager : public Singleton<ActivityManager> {
public:
    void Update() {}
};

}
