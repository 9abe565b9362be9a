// The connection to the match server. There is none yet.
#pragma once
#include "engine/base/Entity.h"

namespace game {

class GameRequestManager : public engine::Entity {
public:
    void Update() {}
};

}
