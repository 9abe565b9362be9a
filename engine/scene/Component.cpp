#include "engine/scene/Component.h"

#include "engine/base/Guard.h"
#include "engine/scene/Object.h"
#include "engine/scene/Task.h"
#include "engine/scene/World.h"

namespace engine {

// Made at the first call, since other files register their types before main begins.
static auto& RegisteredTypes() {
    static std::map<std::string_view, const ComponentType*> types;
    return types;
}

bool detail::RegisterComponent(const char* name, const ComponentType& type) {
    const bool isNew = RegisteredTypes().emplace(name, &type).second;
    if (!isNew) throw Fault(std::string("two components are called ") + name); // the program doesn't start
    return true;
}

const ComponentType* FindComponentType(std::string_view name) {
    const auto found = RegisteredTypes().find(name);
    return found == RegisteredTypes().end() ? nullptr : found->second;
}

void Component::CallGuarded(void (Component::*callback)()) {
    RunGuarded(type->name, [&] { (this->*callback)(); });
}

void Component::AwakeIfDue() {
    if (isAwake || isEnding || !owner->IsActive()) return;
    isAwake = true;
    CallGuarded(&Component::OnAwake);
}

void Component::SetEnabled(bool enable) {
    isEnabled = enable;
    UpdateActive();
}

void Component::UpdateActive() {
    if (isEnding || !isAwake) return;
    if (!owner->IsActive()) StopTasksOf(*this);
    const bool shouldBeActive = isEnabled && owner->IsActive();
    if (shouldBeActive == isActive) return;
    isActive = shouldBeActive;
    if (!isActive) {
        CallGuarded(&Component::OnDisable);
        return;
    }
    if (!isScheduled) {
        isScheduled = true;
        World::Schedule(*this);
    }
    CallGuarded(&Component::OnEnable);
}

void Component::End() {
    if (isEnding) return;
    isEnding = true;
    if (isActive) {
        isActive = false;
        CallGuarded(&Component::OnDisable);
    }
    if (isAwake) CallGuarded(&Component::OnDestroy);
    CallGuarded(&Component::OnDetach);
    StopTasksOf(*this);
    Expire();
}

}
