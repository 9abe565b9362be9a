#include "game/data/ServerTexts.h"

#include "common/records/ServerLine.h"
#include "common/tables/AllTables.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "engine/base/TextSheet.h"
#include "engine/text/Markup.h"
#include "game/data/GameResManager.h"

using namespace engine;
namespace fs = std::filesystem;

namespace game {

enum class TermKind { Word, Name, Description }; // "heavy", "Marble pins", "For every member, every day"

// By the field of a table that names the term.
static TermKind KindOf(std::string_view field) {
    if (field == "pinWeightDes" || field == "discount") return TermKind::Word;
    const bool isDescription = field == "description" || field == "unlockCondition";
    return isDescription ? TermKind::Description : TermKind::Name;
}

static std::string Shorten(const std::string& text, TermKind kind) {
    constexpr std::size_t kLongestWord = 10;
    if (kind == TermKind::Description) return ThingDescription(text);
    return ThingName(text, kind == TermKind::Word ? kLongestWord : kLongestName);
}

// All texts in the tables that aren't names of fields. Most are terms; the others do no harm, and a server
// that writes its tables otherwise only lacks its names. If several fields name the same term, the shortest
// kind counts. `fileOf` tells where a table's file lies.
static std::map<std::string, TermKind>
TermsInTables(const std::function<fs::path(const std::string&)>& fileOf) {
    std::map<std::string, TermKind> terms;
    VisitTables([&](const auto& table) {
        const std::string json = ReadFile(fileOf(Concat("Json/", table.name, ".json"))).value_or("");
        // Each second part was in quotes. With the parts around it, it reads `"field":"term"`.
        const std::vector<std::string> parts = Split(json, "\"");
        for (std::size_t i = 1; i + 1 < parts.size(); i += 2) {
            const bool isField = parts[i + 1].starts_with(':');
            if (isField) continue;
            const bool hasField = i > 1 && parts[i - 1] == ":"; // texts in a list have none
            const TermKind kind = KindOf(hasField ? parts[i - 2] : "");
            TermKind& known = terms.emplace(parts[i], kind).first->second;
            known = std::min(known, kind);
        }
    });
    return terms;
}

// A term that the sheet lacks is its own text.
static std::string TextOf(const TextSheet& sheet, const std::string& term, std::size_t language) {
    const std::string* text = sheet.Find(term, language);
    return text ? *text : term;
}

std::string ReadSheet(const fs::path& file) { return DecodeText(ReadFile(file).value_or(""), "UTF-32LE"); }

// What a server calls a thing in one of its languages, as the game may show it.
static std::string NameFor(const std::string& term, TermKind kind, const TextSheet& theirs,
                           std::size_t language, const TextSheet& ours) {
    std::string name = TextOf(theirs, term, language);
    // A language that the game lacks is compared with its first one.
    const std::string own = TextOf(ours, term, ours.PlaceOf(theirs.names[language]));
    if (!ours.Has(term) || name != own) name = EscapeMarkup(Shorten(name, kind));
    return ReplaceAll(name, "\"", "”");
}

std::string OnlyNames(const std::string& sheet) {
    TextSheet theirs, ours;
    if (!theirs.Read(sheet).empty()) return sheet; // it is damaged: whoever imports it says how
    ours.Read(ReadSheet(GameResManager::PackagedFile(kTexts)));
    const std::map<std::string, TermKind> ownTerms = TermsInTables(GameResManager::PackagedFile);
    std::string names = sheet.substr(0, sheet.find('\n') + 1); // the line with the languages
    for (const auto& [term, kind] : TermsInTables(GameResManager::FileInUse)) {
        const bool isThing = ownTerms.contains(term); // else it is something that the game says
        const bool isReplaced = isThing && theirs.Has(term);
        if (ours.Has(term) && !isReplaced) continue;
        names += term + "\t\t";
        for (std::size_t language = 0; language < theirs.names.size(); language++)
            names += '\t' + NameFor(term, kind, theirs, language, ours);
        names += '\n';
    }
    return names;
}

std::vector<std::string> NamesCutElsewhere() {
    TextSheet sheet;
    sheet.Read(ReadSheet(GameResManager::PackagedFile(kTexts)));
    std::vector<std::string> cut;
    for (const auto& [term, kind] : TermsInTables(GameResManager::PackagedFile)) {
        if (!sheet.Has(term)) continue;
        for (std::size_t language = 0; language < sheet.names.size(); language++) {
            const std::string text = TextOf(sheet, term, language), rest = Shorten(text, kind);
            if (LookOf(rest) != LookOf(text)) // missing signs alone don't count
                cut.push_back(Concat(term, ": \"", text, "\" becomes \"", rest, '"'));
        }
    }
    return cut;
}

}
