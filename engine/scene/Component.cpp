#include "engine/scene/Component.h"

#include "engine/base/Guard.h"
#include "engine/scene/Object.h"
#include "engine/scene/Task.h"
#include "engine/scene/World.h"

namespace engine {

namespace {
std::map<std::string, const ComponentType*, std::less<>>& Registry() {
    static std::map<std::string, const ComponentType*, std::less<>> types;
    return types;
}
}

void detail::RegisterComponent(const ComponentType& type) { Registry()[type.name] = &type; }

const ComponentType* FindComponentType(std::string_view name) {
    auto found = Registry().find(name);
    return found == Registry().end() ? nullptr : found->second;
}

void Component::SetEnabled(bool enable) {
    enabled = enable;
    ApplyActive();
}

void Component::Awake() {
    if (awoken || dying || !owner->IsActive()) return;
    awoken = true;
    RunGuarded(type->name, [this] { OnAwake(); });
}

void Component::ApplyActive() {
    if (dying || !awoken) return;
    if (!owner->IsActive()) StopTasksOf(*this);
    bool wanted = enabled && owner->IsActive();
    if (wanted == live) return;
    live = wanted;
    if (live && !scheduled) {
        scheduled = true;
        World::Schedule(*this);
    }
    RunGuarded(type->name, [this] { live ? OnEnable() : OnDisable(); });
}

void Component::End() {
    if (dying) return;
    dying = true;
    if (live) {
        live = false;
        RunGuarded(type->name, [this] { OnDisable(); });
    }
    if (awoken) RunGuarded(type->name, [this] { OnDestroy(); });
    RunGuarded(type->name, [this] { OnDetach(); });
    StopTasksOf(*this);
    Expire();
}

}
