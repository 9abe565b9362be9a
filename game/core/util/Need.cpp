/*
 * Turns failed lookups into exceptions that name the owner and what it lacks. NeedChild, NeedDeep
 * and NeedNew pass the pointer they found through OrThrow, which gives a reference, so their
 * callers need no null check.
 */
#include "game/core/util/Need.h"

#include "engine/base/Log.h"
#include "engine/base/TypeName.h"
#include "engine/scene/Layout.h"
#include "game/core/log/GameException.h"

using namespace engine;

namespace game {

static Object& OrThrow(Object* found, const std::string& owner, std::string_view missing) {
    if (!found) throw GameException(Concat(owner, " misses its \"", missing, '"'));
    return *found;
}

Object& NeedChild(const Object& object, std::string_view path) {
    return OrThrow(object.Find(path), object.name, path);
}
Object& NeedDeep(const Object& object, std::string_view name) {
    return OrThrow(object.FindDeep(name), object.name, name);
}
Object& NeedNew(std::string_view layout, Object& parent) {
    // No object is at fault when a layout is missing, so the message names the package as the
    // owner.
    return OrThrow(Instantiate(layout, &parent), "The package", layout);
}
void ThrowMissingInside(const Object& object, const std::type_info& type) {
    throw GameException(Concat(object.name, " misses its ", SimpleTypeName(type)));
}

}
