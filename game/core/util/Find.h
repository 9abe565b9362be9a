#pragma once
#include <algorithm>
#include <functional>

namespace game {

// The first item whose `field` is `value`, or null.
template <class Items, class Value, class Field> auto* FindBy(Items& items, const Value& value, Field field) {
    auto found = std::ranges::find(items, value, field);
    return found == std::ranges::end(items) ? nullptr : &*found;
}

// What was seen keeps its order, so that nothing moves under a finger; the others follow.
template <class Items, class Field> void KeepOrder(Items& items, const Items& seen, Field id) {
    std::ranges::stable_sort(items, {}, [&](const auto& item) {
        return std::ranges::find(seen, std::invoke(id, item), id) - std::ranges::begin(seen);
    });
}

// What a map has for the key, or null.
template <class Map> auto* FindIn(Map& map, const typename Map::key_type& key) {
    auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

}
