// Notes on which window a player has quit the game, so that the makers learn where players lose patience.
// The note is a setting, and the server is told after the next sign-in.
#pragma once
#include <string>

namespace game::QuitRecord {

inline std::string player; // who is signed in: set after each sign-in, before Report; empty until then

constexpr int kPopup = 100;
// `ui` is the window's name, and `num` its number, or kPopup. If there is a note already, it stays unless
// `replaces`.
void Note(const std::string& ui, int num, bool replaces);
void Report(); // tells the server on which window this player has quit the last time

}
