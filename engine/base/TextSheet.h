// Texts by term, in every language: what a sheet of translations says. Localization holds the game's; other
// threads may read a sheet of their own.
#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace engine {

class TextSheet {
public:
    // The first row has the names of the columns: "Key", "Type", "Desc", then the languages with their codes,
    // such as "Chinese(Traditional) [zh-Hant]". The others have a term each. Returns what is wrong, if
    // anything; then this stays as it was.
    std::string Read(std::string_view text, char separator = '\t');
    void AddMissing(TextSheet&& other); // takes over the terms that only the other one has

    bool Has(const std::string& term) const { return terms.contains(term); }
    // In the language at that place of `names`, or else the first one that has it. Null: no such term.
    const std::string* Find(const std::string& term, std::size_t language) const;
    std::string Letters(std::size_t language) const; // of all texts that Find gives for it, each letter once
    // Of the language with this name; beyond the last one when there is none.
    std::size_t PlaceOf(std::string_view language) const;

    std::vector<std::string> names, codes; // of its languages

private:
    // Their texts, as in `names`; then perhaps one of a language that isn't there.
    std::unordered_map<std::string, std::vector<std::string>> terms;
};

}
