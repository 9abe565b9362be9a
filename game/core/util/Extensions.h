// Small helpers for lists and callbacks.
#pragma once
#include "engine/base/Log.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace game {

namespace detail {
void AppendItem(std::string& out, const std::optional<std::string>& text, std::string_view split);
std::string FinishLongString(std::string text, std::string_view split, std::size_t count, bool needLen);
}

// Joins the items: "1 2 3" by a blank, or "<3|1,2,3>" by a comma and with their number. An empty optional
// reads "[NULL],", whatever separates the others. Separators at the end are left out, even an item's own.
template <class T>
std::string ToLongString(const std::vector<T>& list, std::string_view split, bool needLen = false) {
    std::string text;
    for (const T& item : list) {
        if constexpr (std::is_same_v<T, std::optional<std::string>>) {
            detail::AppendItem(text, item, split);
        } else {
            detail::AppendItem(text, engine::Concat(item), split);
        }
    }
    return detail::FinishLongString(std::move(text), split, list.size(), needLen);
}

// Calls the callback unless it is empty.
template <class F, class... A> void InvokeIfNotNull(const F& callback, A&&... arguments) {
    if (callback) callback(std::forward<A>(arguments)...);
}

}
