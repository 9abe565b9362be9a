#pragma once
#include "tools/stage/Stage.h"

// From the lobby's page of balls and pins into all that opens from it, and into the one of a level. False,
// and told, when something wasn't there.
bool SeeEquipment(Stage& stage);
