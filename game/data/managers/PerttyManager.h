// Subscriptions. There are none yet.
#pragma once
#include "game/core/service/Singleton.h"

namespace game {

class PerttyManager : public Singleton<PerttyManager> {
public:
    void Update() {}
};

}
