#pragma once
#include "common/records/Enums.h"
#include "tools/stage/Stage.h"

// Plays a fun mode by touches, from the lobby to its result and back. False when that doesn't succeed.
bool PlayFunMode(Stage& stage, game::FunPlayType mode);
