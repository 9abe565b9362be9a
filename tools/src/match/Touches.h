// What the scripted player of a match finds on the screen, and touches. See Hands.h, too.
#pragma once
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tools/stage/Hands.h"
#include "tools/stage/Stage.h"

#include <string_view>

namespace engine {
class Control;
}

engine::Control* FindControl(std::string_view name); // the first one that reacts to touches, or null

// Waits until there is such a control, and taps it. False when none comes.
bool Press(Stage& stage, std::string_view name, float patienceSeconds = 10);

// False when it doesn't come to the front.
bool Comes(Stage& stage, game::EWindow window, float patienceSeconds);

bool WaitForLobby(Stage& stage); // after the sign-in; false when it doesn't come
const engine::Object& OpenPage(Stage& stage, game::ELobbyPage page); // by its tab; returns the lobby
void OpenFriends(Stage& stage);                                      // a part of the lobby's social page
