// Finds the way to a window, for a monkey that shall play there.
#pragma once
#include "game/ui/framework/EWindow.h"

#include <string>
#include <vector>

bool GoHome(); // touches its way to the lobby, with nothing in front of it. False when it doesn't get there
// The names of the controls to touch, one after the other, from where the game is now. None when that takes
// too many.
std::vector<std::string> FindWay(game::EWindow wanted);
