// Reads all tables, levels, texts and art together and names what doesn't fit: an icon without a drawing, a
// term without a text, a reference to nothing, a list of the wrong length, a number that the game can't use.
#pragma once
#include <string>
#include <vector>

namespace game {

// Of the package, as long as no server's files have taken its place.
std::vector<std::string> FindContentFaults();

// Only of the tables in use, which a server may have sent: what would make the game stumble.
std::vector<std::string> FindTableFaults();

// What looks as if a text had been written for another language, or were a piece of a sentence.
// `description`: what the sheet says about it.
std::vector<std::string> SpellingFaults(const std::string& text, const std::string& description);

}
