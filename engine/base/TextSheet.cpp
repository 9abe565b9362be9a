#include "engine/base/TextSheet.h"

#include "engine/base/Log.h"
#include "engine/base/Text.h"

#include <algorithm>
#include <set>

namespace engine {

namespace {

using Row = std::vector<std::string>;

constexpr std::size_t kFirstLanguage = 3; // its column
// Far more than a game has: a sheet can come from a stranger.
constexpr std::size_t kMostTexts = 1 << 19, kMostBytes = 5'000;

// Takes one row off the front. A field in quotes may hold separators, line breaks and doubled quotes.
Row TakeRow(std::string_view& text, char separator) {
    Row row(1);
    bool isQuoted = false;
    while (!text.empty()) {
        const char c = text.front();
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

bool IsHeader(const Row& row) {
    return row.size() >= kFirstLanguage && row[0] == "Key" && row[1] == "Type" &&
           (row[2] == "Desc" || row[2] == "Description");
}

}

std::string TextSheet::Read(std::string_view text, char separator) {
    const Row header = TakeRow(text, separator);
    if (!IsHeader(header)) return "Bad Spreadsheet Format.\nFirst columns should be 'Key', 'Type' and 'Desc'";
    TextSheet fresh;
    for (std::size_t i = kFirstLanguage; i < header.size(); i++) {
        const std::string_view column = header[i];
        const std::size_t bracket = column.find('[');
        fresh.names.emplace_back(Trim(column.substr(0, bracket)));
        fresh.codes.push_back(bracket == column.npos ? "" : ReplaceAll(column.substr(bracket + 1), "]", ""));
    }
    const std::size_t mostTerms = kMostTexts / header.size();
    while (!text.empty()) {
        Row row = TakeRow(text, separator);
        if (row[0].empty()) continue;
        if (fresh.terms.size() >= mostTerms) return "Too many texts";
        if (std::ranges::any_of(row, [](auto& field) { return field.size() > kMostBytes; }))
            return Concat("A text is too long: ", row[0].substr(0, 100));
        const std::string term = row[0];
        row.resize(header.size());
        row.erase(row.begin(), row.begin() + kFirstLanguage);
        for (std::string& translation : row) translation = ReplaceAll(translation, "\\n", "\n");
        fresh.terms[term] = std::move(row);
    }
    *this = std::move(fresh);
    return {};
}

std::string TextSheet::Letters(std::size_t language) const {
    std::set<std::string_view> letters;
    for (const auto& [term, texts] : terms) {
        const std::string_view text = *Find(term, language); // it is one of them
        std::size_t begin = 0;
        for (std::size_t end = 1; end <= text.size(); end++) {
            if (end < text.size() && IsWithinCharacter(text[end])) continue;
            letters.insert(text.substr(begin, end - begin));
            begin = end;
        }
    }
    std::string all;
    for (const std::string_view letter : letters) all += letter;
    return all;
}

void TextSheet::AddMissing(TextSheet&& other) {
    for (auto& [term, texts] : other.terms) {
        if (terms.contains(term)) continue;
        Row row;
        for (const std::string& name : names) {
            const std::size_t place = other.PlaceOf(name);
            row.push_back(place < other.names.size() ? texts[place] : "");
        }
        // In a language that only the other one has: Find takes the first text that there is.
        if (std::ranges::all_of(row, &std::string::empty)) row.push_back(*other.Find(term, 0));
        terms[term] = std::move(row);
    }
}

const std::string* TextSheet::Find(const std::string& term, std::size_t language) const {
    const auto found = terms.find(term);
    if (found == terms.end()) return nullptr;
    const Row& texts = found->second;
    if (language < texts.size() && !texts[language].empty()) return &texts[language];
    const auto first = std::ranges::find_if(texts, [](auto& text) { return !text.empty(); });
    static const std::string none;
    return first == texts.end() ? &none : &*first;
}

std::size_t TextSheet::PlaceOf(std::string_view language) const {
    return std::size_t(std::ranges::find(names, language) - names.begin());
}

}
