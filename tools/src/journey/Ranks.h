#pragma once
#include "tools/stage/Stage.h"

bool SeeRanks(Stage& stage);     // the player's league, its levels, and somebody in it
bool SeeSeasonEnd(Stage& stage); // right there, with what it brings to whoever has played
