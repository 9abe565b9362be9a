#pragma once
#include "tools/stage/Stage.h"

// Closes what the lobby offers and asks by itself to those who come back. False when that doesn't lead to the
// lobby.
bool RefuseOffers(Stage& stage);
