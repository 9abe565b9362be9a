// Plays a fun mode from the lobby, by touches, and comes back there.
#pragma once
#include "common/records/Enums.h"
#include "tools/stage/Stage.h"

// On the next day that has it. False, and told, when something wasn't there.
bool PlayFunMode(Stage& stage, game::FunPlayType mode);
