// What the lobby offers for some days at a time. False, and told, when something wasn't there.
#pragma once
#include "tools/stage/Stage.h"

bool SeeEvents(Stage& stage);   // the race with its bets, and a cup up to the search for an opponent
bool SeeTreasure(Stage& stage); // that of the week, from the lobby and back
