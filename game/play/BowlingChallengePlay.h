// The daily challenge. It can't be played yet.
#pragma once
#include "engine/base/Entity.h"

namespace game {

class BowlingChallengePlay : public engine::Entity {
public:
    void Update() {}
};

}
