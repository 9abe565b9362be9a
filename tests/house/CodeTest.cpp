// What looks right in C++ and isn't.
#include "tests/house/Sources.h"

namespace {

// "game/core/util/Time.cpp:17"
std::string PlaceOf(const SourceFile& file, std::size_t at) {
    const auto begin = file.text.begin();
    return file.name + ":" + std::to_string(1 + std::count(begin, begin + std::ptrdiff_t(at), '\n'));
}

// Where such code stands first in each file that isn't excepted.
std::vector<std::string> Find(const std::regex& code, const std::vector<std::string>& folders,
                              const std::function<bool(const std::string& file)>& isExcepted) {
    std::vector<std::string> places;
    for (const SourceFile& file : SourcesOf(folders)) {
        std::smatch found;
        if (!isExcepted(file.name) && std::regex_search(file.text, found, code))
            places.push_back(PlaceOf(file, std::size_t(found.position())));
    }
    return places;
}

// Whether something before this place, in the same expression, decides if it is reached.
bool IsConditional(const std::string& code, std::size_t place) {
    int groups = 0; // that have ended before this place, and are gone through backwards
    for (std::size_t at = place; at > 0; at--) {
        const char letter = code[at - 1], before = at > 1 ? code[at - 2] : ' ';
        const bool isBrace = letter == '{' || letter == '}';
        if (isBrace && groups == 0) return false;
        if (letter == ')' || letter == ']' || letter == '}') groups++;
        if (letter == '(' || letter == '[' || letter == '{') groups = std::max(groups - 1, 0);
        if (groups > 0) continue;
        if (letter == ';') return false;
        const bool isAndOr = letter == before && (letter == '&' || letter == '|');
        if (letter == '?' || isAndOr) return true;
    }
    return false;
}

// GCC 12 awaits both sides of ||, && and ?: in conditions of loops, in arguments and after co_return.
TEST(House, AwaitsNothingBehindAConditionOfTheSameExpression) {
    constexpr const char* kAwait = "co_await ";
    const std::regex textOrComment(R"re("(\\.|[^"\\\n])*"|'(\\.|[^'\\\n])'|//[^\n]*)re");
    std::vector<std::string> wrong;
    for (SourceFile& file : SourcesOf(kAllCode)) {
        std::string& code = file.text;
        if (code.find(kAwait) == code.npos) continue;
        code = std::regex_replace(code, textOrComment, "_");
        for (std::size_t at = code.find(kAwait); at != code.npos; at = code.find(kAwait, at + 1))
            if (IsConditional(code, at)) wrong.push_back(PlaceOf(file, at));
    }
    EXPECT_THAT(wrong, testing::IsEmpty()) << "give it an `if` of its own";
}

// These go by the language of the machine, which may write 1.5 as "1,5". See engine/base/PlainNumbers.h.
TEST(House, ReadsAndWritesNumbersInNoLanguage) {
    const std::regex writes(R"re(printf\([^;]*%[-+ #0-9.*]*[aAeEfFgG])re");
    std::vector<std::string> wrong;
    for (const SourceFile& file : SourcesOf({"engine", "common", "game", "server", "app"})) {
        const auto has = [&](const char* code) { return file.text.find(code) != file.text.npos; };
        for (const char* reads : {"strtod(", "strtof(", "strtold(", "atof(", "stod(", "stof(", "stold(",
                                  "scanf(", "localeconv(", "setlocale(", "as_float(", "as_double("})
            if (has(reads)) wrong.push_back(PlaceOf(file, file.text.find(reads)));
        if (has("printf(") && std::regex_search(file.text, writes)) wrong.push_back(file.name);
        if (has("<nlohmann/") && !has("PlainNumbers")) wrong.push_back(file.name);
    }
    EXPECT_THAT(wrong, testing::IsEmpty());
}

// Other generators can be foretold from what they have drawn.
TEST(House, ServersDrawByLuckAlone) {
    const std::regex weak(R"re(mt19937|minstd_|ranlux|random_engine|random_device|\b\w*rand(48)?\()re");
    const auto isLuck = [](const std::string& file) { return file.starts_with("server/store/Luck."); };
    EXPECT_THAT(Find(weak, {"common", "server"}, isLuck), testing::IsEmpty());
}

// A server can call itself what it likes: Writer shows its words as those of somebody else.
TEST(House, LeavesItToTheWriterToShowLettersAndNews) {
    const std::regex signs(R"re((SetText|Say)\([^;]*(\.|->)(content|sender|sign)\b)re");
    const auto isWriter = [](const std::string& file) {
        return file.ends_with("/widgets/Writer.cpp") || file.ends_with("/CommonPopupWindow.cpp");
    };
    EXPECT_THAT(Find(signs, {"game"}, isWriter), testing::IsEmpty()) << "see Writer.h";
}

// Files of one folder are compiled together, in parts that change with each new file.
TEST(House, NamesConstantsAndTypesOfAFolderDifferently) {
    const std::regex room("(?:(?:tests|tools)/)?[^/]+(?:/[^/]+(?=/))?");
    const std::regex named(
        R"re((?:^|\n)(?:constexpr [^=;]*?(k\w+) ?[={\[]|(?:struct|class|enum class) (\w+) [^;]*?\{))re");
    std::map<std::string, std::string> places; // by folder and name
    std::vector<std::string> wrong;
    for (const auto& [file, text] : SourcesOf(kAllCode)) {
        std::smatch folder;
        if (!file.ends_with(".cpp") || !std::regex_search(file, folder, room)) continue;
        for (const std::smatch& found : Matches(text, named)) {
            const std::string name = found[1].matched ? found[1] : found[2];
            const auto [first, isNew] = places.try_emplace(folder.str() + ' ' + name, file);
            if (!isNew && first->second != file) wrong.push_back(name + ": " + first->second + ", " + file);
        }
    }
    EXPECT_THAT(wrong, testing::IsEmpty());
}

}
