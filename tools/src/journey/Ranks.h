#pragma once
#include "tools/stage/Stage.h"

bool SeeRanks(Stage& stage); // the league, what it brings, and who plays there
