// Tells of clicks on any part of the interface, for observers such as guides.
#pragma once
#include "engine/canvas/TouchTarget.h"

namespace engine::CanvasInput {

extern Event<const TouchTarget&> clicking; // raised before the clicked part does anything

}
