// How the log writes lists, and a shorter way to call what may be empty.
#pragma once
#include "engine/base/Concat.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace game {

// Joins the items: "1 2 3" by a blank, or "<3|1,2,3>" by a comma and with their number. An empty optional
// reads "[NULL],", whatever separates the others. Separators at the end are left out, even an item's own.
std::string ToLongString(const std::vector<std::optional<std::string>>& texts, std::string_view split,
                         bool needLen = false);
template <class T>
std::string ToLongString(const std::vector<T>& list, std::string_view split, bool needLen = false) {
    std::vector<std::optional<std::string>> texts;
    for (const T& item : list) texts.push_back(engine::Concat(item));
    return ToLongString(texts, split, needLen);
}

// Calls the callback unless it is empty.
template <class F, class... A> void InvokeIfNotNull(const F& callback, A&&... arguments) {
    if (callback) callback(std::forward<A>(arguments)...);
}

}
