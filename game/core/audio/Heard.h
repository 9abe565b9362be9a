// Tells which sound effects the game plays, for tests and tools that follow a game without hearing it.
#pragma once
#include "engine/base/Event.h"
#include "game/core/audio/AudioEnum.h"

namespace game {

inline engine::Event<AudioEnum> heard; // raised as an effect begins

}
