// Plays a fun mode as a player would: by touches, from the lobby to its result and back.
#pragma once
#include "common/records/Enums.h"
#include "tools/stage/Stage.h"

// Each mode is open on some days only. If it is closed, a day passes first. False when something wasn't
// there, which is told.
bool PlayFunMode(Stage& stage, game::FunPlayType mode);
