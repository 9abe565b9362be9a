// For tests of windows that only makers, the developers, see: the game shows them as long as the test runs.
#pragma once
#include "game/core/settings/Makers.h"
#include "tests/game/core/ChangedValue.h"
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

struct MakersSwitch {
    ChangedValue<bool> areShown{Makers::areShown, true};
};

class MakersTest : MakersSwitch, public GameWindowTest {};

}
