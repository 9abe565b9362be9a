#include "game/data/check/ContentCheck.h"

#include "common/tables/EquipmentTables.h"
#include "common/tables/GlobalConfigData.h"
#include "common/tables/RewardTables.h"
#include "common/tables/ShopTables.h"
#include "engine/assets/Assets.h"
#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameResManager.h"
#include "game/data/check/ContentChecker.h"

#include <cstring>
#include <regex>
#include <set>

namespace game {

using engine::Concat;

void ContentChecker::Fault(const std::string& fault) { faults.push_back(place + fault); }

void ContentChecker::Expect(bool holds, const std::string& rule) {
    if (!holds) Fault(rule);
}

void ContentChecker::Term(const std::string& term) {
    Expect(!checksAll || engine::Localization::Has(term), Concat("no text for the term \"", term, '"'));
}

void ContentChecker::Picture(const std::string& name) {
    Expect(!checksAll || !engine::Assets::FindSprite(name).missing, "no picture is called " + name);
}

void ContentChecker::File(const std::string& path) {
    Expect(!checksAll || std::filesystem::exists(engine::Assets::PackageFolder() / path),
           "there is no " + path);
}

void ContentChecker::Reward(int type, int id) {
    switch (ETokenItemType(type)) {
    case ETokenItemType::Coin:
    case ETokenItemType::Cash:
        return;
    case ETokenItemType::Card:
        return Row<QualityData>("Quality", id);
    case ETokenItemType::Equip:
        return Row<EquipmentData>("Equipment", id);
    case ETokenItemType::Material:
        return Row<UpgradeMaterialData>("UpgradeMaterial", id);
    case ETokenItemType::Fragment:
        return Row<FragmentData>("Fragment", id);
    case ETokenItemType::Box:
        return Row<BoxData>("Box", id);
    }
    Fault(Concat("there is no reward of the kind ", type));
}

namespace {

// Which of {0}, {1} … a text has.
std::set<std::string> Places(const std::string& text) {
    std::set<std::string> found;
    for (std::size_t at = text.find('{'); at != text.npos; at = text.find('{', at + 1))
        found.insert(text.substr(at, text.find_first_of("}:|", at) - at));
    return found;
}

bool IsHan(std::string_view bytes) { // U+4000 to U+9FFF
    return bytes.size() == 3 && std::uint8_t(bytes[0]) >= 0xe4 && std::uint8_t(bytes[0]) <= 0xe9;
}

}

std::vector<std::string> SpellingFaults(const std::string& text, const std::string& description) {
    std::vector<std::string> faults;
    const auto expect = [&](bool holds, std::string rule) {
        if (!holds) faults.push_back(std::move(rule));
    };
    expect(engine::Trim(text) == text, "it begins or ends with a blank: write the whole sentence, with {0}");
    expect(text.find("...") == text.npos, "write … as one character");
    static const std::regex count(R"re(\{(\d)\} (?:\w+ )?\w+s\b)re");
    for (std::sregex_iterator found(text.begin(), text.end(), count), end; found != end; ++found)
        expect(description.find((*found)[1].str() + "}") != description.npos,
               Concat('"', found->str(), "\" is wrong for 1: write {0|pin|pins}, or describe {0}"));
    for (std::size_t at = 3; at + 1 < text.size(); at++) {
        const bool isAfterHan = IsHan(std::string_view(text).substr(at - 3, 3));
        const bool isBetween = isAfterHan || IsHan(std::string_view(text).substr(at + 1, 3));
        const bool isBesideDot = text.compare(at + 1, 2, "·") == 0 || text.compare(at - 2, 2, "·") == 0;
        expect(text[at] != ' ' || !isBetween || isBesideDot, "Chinese needs no blanks");
    }
    for (std::size_t at = 3; at < text.size(); at++)
        expect(!IsHan(std::string_view(text).substr(at - 3, 3)) || !std::strchr(",;:!?", text[at]),
               "Chinese has marks of its own: ，；：！？");
    return faults;
}

namespace {

// Every text must be there in each language, with the same places to fill in.
void CheckTexts(ContentChecker& check) {
    check.place = "LocalizeKey: ";
#define CHECK_TERM(name, term) check.Term(term);
    GAME_TEXTS(CHECK_TERM)
#undef CHECK_TERM

    check.place = "Localization: ";
    for (const std::string& name : GameResManager::NamesCutElsewhere())
        check.Fault("in games of another version, " + name);
    std::optional<std::string> sheet = engine::ReadFile(engine::Assets::PackageFolder() / "Localization.txt");
    std::set<std::string> terms;
    for (const std::string& line : engine::Split(engine::DecodeText(sheet.value_or(""), "UTF-32LE"), "\n")) {
        std::vector<std::string> cells = engine::Split(line, "\t");
        if (line.empty() || cells[0] == "Key") continue;
        check.place = "Localization " + cells[0] + ": ";
        check.Expect(terms.insert(cells[0]).second, "is there twice");
        check.Expect(cells.size() == 3 + engine::Localization::Languages().size(), "wrong number of columns");
        for (std::size_t i = 3; i < cells.size(); i++) {
            check.Expect(!cells[i].empty(), "a language has no text");
            check.Expect(Places(cells[i]) == Places(cells[3]), "the languages differ in their {0}, {1} …");
            for (const std::string& fault : SpellingFaults(cells[i], cells[2])) check.Fault(fault);
        }
    }
}

// Calls for each match in the files of a folder, with its groups.
template <class F> void ForMatches(ContentChecker& check, const char* folder, const char* pattern, F visit) {
    const std::regex regex(pattern);
    const std::filesystem::path path = engine::Assets::PackageFolder() / folder;
    for (const auto& file : std::filesystem::recursive_directory_iterator(path)) {
        if (!file.is_regular_file()) continue;
        check.place = file.path().lexically_relative(path).string() + ": ";
        std::string text = engine::ReadFile(file.path()).value_or("");
        for (std::sregex_iterator found(text.begin(), text.end(), regex), end; found != end; ++found)
            visit((*found)[1].str(), (*found)[2].str());
    }
}

// Whatever layouts and materials name.
void CheckLayouts(ContentChecker& check) {
    std::set<std::string> materials;
    auto isMaterial = [&](const std::string& name) {
        auto hallsOwn = materials.lower_bound(name + '_'); // "wall_dusk" for "wall"
        return materials.contains(name) || (hallsOwn != materials.end() && hallsOwn->starts_with(name + '_'));
    };
    ForMatches(check, "materials", R"re("(\w+)": (?:\{|"([^"]+)"))re",
               [&](const std::string& name, const std::string& value) {
                   if (name != "texture")
                       materials.insert(name);
                   else if (value.find('/') != value.npos) // others are drawn by the engine
                       check.File(engine::Assets::ImagePath(value));
               });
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

static void CheckTables(ContentChecker& check) {
    if (engine::JsonResult result = check.hub.LoadGameData(1); !result) return check.Fault(result.error);
    if (!check.hub.GlobalConfig() || !check.hub.ClubConfig())
        return check.Fault("GlobalConfig and ClubConfig need a row 0");
    CheckEquipment(check);
    CheckShop(check);
    CheckMatches(check);
    CheckRewards(check);
}

std::vector<std::string> FindContentFaults() {
    ContentChecker check;
    if (!GameResManager().LoadLocalizationTxt()) check.Fault("Localization.txt can't be read");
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
