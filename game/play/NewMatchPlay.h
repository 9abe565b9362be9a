// An online match. It can't be played yet.
#pragma once
#include "engine/base/Entity.h"

namespace game {

class NewMatchPlay : public engine::Entity {
public:
    void Update() {}
};

}
