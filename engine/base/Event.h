// Something that happens, and who is told of it:
//     Event<int> changed;
//     changed.Connect(this, &Panel::Show);                      // as long as this panel lives
//     Connection connection = changed.Add([](int value) { … }); // as long as the connection is kept
//     changed.Raise(7);
// Who stops listening meanwhile isn't called any more; who begins only hears the next one. What a listener
// throws is logged, and the others are called all the same.
#pragma once
#include "engine/base/Entity.h"
#include "engine/base/Guard.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

namespace engine {

// Its listener is called until it is destroyed or reset. It may outlive the event.
class Connection {
public:
    Connection() = default;
    explicit Connection(std::shared_ptr<bool> active) : active(std::move(active)) {}
    Connection(Connection&&) = default;
    Connection& operator=(Connection&& other) noexcept {
        Reset();
        active = std::move(other.active);
        return *this;
    }
    ~Connection() { Reset(); }
    void Reset() {
        if (active) *active = false;
        active.reset();
    }

private:
    std::shared_ptr<bool> active; // shared with the listener
};

template <class... Args> class Event {
public:
    [[nodiscard]] Connection Add(std::function<void(Args...)> listener) {
        auto active = std::make_shared<bool>(true);
        Keep({active, std::nullopt, std::move(listener)});
        return Connection(active);
    }
    // Listens as long as `owner` lives.
    template <class T> void Connect(T* owner, std::function<void(Args...)> listener) {
        Keep({std::make_shared<bool>(true), Handle<Entity>(owner), std::move(listener)});
    }
    template <class T, class R, class... P> void Connect(T* owner, R (T::*method)(P...)) {
        // It is called only while the owner lives.
        Connect(owner, std::function<void(Args...)>([owner, method](Args... args) {
                    if constexpr (sizeof...(P) == 0)
                        (owner->*method)();
                    else
                        (owner->*method)(args...);
                }));
    }
    void Clear() {
        for (auto& listener : listeners) *listener->active = false;
        listeners.clear();
    }
    void Raise(Args... args) {
        DropEnded();
        if (listeners.empty()) return;
        const auto present = listeners; // a listener may add some, or clear them all
        for (const auto& listener : present)
            if (listener->Listens()) RunGuarded("event listener", [&] { listener->call(args...); });
    }
    bool HasListeners() const {
        return std::ranges::any_of(listeners, [](auto& listener) { return listener->Listens(); });
    }

private:
    struct Listener {
        std::shared_ptr<bool> active;
        std::optional<Handle<Entity>> owner; // of those that end with one
        std::function<void(Args...)> call;
        bool Listens() const { return *active && (!owner || owner->Get()); }
    };
    void Keep(Listener listener) {
        if (listeners.size() == listeners.capacity()) DropEnded(); // before it grows: it may never be raised
        listeners.push_back(std::make_shared<Listener>(std::move(listener)));
    }
    void DropEnded() {
        std::erase_if(listeners, [](auto& listener) { return !listener->Listens(); });
    }
    std::vector<std::shared_ptr<Listener>> listeners;
};

}
