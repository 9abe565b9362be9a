// The lucky wheels. It keeps nothing yet.
#pragma once
#include "engine/base/Entity.h"

namespace game {

class WheelDataKeeper : public engine::Entity {};

}
