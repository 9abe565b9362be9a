// An online match of the older kind. It can't be played yet.
#pragma once
#include "engine/base/Entity.h"

namespace game {

class RTMatchPlay : public engine::Entity {
public:
    void Update() {}
};

}
