// Texts that players type, for all others to read.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

std::size_t CountCharacters(std::string_view text); // as readers see them: "é", a flag or a family is one
std::string FoldCase(std::string_view text);        // the same for texts that differ only in it

// Writes stars in place of each of `words`. Those of an alphabet count only as whole words.
std::string HideWords(std::string_view text, const std::vector<std::string>& words);

// One line without control characters, or marks that turn the direction of what follows.
std::string OneLine(std::string_view text);

}
