// Follows the game's guides: each darkens all but one place, which a new player is to touch.
#pragma once
#include "tools/stage/Stage.h"

const engine::Object* FindLit(); // the place that a guide leaves free; null when none is
// Waits for a guide and touches that place. False, and told, when none comes; `picture` says then what for.
bool TouchLit(Stage& stage, const char* picture);
// Friends and clubs announce themselves in the lobby once they are open. Goes there and back each time.
bool FollowNews(Stage& stage);
