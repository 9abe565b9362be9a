// Plays an effect once more, if it plays whenever its object appears.
#pragma once
#include "engine/scene/Object.h"

namespace game {

inline void Restart(engine::Object& effect) {
    effect.SetActive(false);
    effect.SetActive(true);
}

}
