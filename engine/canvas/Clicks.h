// Clicks on any control, for observers such as guides.
#pragma once
#include "engine/canvas/TouchTarget.h"

namespace engine::CanvasInput {

extern Event<const TouchTarget&> clicking; // raised before the target's own handler

}
