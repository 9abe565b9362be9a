#pragma once
#include "tools/stage/Stage.h"

// Joins a club from the lobby, says something there, opens its chests, leaves it and founds another. False,
// and told, when something wasn't there.
bool SeeClubs(Stage& stage);
