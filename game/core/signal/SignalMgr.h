// Joins features that don't know each other. Main thread.
//
//     subscription = SignalMgr::Subscribe<EGameEvent::CoinChanged>(this, &TopBar::OnCoinChanged);
//     SignalMgr::Raise<EGameEvent::CoinChanged>(true);
#pragma once
#include "engine/base/Event.h"
#include "game/core/signal/GameEvent.h"

namespace game {

class SignalMgr {
public:
    // The listener leaves when the subscription is destroyed, or `owner` is.
    template <EGameEvent signal, class T, class R, class... Args>
    [[nodiscard]] static engine::Connection Subscribe(T* owner, R (T::*method)(Args...)) {
        return EventOf<signal>().Add(engine::Guarded(owner, method));
    }
    template <EGameEvent signal>
    [[nodiscard]] static engine::Connection Subscribe(std::function<typename SignalType<signal>::Call> call) {
        return EventOf<signal>().Add(std::move(call));
    }
    // Each is called at once, in the order of subscription.
    template <EGameEvent signal, class... Args> static void Raise(Args&&... args) {
        EventOf<signal>().Raise(std::forward<Args>(args)...);
    }

private:
    template <class> struct Typed;
    template <class... Args> struct Typed<void(Args...)> {
        using Event = engine::Event<Args...>;
    };
    template <EGameEvent signal> static auto& EventOf() {
        static auto& event = *new typename Typed<typename SignalType<signal>::Call>::Event; // outlives all
        return event;
    }
};

// Several that are kept, and dropped, together.
class Subscriptions {
public:
    template <EGameEvent signal, class T, class R, class... Args>
    void Add(T* owner, R (T::*method)(Args...)) {
        all.push_back(SignalMgr::Subscribe<signal>(owner, method));
    }
    void Clear() { all.clear(); }

private:
    std::vector<engine::Connection> all;
};

}
