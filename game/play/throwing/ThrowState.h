// The base of all states that a throw goes through: choose a ball, aim, swing, roll. The play owns them.
#pragma once
#include "game/play/RegularPlay.h"

namespace game {

class ThrowState : public StateBase {
protected:
    RegularPlay& Play() const { return dynamic_cast<RegularPlay&>(*owner()); }
    RegularBowlingScene& Lane() const { return Play().Lane(); }
};

}
