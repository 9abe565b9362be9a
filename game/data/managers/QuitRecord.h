// Which window each player quit on, kept as a setting until the server has been told.
#pragma once
#include <string>

namespace game::QuitRecord {

inline std::string player; // who is signed in

// `num` is that of the windows, or kPopup. One that is noted already stays, unless it is replaced.
constexpr int kPopup = 100;
void Note(const std::string& ui, int num, bool replaces);
void Report(); // what the player quit on the last time

}
