// The lobby's own pages, and the challenge that it offers each day. False when a window didn't come. A part
// that a window lacks is a Fault, which ends the journey.
#pragma once
#include "tools/stage/Stage.h"

bool PlayChallenge(Stage& stage); // one throw of it, and back
bool SeePages(Stage& stage);      // behind all tabs; ends with the friends
bool SeeProfiles(Stage& stage);   // the player's, and a friend's from the page of friends
