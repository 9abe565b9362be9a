// The player's friends. It keeps nothing yet.
#pragma once
#include "engine/base/Entity.h"

namespace game {

class FriendDataKeeper : public engine::Entity {};

}
