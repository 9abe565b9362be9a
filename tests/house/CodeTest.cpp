// What looks right in C++ and isn't.
#include "tests/house/Sources.h"

namespace {

std::string Place(const std::string& file, const std::string& text, std::size_t at) {
    const auto begin = text.begin();
    return file + ":" + std::to_string(1 + std::count(begin, begin + std::ptrdiff_t(at), '\n'));
}

// Whether something before this place, in the same expression, decides if it is reached.
bool IsConditional(const std::string& code, std::size_t place) {
    int inside = 0; // groups that end before this place
    for (std::size_t at = place; at-- > 0;) {
        const char letter = code[at];
        const bool begins = letter == '{' || letter == '}';
        if (begins && inside == 0) return false;
        if (letter == ')' || letter == ']' || letter == '}') inside++;
        if (letter == '(' || letter == '[' || letter == '{') inside = std::max(inside - 1, 0);
        if (inside > 0) continue;
        if (letter == ';') return false;
        if (letter == '?' || (at > 0 && letter == code[at - 1] && (letter == '&' || letter == '|')))
            return true;
    }
    return false;
}

// GCC 12 awaits both sides of ||, && and ?: in conditions of loops, in arguments and after co_return.
TEST(House, AwaitsNothingBehindAConditionOfTheSameExpression) {
    const std::regex quoted(R"re("(\\.|[^"\\\n])*"|'(\\.|[^'\\\n])'|//[^\n]*)re");
    std::vector<std::string> wrong;
    for (const auto& [file, text] :
         SourcesOf({"engine", "common", "game", "server", "app", "tools", "tests"})) {
        constexpr const char* kAwait = "co_await ";
        if (text.find(kAwait) == text.npos) continue;
        const std::string code = std::regex_replace(text, quoted, "_");
        for (std::size_t at = code.find(kAwait); at != code.npos; at = code.find(kAwait, at + 1))
            if (IsConditional(code, at)) wrong.push_back(Place(file, code, at));
    }
    EXPECT_THAT(wrong, testing::IsEmpty()) << "give it an `if` of its own";
}

// See engine/base/PlainNumbers.h.
TEST(House, ReadsAndWritesNumbersInNoLanguage) {
    const std::regex writes(R"re(printf\([^;]*%[-+ #0-9.*]*[aAeEfFgG])re");
    std::vector<std::string> wrong;
    for (const auto& [file, text] : SourcesOf({"engine", "common", "game", "server", "app"})) {
        for (const char* reads : {"strtod(", "strtof(", "strtold(", "atof(", "stod(", "stof(", "stold(",
                                  "scanf(", "localeconv(", "setlocale(", "as_float(", "as_double("})
            if (const std::size_t at = text.find(reads); at != text.npos)
                wrong.push_back(Place(file, text, at));
        if (text.find("printf(") != text.npos && std::regex_search(text, writes)) wrong.push_back(file);
        if (text.find("<nlohmann/") != text.npos && text.find("PlainNumbers") == text.npos)
            wrong.push_back(file);
    }
    EXPECT_THAT(wrong, testing::IsEmpty());
}

// Other generators can be foretold from what they have drawn.
TEST(House, ServersDrawByLuckAlone) {
    const std::regex weak(R"re(mt19937|minstd_|ranlux|random_engine|random_device|\b\w*rand(48)?\()re");
    std::vector<std::string> wrong;
    for (const auto& [file, text] : SourcesOf({"common", "server"})) {
        std::smatch found;
        if (!file.starts_with("server/store/Luck.") && std::regex_search(text, found, weak))
            wrong.push_back(Place(file, text, std::size_t(found.position())));
    }
    EXPECT_THAT(wrong, testing::IsEmpty());
}

// A server can call itself what it likes.
TEST(House, LeavesItToTheWriterToShowLettersAndNews) {
    const std::regex signs(R"re((SetText|Say)\([^;]*(\.|->)(content|sender|sign)\b)re");
    std::vector<std::string> wrong;
    for (const auto& [file, text] : SourcesOf({"game"})) {
        std::smatch found;
        if (file.ends_with("/widgets/Writer.cpp") || file.ends_with("/CommonPopupWindow.cpp")) continue;
        if (std::regex_search(text, found, signs))
            wrong.push_back(Place(file, text, std::size_t(found.position())));
    }
    EXPECT_THAT(wrong, testing::IsEmpty()) << "see Writer.h";
}

// Files of one folder are compiled together, in parts that change with each new file.
TEST(House, NamesConstantsAndTypesOfAFolderDifferently) {
    const std::regex room("(?:(?:tests|tools)/)?[^/]+(?:/[^/]+(?=/))?");
    const std::regex named(
        R"re((?:^|\n)(?:constexpr [^=;]*?(k\w+) ?[={\[]|(?:struct|class|enum class) (\w+) [^;]*?\{))re");
    std::map<std::string, std::string> places; // by folder and name
    std::vector<std::string> wrong;
    for (const auto& [file, text] :
         SourcesOf({"engine", "common", "game", "server", "app", "tools", "tests"})) {
        std::smatch folder;
        if (!file.ends_with(".cpp") || !std::regex_search(file, folder, room)) continue;
        for (std::sregex_iterator found(text.begin(), text.end(), named), end; found != end; ++found) {
            const std::string name = (*found)[1].matched ? (*found)[1] : (*found)[2];
            const auto [first, isNew] = places.try_emplace(folder.str() + ' ' + name, file);
            if (!isNew && first->second != file) wrong.push_back(name + ": " + first->second + ", " + file);
        }
    }
    EXPECT_THAT(wrong, testing::IsEmpty());
}

}
