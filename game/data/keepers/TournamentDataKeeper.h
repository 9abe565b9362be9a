// Tournaments. It keeps nothing yet.
#pragma once
#include "engine/base/Entity.h"

namespace game {

class TournamentDataKeeper : public engine::Entity {};

}
