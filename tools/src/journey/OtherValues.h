// Some things the server tells all players alike, such as which ladder is open: the table Operation has them.
// Here each has its other value, so that the journey leads through windows that players don't meet now.
#pragma once
#include "tools/stage/Stage.h"

// Through the lobby, a match on the classic ladder and the end of its season. False, and told, when something
// isn't as those values want it.
bool PlayWithOtherValues(Stage& stage);
