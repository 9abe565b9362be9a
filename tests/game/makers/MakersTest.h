// Windows that only makers see, in a game that shows them.
#pragma once
#include "game/core/settings/Makers.h"
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

struct MakersSwitch {
    MakersSwitch() { Makers::areShown = true; }
    ~MakersSwitch() { Makers::areShown = false; }
};

class MakersTest : MakersSwitch, public GameWindowTest {};

}
