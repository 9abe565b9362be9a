// Behaviour of an object. Order of callbacks: OnAwake once, when the object is first active; OnEnable and
// OnDisable with each change; OnStart once before the first frame; OnUpdate and OnLateUpdate each frame;
// OnDestroy at the end. Each runs guarded. Keep them public: only overridden ones are called each frame.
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
    Vec3 point;
};

struct ComponentType {
    const char* name;
    std::unique_ptr<Component> (*create)();
    bool updates, lateUpdates;
    int order; // of updates among components: T::kUpdateOrder where it is defined, else 0
};

class Component : public Entity {
public:
    Object& Owner() const { return *owner; }
    const ComponentType& Type() const { return *type; }
    bool IsEnabled() const { return enabled; }
    void SetEnabled(bool enable);
    bool IsActive() const { return live; } // enabled, on an active object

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
    virtual void OnFocus(bool /*focused*/) {}
    virtual void OnQuit() {}
    virtual void VisitFields(FieldVisitor&) {}

private:
    friend class Object;
    friend class World;
    friend void Destroy(Component& component);
    void Awake();       // when its object is active for the first time
    void ApplyActive(); // calls OnEnable or OnDisable if that has changed
    void End();

    Object* owner = nullptr;
    const ComponentType* type = nullptr;
    bool enabled = true, awoken = false, live = false, started = false, scheduled = false, dying = false;
};

namespace detail {
template <class T> constexpr int UpdateOrderOf() {
    if constexpr (requires { T::kUpdateOrder; })
        return T::kUpdateOrder;
    else
        return 0;
}
void RegisterComponent(const ComponentType& type);
}

template <class T> const ComponentType& TypeOf(const char* name = nullptr) {
    static const ComponentType type{
        name ? name : typeid(T).name(), []() -> std::unique_ptr<Component> { return std::make_unique<T>(); },
        !std::is_same_v<decltype(&T::OnUpdate), decltype(&Component::OnUpdate)>,
        !std::is_same_v<decltype(&T::OnLateUpdate), decltype(&Component::OnLateUpdate)>,
        detail::UpdateOrderOf<T>()};
    return type;
}
const ComponentType* FindComponentType(std::string_view name);

// In a component's .cpp, inside its namespace: layouts can then name it.
#define REGISTER_COMPONENT(T)                                                                                \
    namespace {                                                                                              \
    const bool registered##T = (::engine::detail::RegisterComponent(::engine::TypeOf<T>(#T)), true);         \
    }

}
