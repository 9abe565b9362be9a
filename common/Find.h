// Searches that give a pointer, which is null when nothing is found.
#pragma once
#include <algorithm>
#include <functional>

namespace game {

// The first item whose `field` is `value`: FindBy(friends, userId, &PlayerInfo::userId).
template <class Items, class Value, class Field> auto* FindBy(Items& items, const Value& value, Field field) {
    auto found = std::ranges::find(items, value, field);
    return found == std::ranges::end(items) ? nullptr : &*found;
}

// What a map has for the key.
template <class Map> auto* FindIn(Map& map, const typename Map::key_type& key) {
    auto found = map.find(key);
    return found == map.end() ? nullptr : &found->second;
}

// For a list that comes anew while the player looks at it. Items that were in it before, in `seen`, keep
// their order, so that nothing moves under a finger; new ones follow. The field `id` tells which are the
// same.
template <class Items, class Field> void KeepOrder(Items& items, const Items& seen, Field id) {
    const auto placeInSeen = [&](const auto& item) {
        return std::ranges::find(seen, std::invoke(id, item), id) - std::ranges::begin(seen);
    };
    std::ranges::stable_sort(items, {}, placeInSeen);
}

}
