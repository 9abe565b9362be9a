// Ways through windows, for the scripted player of a journey: each step waits for a window and presses one of
// its controls. Within a window, Looks.h is shorter.
#pragma once
#include "game/ui/framework/EWindow.h"
#include "tools/stage/Stage.h"

struct Step {
    game::EWindow place;
    const char* control = nullptr; // pressed there, to go on to the next; null: it is only looked at
};
// Leaves a picture of each place. False, and told with the end of the log, when one isn't reached.
bool Follow(Stage& stage, std::initializer_list<Step> way);

// A part of the window in front. Null when another window is there, or it has no such part now.
engine::Object* FindIn(game::EWindow place, std::string_view name);
// The same, or a Fault. PartOf would also find parts of the lobby's other pages, which are switched off.
const engine::Object& NeedIn(game::EWindow place, std::string_view name);
