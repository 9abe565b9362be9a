#pragma once
#include "engine/scene/Object.h"

namespace game {

// An effect that plays whenever it appears.
inline void Restart(engine::Object& effect) {
    effect.SetActive(false);
    effect.SetActive(true);
}

}
