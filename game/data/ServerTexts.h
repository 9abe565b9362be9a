// A server may say what its things are called, such as balls and leagues. Nothing else: what the game itself
// says and asks must never be the words of a stranger. So of a server's texts only those count that tables
// name, and they are kept short.
#pragma once
#include <filesystem>
#include <string>
#include <vector>

namespace game {

constexpr const char* kTexts = "Localization.txt"; // the sheet with all texts
std::string ReadSheet(const std::filesystem::path& file);
// The same sheet with nothing but names of things. A term without a text is shown itself, so that it is a
// name too.
std::string OnlyNames(const std::string& sheet);
// Names that games of another version would show shortened, each with what would be left. For the makers'
// checks.
std::vector<std::string> NamesCutElsewhere();

}
