#include "engine/base/Localization.h"

#include "engine/base/Culture.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"

#include <set>

namespace engine::Localization {

Event<> changed;

namespace {

using Row = std::vector<std::string>;

struct Sheet {
    std::vector<std::string> names, codes;
    std::unordered_map<std::string, Row> terms; // a text for each language
};

Sheet sheet;
std::string language;
std::set<std::string> missing; // already logged

constexpr std::size_t kFirstLanguage = 3;

// Takes one row off the front. A field in quotes may hold separators, line breaks and doubled quotes.
Row TakeRow(std::string_view& text, char separator) {
    Row row(1);
    bool isQuoted = false;
    while (!text.empty()) {
        char c = text.front();
        text.remove_prefix(1);
        if (isQuoted) {
            if (c != '"') {
                row.back() += c;
            } else if (text.starts_with('"')) {
                row.back() += c;
                text.remove_prefix(1);
            } else {
                isQuoted = false;
            }
        } else if (c == '"' && row.back().empty()) {
            isQuoted = true;
        } else if (c == separator) {
            row.emplace_back();
        } else if (c == '\n') {
            break;
        } else if (c != '\r') {
            row.back() += c;
        }
    }
    return row;
}

}

std::string Import(std::string_view text, char separator) {
    Row header = TakeRow(text, separator);
    if (header.size() < kFirstLanguage || header[0] != "Key" || header[1] != "Type" ||
        (header[2] != "Desc" && header[2] != "Description"))
        return "Bad Spreadsheet Format.\nFirst columns should be 'Key', 'Type' and 'Desc'";
    Sheet fresh;
    for (std::size_t i = kFirstLanguage; i < header.size(); i++) {
        std::size_t code = std::min(header[i].find('['), header[i].size());
        fresh.names.emplace_back(Trim(std::string_view(header[i]).substr(0, code)));
        fresh.codes.push_back(ReplaceAll(header[i].substr(std::min(code + 1, header[i].size())), "]", ""));
    }
    while (!text.empty()) {
        Row row = TakeRow(text, separator);
        if (row[0].empty()) continue;
        std::string term = row[0];
        row.resize(header.size());
        row.erase(row.begin(), row.begin() + kFirstLanguage);
        for (std::string& translation : row) translation = ReplaceAll(translation, "\\n", "\n");
        fresh.terms[term] = std::move(row);
    }
    if (fresh.names == sheet.names) fresh.terms.merge(sheet.terms);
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
    auto found = sheet.terms.find(term);
    if (found == sheet.terms.end()) {
        const auto [unknown, isNew] = missing.insert(term);
        if (isNew && !sheet.names.empty()) LogWarning("No text for the term ", term);
        return *unknown;
    }
    const Row& texts = found->second;
    auto at = std::size_t(std::find(sheet.names.begin(), sheet.names.end(), language) - sheet.names.begin());
    if (at < texts.size() && !texts[at].empty()) return texts[at];
    auto first = std::find_if(texts.begin(), texts.end(), [](auto& text) { return !text.empty(); });
    static const std::string none;
    return first == texts.end() ? none : *first;
}

bool Has(const std::string& term) { return sheet.terms.contains(term); }

std::vector<std::string> Languages() { return sheet.names; }

const std::string& Language() { return language; }

std::string LanguageCode() {
    auto at = std::size_t(std::find(sheet.names.begin(), sheet.names.end(), language) - sheet.names.begin());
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
