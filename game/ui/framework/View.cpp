#include "game/ui/framework/View.h"

#include "engine/base/Log.h"
#include "engine/base/TypeName.h"
#include "game/core/log/GameException.h"

using namespace engine;

namespace game {

namespace {

std::string Describe(const char* path, const std::type_info& type) {
    return Concat(SimpleTypeName(type), " \"", path, '"');
}

// Not inside other views, which have parts of their own.
Object* FindBelow(const Object& object, std::string_view name) {
    for (auto& child : object.Children()) {
        if (child->name == name) return child.get();
        Object* found = child->Get<View>() ? nullptr : FindBelow(*child, name);
        if (found) return found;
    }
    return nullptr;
}

}

Object* View::FindPartObject(std::string_view path) const {
    if (path == ".") return &Owner();
    const std::size_t slash = path.find('/');
    Object* first = FindBelow(Owner(), path.substr(0, slash));
    if (!first || slash == path.npos) return first;
    return first->Find(path.substr(slash + 1));
}

std::vector<std::string> View::MissingParts() const {
    std::vector<std::string> missing;
    for (const PartInfo& part : parts)
        if (!part.isOptional && !part.isThere()) missing.push_back(Describe(part.path, part.type));
    return missing;
}

void View::OnAwake() {
    for (const PartInfo& part : parts)
        if (part.connect) part.connect();
    OnCreate();
}

void View::ThrowMissing(const char* path, const std::type_info& type) const {
    throw GameException(Concat(Type().name, " misses its ", Describe(path, type)));
}

}
