// What the lobby shows of leagues. False, and told, when something wasn't there.
#pragma once
#include "tools/stage/Stage.h"

bool SeeRanks(Stage& stage);     // the player's league, its levels, and somebody in it
bool SeeSeasonEnd(Stage& stage); // right there, with what it brings to whoever has played
