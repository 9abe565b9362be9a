// How the scripted player of a journey goes from touch to touch, and looks at what they bring. A control is
// named by its path, "menu/view" for what is called view somewhere below a menu, or by the term of its text:
// "=done".
#pragma once
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tools/stage/Stage.h"

#include <string_view>

// A touch, and the name of the picture after it, if one is wanted.
struct Look {
    const char* control;
    const char* picture = nullptr;
};
using Looks = std::initializer_list<Look>;
// Waits for each control and touches it, past rewards in front of it. False, and told, when one doesn't come.
bool LookAt(Stage& stage, Looks looks);

// In the window in front, else anywhere in the interface, such as in a bubble. Null when there is none.
engine::Object* FindSeen(std::string_view control);

// Neither tells when it doesn't succeed: the next LookAt does.
void ScrollUpTo(Stage& stage, std::string_view control); // in a list that stands further down
void PassRewards(Stage& stage); // closes what has been won, and the question how players like the game
// Touches the tab of a page in the lobby. Returns all tabs; null, and told, when they aren't there.
const engine::Object* TouchTabOf(Stage& stage, game::ELobbyPage page);
bool GoTo(Stage& stage, game::ELobbyPage page); // the same, and false, and told, when the page doesn't open

// Leaves a picture of where the player is lost, and prints what is wrong. Returns false.
bool Fail(Stage& stage, const std::string& what);
