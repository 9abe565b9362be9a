// Texts that players type and others read.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

std::size_t CountCharacters(std::string_view text); // as readers see them: "é", a flag or a family is one
std::string FoldCase(std::string_view text);        // equal for texts that differ only in case

// Replaces each of `words` by stars, but not in the middle of others.
std::string HideWords(std::string_view text, const std::vector<std::string>& words);

// One line without control characters, or marks that turn the direction of what follows.
std::string OneLine(std::string_view text);

}
