// As many strikes as time allows. It can't be played yet.
#pragma once
#include "engine/base/Entity.h"

namespace game {

class StrikeMasterPlay : public engine::Entity {
public:
    void Update() {}
};

}
