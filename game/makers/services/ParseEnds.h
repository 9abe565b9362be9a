// For the test services, whose requests end as makers wish: reads a list such as "paid,refused,late".
#pragma once
#include "engine/base/Guard.h"
#include "engine/base/Text.h"

#include <map>
#include <optional>
#include <string_view>
#include <vector>

namespace game {

// Nothing when one of the words isn't in `meanings`; an empty text has one, the empty word.
template <class End> std::optional<std::vector<End>>
ParseEnds(std::string_view text, const std::map<std::string_view, End>& meanings) {
    std::vector<End> ends;
    for (const std::string& word : engine::Split(text, ",")) {
        const auto meaning = meanings.find(word);
        if (meaning == meanings.end()) return {};
        ends.push_back(meaning->second);
    }
    return ends;
}

// How a request ends after so many others. After the last end comes the first one again.
template <class End> End EndAfter(std::size_t others, const std::vector<End>& ends) {
    if (ends.empty()) throw engine::Fault("Requests need one end at least");
    return ends[others % ends.size()];
}

}
