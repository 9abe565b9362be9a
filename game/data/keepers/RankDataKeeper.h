// Rankings and the ladder season. It keeps nothing yet.
#pragma once
#include "engine/base/Entity.h"

namespace game {

class RankDataKeeper : public engine::Entity {};

}
