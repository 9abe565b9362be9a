// Members of enums are saved, sent and named in tables by their numbers.
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "tests/house/Sources.h"

namespace {

// Finds the enums in the sources by a pattern, counts the numbers of their members and compares
// them with the lines kept in numbers.txt. NumbersOf writes an enum in the form that the file has,
// so the test can compare plain text. Each known line is taken out when its enum is met, and what
// is left at the end has lost its enum.
const std::filesystem::path kNumbers = PROJECT_FOLDER "/tests/house/numbers.txt";

// "Coin, Cash = 4, Card" becomes " Coin=0 Cash=4 Card=5". `Max` only counts the others.
std::string NumbersOf(const std::string& members) {
    const std::regex member(R"re((\w+)(?:\s*=\s*(\w+))?)re");
    std::map<std::string, int> numbers;
    std::string all;
    int next = 0;
    for (const std::smatch& found : Matches(members, member)) {
        const std::string name = found[1], value = found[2];
        // A value may be an earlier member: "A, B = A, C" gives A=0 B=0 C=1.
        if (!value.empty()) next = engine::ParseNumber<int>(value).value_or(numbers[value]);
        if (name != "Max") all += engine::Concat(' ', name, '=', next);
        numbers[name] = next++;
    }
    return all;
}

// The lines of the file, by the enums that they begin with.
std::map<std::string, std::string> ReadKnownNumbers() {
    std::map<std::string, std::string> known;
    for (const std::string& line : engine::Split(engine::ReadFile(kNumbers).value(), "\n"))
        if (const auto space = line.find(' '); space != line.npos) known[line.substr(0, space)] = line;
    return known;
}

TEST(House, KeepsNumbersThatAreSavedOrSent) {
    std::map<std::string, std::string> known = ReadKnownNumbers();
    const std::regex comment("//[^\n]*");
    const std::regex enumeration(R"re(\benum (?:class )?(\w+)(?: : [\w:]+)? \{([^{}#]*)\})re");
    std::vector<std::string> moved, added;
    for (const auto& [file, text] : SourcesOf({"common", "game", "server"})) {
        const bool isShared = file.starts_with("common/records/") || file.starts_with("common/tables/");
        // Words of a comment would be counted as members, and a brace or # in one would hide the
        // enum from the pattern.
        const std::string code = std::regex_replace(text, comment, "");
        for (const std::smatch& found : Matches(code, enumeration)) {
            const std::string name = found[1], line = name + NumbersOf(found[2]);
            const auto before = known.extract(name);
            const bool isNew = !before && isShared;
            // Members added at the end keep the old line as a beginning: "Kind A=0 B=1" may grow
            // to "Kind A=0 B=1 C=2", which is added, but "Kind A=0 C=1 B=2" is moved.
            if (before && !line.starts_with(before.mapped()))
                moved.push_back(before.mapped());
            else if (isNew || (before && line != before.mapped()))
                added.push_back(line);
        }
    }
    for (const auto& [name, line] : known) moved.push_back(line); // it isn't there any more
    EXPECT_THAT(moved, testing::IsEmpty())
        << "What players have saved, and older games, would mean something else: new members come last.";
    EXPECT_THAT(added, testing::IsEmpty()) << "is new: put its line into tests/house/numbers.txt.";
}

}
