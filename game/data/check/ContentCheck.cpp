#include "game/data/check/ContentCheck.h"

#include "engine/assets/Assets.h"
#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameResManager.h"
#include "game/data/ServerTexts.h"
#include "game/data/check/ContentChecker.h"

#include <cstring>
#include <regex>
#include <set>

namespace game {

using engine::Concat;

// ---- texts

namespace {

// "2 pins" is right for 2, but for 1 nobody reads "1 pins".
std::vector<std::string> PluralFaults(const std::string& text, const std::string& description) {
    static const std::regex plural(R"re(\{(\d)\} (?:\w+ )?\w+s\b)re"); // "{0} pins", "{0} new pins"
    std::vector<std::string> faults;
    for (std::sregex_iterator found(text.begin(), text.end(), plural), end; found != end; ++found) {
        const std::string placeholderEnd = (*found)[1].str() + "}";
        if (description.find(placeholderEnd) == description.npos)
            faults.push_back(
                Concat('"', found->str(), "\" is wrong for 1: write {0|pin|pins}, or describe {0}"));
    }
    return faults;
}

// Chinese characters from U+4000 to U+9FFF have three bytes in UTF-8.
bool IsHan(std::string_view bytes) {
    return bytes.size() == 3 && std::uint8_t(bytes[0]) >= 0xe4 && std::uint8_t(bytes[0]) <= 0xe9;
}

std::vector<std::string> ChineseFaults(std::string_view text) {
    constexpr std::size_t kHanBytes = 3;
    constexpr std::string_view kDot = "·"; // stands between the parts of foreign names
    std::vector<std::string> faults;
    for (std::size_t i = 0; i < text.size(); i++) {
        const std::string_view before = text.substr(0, i), after = text.substr(i + 1);
        const bool isAfterHan = i >= kHanBytes && IsHan(before.substr(i - kHanBytes));
        const bool isBesideHan = isAfterHan || IsHan(after.substr(0, kHanBytes));
        const bool isBesideDot = before.ends_with(kDot) || after.starts_with(kDot);
        if (text[i] == ' ' && isBesideHan && !isBesideDot) faults.push_back("Chinese needs no blanks");
        if (isAfterHan && std::strchr(",;:!?", text[i]))
            faults.push_back("Chinese has marks of its own: ，；：！？");
    }
    return faults;
}

// The placeholders {0}, {1} … of a text, each without what follows its number.
std::set<std::string> Placeholders(const std::string& text) {
    std::set<std::string> found;
    for (std::size_t begin = text.find('{'); begin != text.npos; begin = text.find('{', begin + 1))
        found.insert(text.substr(begin, text.find_first_of("}:|", begin) - begin));
    return found;
}

}

std::vector<std::string> SpellingFaults(const std::string& text, const std::string& description) {
    std::vector<std::string> faults;
    if (engine::Trim(text) != text)
        faults.push_back("it begins or ends with a blank: write the whole sentence, with {0}");
    if (text.find("...") != text.npos) faults.push_back("write … as one character");
    for (const auto& some : {PluralFaults(text, description), ChineseFaults(text)})
        faults.insert(faults.end(), some.begin(), some.end());
    return faults;
}

namespace {

// Each line of the sheet has a term, its type, a description, and then its text in each language.
void CheckSheet(ContentChecker& check) {
    constexpr std::size_t kDescription = 2, kFirstText = 3;
    const std::string sheet = ReadSheet(engine::Assets::PackageFolder() / kTexts);
    std::set<std::string> terms;
    for (const std::string& line : engine::Split(sheet, "\n")) {
        const std::vector<std::string> cells = engine::Split(line, "\t");
        if (line.empty() || cells[0] == "Key") continue;
        check.place = "Localization " + cells[0] + ": ";
        check.Expect(terms.insert(cells[0]).second, "is there twice");
        check.Expect(cells.size() == kFirstText + engine::Localization::Languages().size(),
                     "wrong number of columns");
        for (std::size_t i = kFirstText; i < cells.size(); i++) {
            check.Expect(!cells[i].empty(), "a language has no text");
            check.Expect(Placeholders(cells[i]) == Placeholders(cells[kFirstText]),
                         "the languages differ in their {0}, {1} …");
            for (const std::string& fault : SpellingFaults(cells[i], cells[kDescription])) check.Fault(fault);
        }
    }
}

void CheckTexts(ContentChecker& check) {
    check.place = "LocalizeKey: ";
#define CHECK_TERM(name, term) check.Term(term);
    GAME_TEXTS(CHECK_TERM)
#undef CHECK_TERM

    check.place = "Localization: ";
    for (const std::string& name : NamesCutElsewhere()) check.Fault("in games of another version, " + name);
    CheckSheet(check);
}

// ---- layouts and materials

// Calls `visit` with the two groups of each match in the files of a folder.
template <class F> void ForMatches(ContentChecker& check, const char* folder, const char* pattern, F visit) {
    const std::regex regex(pattern);
    const std::filesystem::path path = engine::Assets::PackageFolder() / folder;
    for (const auto& file : std::filesystem::recursive_directory_iterator(path)) {
        if (!file.is_regular_file()) continue;
        check.place = file.path().lexically_relative(path).string() + ": ";
        const std::optional<std::string> text = engine::ReadFile(file.path());
        if (!text) return check.Fault("can't be read");
        for (std::sregex_iterator found(text->begin(), text->end(), regex), end; found != end; ++found)
            visit((*found)[1].str(), (*found)[2].str());
    }
}

// Gives the names of all materials, each in a line such as `    "pin": {"texture": "textures/pin_30"},`.
std::set<std::string> CheckMaterials(ContentChecker& check) {
    std::set<std::string> names;
    ForMatches(check, "materials", R"re(\n    "(\w+)": \{|"texture": "([^"]+)")re",
               [&](const std::string& name, const std::string& texture) {
                   if (!name.empty())
                       names.insert(name);
                   else if (texture.find('/') != texture.npos) // others are drawn by the engine
                       check.File(engine::Assets::ImagePath(texture));
               });
    return names;
}

// Whatever layouts name must exist.
void CheckLayouts(ContentChecker& check) {
    const std::set<std::string> materials = CheckMaterials(check);
    const auto isMaterial = [&](const std::string& name) {
        const auto next = materials.lower_bound(name + '_');
        // "wall" is also right if each hall has its own, such as "wall_dusk".
        const bool isInHalls = next != materials.end() && next->starts_with(name + '_');
        return materials.contains(name) || isInHalls;
    };
    ForMatches(check, "layouts", R"re(\b(\w*[sS]prite|key|layout|material|mesh)="([^"]+)")re",
               [&](const std::string& kind, const std::string& name) {
                   if (kind == "key")
                       check.Term(name);
                   else if (kind == "layout")
                       check.File("layouts/" + name + ".xml");
                   else if (kind == "material")
                       check.Expect(isMaterial(name), "no material is called " + name);
                   else if (kind != "mesh")
                       check.Picture(name);
                   else if (name.starts_with("models/"))
                       check.File(name + ".mesh");
               });
}

}

// ---- all together

static void CheckTables(ContentChecker& check) {
    const engine::JsonResult result = check.hub.LoadGameData(int(ETagType::Newtag)); // LadderReward too
    if (!result) return check.Fault(result.error);
    if (!check.hub.GlobalConfig() || !check.hub.ClubConfig())
        return check.Fault("GlobalConfig and ClubConfig need a row 0");
    CheckEquipment(check);
    CheckShop(check);
    CheckMatches(check);
    CheckRewards(check);
}

std::vector<std::string> FindContentFaults() {
    ContentChecker check;
    if (!GameResManager::LoadLocalizationTxt()) check.Fault("Localization.txt can't be read");
    CheckTables(check);
    CheckTexts(check);
    CheckLayouts(check);
    return check.faults;
}

std::vector<std::string> FindTableFaults() {
    ContentChecker check;
    check.checksAll = false;
    CheckTables(check);
    return check.faults;
}

}
