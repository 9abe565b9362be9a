// The first play of a new player. It can't be played yet.
#pragma once
#include "engine/base/Entity.h"

namespace game {

class ToturialPlay : public engine::Entity {
public:
    void Update() {}
};

}
