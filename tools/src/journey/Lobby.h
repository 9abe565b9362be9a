// The lobby's pages, and its daily challenge. False when a window didn't come; a missing part is a Fault.
#pragma once
#include "tools/stage/Stage.h"

bool PlayChallenge(Stage& stage); // one throw of it, and back
bool SeePages(Stage& stage);      // behind all tabs; ends with the friends
bool SeeProfiles(Stage& stage);   // the player's, and a friend's from the page of friends
