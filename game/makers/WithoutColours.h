// Lines of the log hold players' names, so they aren't read as markup, which terminals don't know either.
#pragma once
#include <regex>
#include <string>

namespace game {

inline std::string WithoutColours(const std::string& line) {
    static const std::regex tags(R"(</?color(=[#\w]*)?>)");
    return std::regex_replace(line, tags, "");
}

}
