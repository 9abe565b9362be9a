// The signed-in player's state, as the server last told it.
#pragma once
#include "engine/base/Entity.h"

#include <vector>

namespace game {

class UserInfoKeeper : public engine::Entity {
public:
    int eloScore = 0;
    std::vector<int> characterIds; // one of them becomes the player's picture
};

}
