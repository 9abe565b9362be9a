// The base of all that others may still refer to after its end: objects, components, services. They keep a
// Handle, which reads as empty from the moment its target is destroyed. Main thread.
#pragma once
#include <cstdint>
#include <type_traits>
#include <utility>

namespace engine {

// One entity's for ever: its slot is used again, but with the next generation.
struct EntityId {
    std::uint32_t slot = 0, generation = 0; // slot 0 is nobody's
    constexpr bool operator==(const EntityId&) const = default;
};

class Entity {
public:
    Entity();
    virtual ~Entity();
    Entity(const Entity&) = delete;
    Entity& operator=(const Entity&) = delete;

    EntityId Id() const { return id; }
    bool IsAlive() const;
    // Empties every handle now. The memory stays valid until its owner frees it.
    void Expire();

    static Entity* Find(EntityId id); // null once it has expired

private:
    EntityId id;
};

template <class T> class Handle {
public:
    Handle() = default;
    Handle(std::nullptr_t) {}
    Handle(T& target) : id(static_cast<const Entity&>(target).Id()) {}
    Handle(T* target) {
        if (target) id = static_cast<const Entity&>(*target).Id();
    }
    template <class U>
        requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>)
    Handle(const Handle<U>& other) : id(other.Id()) {}

    T* Get() const { return static_cast<T*>(Entity::Find(id)); } // null when it is empty
    T* operator->() const { return Checked(); }                  // a fault when it is empty, like *
    T& operator*() const { return *Checked(); }
    explicit operator bool() const { return Entity::Find(id) != nullptr; }
    bool operator==(const Handle& other) const { return id == other.id; }
    EntityId Id() const { return id; }
    void Reset() { id = {}; }

private:
    T* Checked() const;
    EntityId id;
};

[[noreturn]] void ThrowEmptyHandle();

template <class T> T* Handle<T>::Checked() const {
    T* target = Get();
    if (!target) ThrowEmptyHandle();
    return target;
}

// A callback that does nothing once its owner is gone. Whatever is called later should be one of these:
//     button->onRefused = Guarded(this, &Panel::Explain);
template <class T, class R, class... A> auto Guarded(T* self, R (T::*method)(A...)) {
    return [target = Handle<T>(self), method](A... args) {
        if (T* alive = target.Get()) (alive->*method)(std::forward<A>(args)...);
    };
}
template <class T, class F>
    requires(!std::is_member_function_pointer_v<F>)
auto Guarded(T* owner, F function) {
    return [target = Handle<T>(owner), function = std::move(function)](auto&&... args) mutable {
        if (target) function(std::forward<decltype(args)>(args)...);
    };
}

}
