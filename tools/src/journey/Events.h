// The race with its bets, a cup, and the treasure of the week.
#pragma once
#include "tools/stage/Stage.h"

bool SeeEvents(Stage& stage);

bool SeeTreasure(Stage& stage); // from the lobby and back
