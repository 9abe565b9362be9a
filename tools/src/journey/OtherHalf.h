// What the server tells all players alike has a value in its tables. Here it is the other one each time.
#pragma once
#include "tools/stage/Stage.h"

// Through the lobby, a match on the classic ladder and the end of its season. False, and told, when something
// isn't as those values want it.
bool PlayWithOtherValues(Stage& stage);
