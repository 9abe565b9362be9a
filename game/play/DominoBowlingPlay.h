// A field of a hundred pins. It can't be played yet.
#pragma once
#include "engine/base/Entity.h"

namespace game {

class DominoBowlingPlay : public engine::Entity {
public:
    void Update() {}
};

}
