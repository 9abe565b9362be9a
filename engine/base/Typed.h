// Texts that players type and others read, such as names and messages: how long they are, what they look like
// to others, and what must be left out.
#pragma once
#include <string>
#include <string_view>
#include <vector>

namespace engine {

std::size_t CountCharacters(std::string_view text); // as readers see them: "é", a flag or a family is one
std::string FoldCase(std::string_view text);        // equal for texts that differ only in case
// Equal for texts that look alike: letters of other alphabets, spaces and signs make no difference. It is
// not meant to be read, and empty for a text without letters.
std::string LookOf(std::string_view text);
std::string PlainLookOf(std::string_view text); // also equal where only accents or small capitals differ
std::vector<std::string> WordsOf(std::string_view text); // parted by spaces and signs: "GM_Tom" has two

// Replaces each of `words` by stars, but not in the middle of others.
std::string HideWords(std::string_view text, const std::vector<std::string>& words);

// One line without control characters, marks that turn the direction of what follows, or more marks on a
// letter than any language writes.
std::string OneLine(std::string_view text);
// With the letters and spaces of a plain keyboard, and no spaces around it: " ＩＤ：７" gives "ID:7".
std::string ToPlainLetters(std::string_view text);

}
