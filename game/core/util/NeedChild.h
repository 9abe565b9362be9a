// For what the layout of an object is sure to have. If it is missing, these throw a fault that names it.
#pragma once
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/TypeName.h"
#include "engine/scene/Object.h"

namespace game {

// A child, or a path such as "panel/value".
inline engine::Object& NeedChild(const engine::Object& object, std::string_view path) {
    engine::Object* child = object.Find(path);
    if (!child) throw engine::Fault(engine::Concat(object.name, " has no child ", path));
    return *child;
}

// The first such component on the object or below it. Inactive children are only looked into when asked for.
template <class T> T& NeedInChildren(const engine::Object& object, bool includeInactive = false) {
    T* found = object.GetInChildren<T>(includeInactive);
    if (!found) throw engine::Fault(engine::Concat(object.name, " has no ", engine::SimpleTypeName<T>()));
    return *found;
}

}
