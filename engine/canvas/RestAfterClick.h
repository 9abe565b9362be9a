// For controls that a double click mustn't press twice: for half a second after a click, nothing can be
// pressed in the same place, even if something else is there by then.
#pragma once
#include "engine/scene/Component.h"

namespace engine {

class RestAfterClick final : public Component {};

}
