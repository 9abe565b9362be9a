// For what layouts are sure to have. If it is missing, these throw an exception that names it.
#pragma once
#include "engine/scene/Object.h"

#include <typeinfo>

namespace game {

engine::Object& NeedChild(const engine::Object& object, std::string_view path); // as Object::Find looks
engine::Object& NeedDeep(const engine::Object& object, std::string_view name);  // as Object::FindDeep looks
[[noreturn]] void ThrowMissingInside(const engine::Object& object, const std::type_info& type);
// The first such component on the object or below it. Inactive children are only looked into when asked for.
template <class T> T& NeedInside(const engine::Object& object, bool includeInactive = false) {
    if (T* found = object.GetInChildren<T>(includeInactive)) return *found;
    ThrowMissingInside(object, typeid(T));
}
// A new copy of a layout that every package of the game has.
engine::Object& NeedNew(std::string_view layout, engine::Object& parent);

}
