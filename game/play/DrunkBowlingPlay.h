// Pins that sway. It can't be played yet.
#pragma once
#include "engine/base/Entity.h"

namespace game {

class DrunkBowlingPlay : public engine::Entity {
public:
    void Update() {}
};

}
