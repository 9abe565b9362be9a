// Every text of the table is used.
#include "engine/base/Text.h"
#include "tests/house/Sources.h"

#include <set>

namespace fs = std::filesystem;

namespace {

const fs::path kProject = PROJECT_FOLDER;

// What code, layouts and tables say, among which are the terms of all texts that are used.
struct Named {
    std::set<std::string> words;
    std::vector<std::string> beginnings; // such as "quest_of_game_quest_", to which code adds a number
};

void NoteNames(const fs::path& folder, Named& named) {
    static const std::regex word("\\w+"), beginning("\"(\\w{8,}(?:_|lv))\"");
    static const std::set<fs::path> kinds{".cpp", ".h", ".xml", ".txt"};
    for (const auto& entry : fs::recursive_directory_iterator(folder)) {
        if (!kinds.contains(entry.path().extension())) continue;
        const std::string text = engine::ReadFile(entry.path()).value_or("");
        for (const std::smatch& found : Matches(text, word)) named.words.insert(found.str());
        for (const std::smatch& found : Matches(text, beginning)) named.beginnings.push_back(found[1]);
    }
}

TEST(House, NoTextIsLeftOver) {
    Named named;
    for (const char* folder : {"game", "server", "assets/layouts", "assets/tables"})
        if (fs::exists(kProject / folder)) NoteNames(kProject / folder, named);
    const std::string sheet = engine::ReadFile(kProject / "assets/text/Localization.tsv").value_or("");
    std::vector<std::string> unused;
    for (const std::string& row : engine::Split(sheet, "\n")) {
        const std::string term = row.substr(0, row.find('\t'));
        const bool isBegun =
            std::ranges::any_of(named.beginnings, [&](auto& each) { return term.starts_with(each); });
        if (!term.empty() && term != "Key" && !isBegun && !named.words.contains(term)) unused.push_back(term);
    }
    EXPECT_THAT(unused, testing::IsEmpty());
}

}
