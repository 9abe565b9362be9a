// A list of listeners. Raising walks a snapshot, each listener guarded; one that is removed meanwhile is
// not called any more.
#pragma once
#include "engine/base/Entity.h"
#include "engine/base/Guard.h"

#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

namespace engine {

// Ends its subscription when destroyed; survives the event.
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
    std::shared_ptr<bool> active;
};

template <class... Args> class Event {
public:
    [[nodiscard]] Connection Add(std::function<void(Args...)> listener) {
        auto active = std::make_shared<bool>(true);
        Keep({active, {}, false, std::move(listener)});
        return Connection(active);
    }
    // Listens as long as `owner` lives.
    template <class T> void Connect(T* owner, std::function<void(Args...)> listener) {
        Keep({std::make_shared<bool>(true), Handle<Entity>(owner), true, std::move(listener)});
    }
    template <class T, class R, class... P> void Connect(T* owner, R (T::*method)(P...)) {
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
        auto snapshot = listeners;
        for (auto& listener : snapshot)
            if (listener->Listens()) RunGuarded("event listener", [&] { listener->call(args...); });
    }
    bool HasListeners() const {
        return std::any_of(listeners.begin(), listeners.end(), [](auto& l) { return l->Listens(); });
    }

private:
    struct Listener {
        std::shared_ptr<bool> active;
        Handle<Entity> owner;
        bool owned;
        std::function<void(Args...)> call;
        bool Listens() const { return *active && (!owned || owner); }
    };
    void Keep(Listener listener) {
        if (listeners.size() == listeners.capacity()) DropEnded(); // it may never be raised
        listeners.push_back(std::make_shared<Listener>(std::move(listener)));
    }
    void DropEnded() {
        std::erase_if(listeners, [](auto& listener) { return !listener->Listens(); });
    }
    std::vector<std::shared_ptr<Listener>> listeners;
};

}
