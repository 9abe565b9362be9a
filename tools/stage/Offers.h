#pragma once
#include "tools/stage/Stage.h"

// In front of the lobby, windows open by themselves for those who come back: gifts, packages, questions.
// This closes them all. False when it doesn't come to the lobby.
bool RefuseOffers(Stage& stage);
bool ReachLobby(Stage& stage); // the same, and tells when it doesn't
