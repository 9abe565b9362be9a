#pragma once
#include "common/records/Enums.h"
#include "tools/stage/Stage.h"

// Plays a fun mode as a player would: by touches, from the lobby to its result and back. False when something
// wasn't there, which is told.
bool PlayFunMode(Stage& stage, game::FunPlayType mode);
