// A list of things that are given together. The same thing stands in it only once, with its number.
#pragma once
#include "common/records/CommonRecords.h"

#include <algorithm>

namespace game {

inline void AddTo(std::vector<Item>& items, const Item& added) {
    const auto same = std::ranges::find_if(
        items, [&](const Item& item) { return item.type == added.type && item.id == added.id; });
    if (same != items.end())
        same->num += added.num;
    else
        items.push_back(added);
}

}
