// The base of whatever an object does or shows. A component belongs to one object, and is told in this order:
//     OnAwake                   once, when its object is active for the first time
//     OnEnable, OnDisable       whenever it becomes active, or stops being so
//     OnStart                   once, before its first frame
//     OnUpdate, OnLateUpdate    in each frame in which it is active
//     OnDestroy                 at the end, if it ever awoke
// What throws ends only that call. Override these functions as public ones: only overridden ones are called
// in each frame, and TypeOf has to see which are.
#pragma once
#include "engine/base/Entity.h"
#include "engine/base/Fields.h"

#include <memory>
#include <string_view>
#include <typeinfo>

namespace engine {

class Component;
class Object;

struct Collision {
    Object& other;
    Vec3 point; // in the world
};

struct ComponentType {
    const char* name; // its class, for messages
    std::unique_ptr<Component> (*create)();
    bool updates, lateUpdates; // whether it overrides OnUpdate and OnLateUpdate
    int order; // lower ones are updated first: T::kUpdateOrder where the class defines it, else 0
};

class Component : public Entity {
public:
    Object& Owner() const { return *owner; }
    const ComponentType& Type() const { return *type; }
    bool IsEnabled() const { return isEnabled; }
    void SetEnabled(bool enable);
    bool IsActive() const { return isActive; } // enabled, on an active object

    virtual void OnAttach() {}   // when added, also to an object that isn't active yet
    virtual void OnTreeMove() {} // its object has another parent, or another place among the siblings
    virtual void OnAwake() {}
    virtual void OnEnable() {}
    virtual void OnStart() {}
    virtual void OnUpdate() {}
    virtual void OnLateUpdate() {}
    // Physics: on the objects of bodies and lone colliders. Contacts come before the step ends.
    virtual void OnFixedUpdate() {} // before each physics step; only beside a RigidBody
    virtual void OnCollisionEnter(const Collision&) {}
    virtual void OnTriggerEnter(Object& /*other*/) {}
    virtual void OnDisable() {}
    virtual void OnDestroy() {}
    virtual void OnDetach() {} // the last, also for one that never awoke
    virtual void OnApplicationPause(bool /*paused*/) {}
    virtual void OnFocus(bool /*focused*/) {} // the program's window has got the keyboard, or lost it
    virtual void OnQuit() {}
    virtual void VisitFields(FieldVisitor&) {} // what layouts can set, always all; see COMPONENT_FIELDS

private:
    friend class Object;
    friend class World;
    friend void Destroy(Component& component);
    void CallGuarded(void (Component::*callback)());
    void AwakeIfDue();
    void UpdateActive(); // calls OnEnable or OnDisable if that has changed
    void End();

    Object* owner = nullptr; // both are set by Object::Add, before any callback
    const ComponentType* type = nullptr;
    bool isEnabled = true;    // as its user wants it
    bool isActive = false;    // as it has been told
    bool isAwake = false;     // OnAwake was called
    bool isScheduled = false; // OnStart is due or was called; see World
    bool isEnding = false;
};

namespace detail {
template <class T> constexpr int UpdateOrderOf() {
    if constexpr (requires { T::kUpdateOrder; })
        return T::kUpdateOrder;
    else
        return 0;
}
bool RegisterComponent(const char* name, const ComponentType& type); // always true, for the constant below
}

// There is one for each class. The first call gives its name: before main, that is REGISTER_COMPONENT.
template <class T> const ComponentType& TypeOf(const char* name = nullptr) {
    static const ComponentType type{
        name ? name : typeid(T).name(), []() -> std::unique_ptr<Component> { return std::make_unique<T>(); },
        !std::is_same_v<decltype(&T::OnUpdate), decltype(&Component::OnUpdate)>,
        !std::is_same_v<decltype(&T::OnLateUpdate), decltype(&Component::OnLateUpdate)>,
        detail::UpdateOrderOf<T>()};
    return type;
}
const ComponentType* FindComponentType(std::string_view name); // of an element in layouts; null if none

// In a component's .cpp, inside its namespace: layouts can then name it.
#define REGISTER_COMPONENT(T)                                                                                \
    namespace {                                                                                              \
    const bool registered##T = ::engine::detail::RegisterComponent(#T, ::engine::TypeOf<T>(#T));             \
    }

}
