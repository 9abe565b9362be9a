// For windows that show the log. Some of its lines have tags for colours, such as
// "<color=#ff0000>…</color>". Those aren't applied: a line may also hold a player's name, with any markup.
#pragma once
#include <regex>
#include <string>

namespace game {

inline std::string WithoutColours(const std::string& line) { // without those tags
    static const std::regex tags(R"(</?color(=[#\w]*)?>)");
    return std::regex_replace(line, tags, "");
}

}
