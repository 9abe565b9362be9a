// Opens the makers' tools by touches: their log, every test scene, and the test play with a throw.
#pragma once
#include "tools/stage/Stage.h"

// From the lobby, in a game that shows them. False, and told, when something wasn't there.
bool TryMakersTools(Stage& stage);
