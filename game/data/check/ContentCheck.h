// Finds mistakes in tables, levels, texts and layouts: an icon without a picture, a term without a text, a
// reference to nothing, a list of the wrong length, a number that the game can't use. Each is described in
// a line.
#pragma once
#include <string>
#include <vector>

namespace game {

// All mistakes in the game's own files. For the makers, while no server's files are in use.
std::vector<std::string> FindContentFaults();

// Only mistakes that the game couldn't live with, in the tables in use. Those may come from a server.
std::vector<std::string> FindTableFaults();

// What is wrong in the wording of a text, such as a plural that doesn't fit 1, or Latin marks between
// Chinese characters. `description` is what the sheet says about the text; "{0}" in it tells that somebody
// has thought of 1.
std::vector<std::string> SpellingFaults(const std::string& text, const std::string& description);

}
