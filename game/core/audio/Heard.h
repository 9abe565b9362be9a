// What is heard, for those who watch the game.
#pragma once
#include "engine/base/Event.h"
#include "game/core/audio/AudioEnum.h"

namespace game {

inline engine::Event<AudioEnum> heard; // an effect, as it begins

}
