// The way to a window.
#pragma once
#include "game/ui/framework/EWindow.h"

#include <string>
#include <vector>

bool GoHome(); // to the lobby, with nothing in front of it
// The names of the controls to touch, from here on; none when it isn't near.
std::vector<std::string> FindWay(game::EWindow wanted);
