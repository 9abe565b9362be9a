// What players do with others, and with their own name, picture and sounds. False, and told, when something
// wasn't there.
#pragma once
#include "tools/stage/Stage.h"

bool SeeFriends(Stage& stage); // from the page of friends
bool SeeMyself(Stage& stage);  // from the lobby
