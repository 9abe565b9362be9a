#include "engine/base/Localization.h"

#include "engine/base/Culture.h"
#include "engine/base/Log.h"
#include "engine/base/TextSheet.h"

#include <set>

namespace engine::Localization {

Event<> changed;

namespace {
TextSheet sheet;
std::string language;
std::set<std::string> missing; // already logged
}

std::string Import(std::string_view text, char separator) {
    TextSheet fresh;
    if (std::string fault = fresh.Read(text, separator); !fault.empty()) return fault;
    fresh.AddMissing(std::move(sheet));
    sheet = std::move(fresh);
    missing.clear();
    changed.Raise();
    return {};
}

void Clear() {
    sheet = {};
    missing.clear();
}

const std::string& Get(const std::string& term) {
    if (const std::string* text = sheet.Find(term, sheet.PlaceOf(language))) return *text;
    const auto [unknown, isNew] = missing.insert(term);
    if (isNew && !sheet.names.empty()) LogWarning("No text for the term ", term);
    return *unknown;
}

bool Has(const std::string& term) { return sheet.Has(term); }

std::string Letters() { return sheet.Letters(sheet.PlaceOf(language)); }

std::vector<std::string> Languages() { return sheet.names; }

const std::string& Language() { return language; }

std::string LanguageCode() {
    const std::size_t at = sheet.PlaceOf(language);
    return at < sheet.codes.size() ? sheet.codes[at] : "";
}

void SetLanguage(std::string_view name) {
    if (language == name) return;
    language = name;
    changed.Raise();
}

std::string DeviceLanguage() {
    if (sheet.names.empty()) return {};
    return sheet.names[Culture::BestMatch(Culture::DeviceLanguage(), sheet.codes)];
}

}
