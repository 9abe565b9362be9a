// Opens the makers' tools inside the game by touches, one after the other: the log window, every test
// scene, the test play with two throws, requests by hand, and a match whose messages can be read.
#pragma once
#include "tools/stage/Stage.h"

// From the lobby, in a game that shows these tools (LANECREST_MAKERS). False, and told, when one wasn't
// there.
bool TryMakersTools(Stage& stage);
