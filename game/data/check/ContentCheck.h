// Reads all tables, levels, texts and art together and names what doesn't fit: an icon without a drawing, a
// term without a text, a reference to nothing, a list of the wrong length, a number that the game can't use.
#pragma once
#include <string>
#include <vector>

namespace game {

// Works in the writable folder, where it puts the tables as a start of the game does.
std::vector<std::string> FindContentFaults();

}
