// For those who follow what is clicked without being it.
#pragma once
#include "engine/canvas/TouchTarget.h"

namespace engine::CanvasInput {

extern Event<const TouchTarget&> clicking; // before the target hears of it

}
