// A state of a throw: its owner is the play on whose lane it happens.
#pragma once
#include "game/play/RegularPlay.h"

namespace game {

class ThrowState : public StateBase {
protected:
    RegularPlay& Play() const { return dynamic_cast<RegularPlay&>(*owner()); }
    RegularBowlingScene& Lane() const { return Play().Lane(); }
};

}
