// The timed fun modes. It keeps nothing yet.
#pragma once
#include "engine/base/Entity.h"

namespace game {

class FunPlayDataKeeper : public engine::Entity {};

}
