// Notes on which window a player has quit the game, so that the makers learn where players lose patience.
// The note is a setting, and the server is told after the next sign-in.
#pragma once
#include <string>

namespace game::QuitRecord {

// After each sign-in: tells the server on which window this player has quit the last time. From then on, Note
// is about them.
void Report(const std::string& signedIn);

constexpr int kPopup = 100;
// `ui` is the window's name, and `num` its number, or kPopup, for whoever reads the file. If there is a note
// already, it stays unless `replaces`: a popup tells more than the page below it.
void Note(const std::string& ui, int num, bool replaces);

inline std::string player; // whom Report has named last

}
