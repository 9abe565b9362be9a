#include "game/core/util/Extensions.h"

namespace game {

void detail::AppendItem(std::string& out, const std::optional<std::string>& text, std::string_view split) {
    if (text) {
        out.append(*text).append(split);
    } else {
        out += "[NULL],";
    }
}

std::string detail::FinishLongString(std::string text, std::string_view split, std::size_t count,
                                     bool needLen) {
    text.resize(text.find_last_not_of(split) + 1); // npos + 1 is 0: nothing is left
    return needLen ? engine::Concat('<', count, '|', text, '>') : text;
}

}
