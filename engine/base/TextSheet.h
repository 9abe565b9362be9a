// Texts by term, in every language. It may be read on any thread.
#pragma once
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace engine {

class TextSheet {
public:
    // Reads a row of column names "Key", "Type", "Desc" and the languages, each with its code
    // ("Chinese(Traditional) [zh-Hant]"), then a row for each term. Returns what is wrong, if anything; then
    // it stays as it was.
    std::string Read(std::string_view text, char separator = '\t');
    void AddMissing(TextSheet&& other); // the terms that only the other one has

    bool Has(const std::string& term) const { return terms.contains(term); }
    // In the language at that place of `names`, or else the first one that has it. Null: no such term.
    const std::string* Find(const std::string& term, std::size_t language) const;
    std::string Letters(std::size_t language) const; // of all its texts, each once; see Find
    std::size_t
    PlaceOf(std::string_view language) const; // by its name; beyond the last one when there is none

    std::vector<std::string> names, codes; // of its languages

private:
    std::unordered_map<std::string, std::vector<std::string>> terms;
};

}
