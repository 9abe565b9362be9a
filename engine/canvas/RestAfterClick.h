// On what a double click mustn't do twice: for half a second after a click nothing in its place is pressed,
// even if something else lies there by then.
#pragma once
#include "engine/scene/Component.h"

namespace engine {

class RestAfterClick final : public Component {};

}
