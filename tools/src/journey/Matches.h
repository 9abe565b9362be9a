// A whole match on the ladder.
#pragma once
#include "tools/stage/Stage.h"

bool PlayMatch(Stage& stage);    // from the search to the result; false, and told, when it doesn't get there
bool HasWonMatch();              // the last one, once its result is shown
bool OpenFreeCard(Stage& stage); // which the winner has to do before leaving the result
