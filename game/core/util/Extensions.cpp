/*
 * Joins texts for the log by adding the separator after each and trimming the end.
 */
#include "game/core/util/Extensions.h"

namespace game {

std::string ToLongString(const std::vector<std::optional<std::string>>& texts, std::string_view split,
                         bool needLen) {
    std::string joined;
    for (const auto& text : texts) {
        if (text)
            joined.append(*text).append(split);
        else
            joined += "[NULL],";
    }
    // The separator counts as a set of characters here: with ", " the end of "a, b, " is cut to
    // "a, b".
    joined.resize(joined.find_last_not_of(split) + 1); // npos + 1 is 0: nothing is left
    return needLen ? engine::Concat('<', texts.size(), '|', joined, '>') : joined;
}

}
