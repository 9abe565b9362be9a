#pragma once
#include "tools/stage/Stage.h"

// Buys the season pass and collects from it, then from the achievements, and looks at the settings.
bool SeeGoals(Stage& stage);
