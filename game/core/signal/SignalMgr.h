// Raises signals and calls their listeners, so that features needn't know each other. Main thread only.
//
//     subscription = SignalMgr::Subscribe<EGameEvent::CoinChanged>(this, &TopBar::OnCoinChanged);
//     SignalMgr::Raise<EGameEvent::CoinChanged>(true);
#pragma once
#include "engine/base/Event.h"
#include "game/core/signal/GameEvent.h"

namespace game {

class SignalMgr {
public:
    // The method is called until the subscription is destroyed, or `owner` is.
    template <EGameEvent signal, class T, class R, class... Args>
    [[nodiscard]] static engine::Connection Subscribe(T* owner, R (T::*method)(Args...)) {
        return EventOf<signal>().Add(engine::Guarded(owner, method));
    }
    template <EGameEvent signal>
    [[nodiscard]] static engine::Connection Subscribe(std::function<typename SignalType<signal>::Call> call) {
        return EventOf<signal>().Add(std::move(call));
    }
    // Calls all who have subscribed, in the order in which they did, before it returns.
    template <EGameEvent signal, class... Args> static void Raise(Args&&... args) {
        EventOf<signal>().Raise(std::forward<Args>(args)...);
    }

private:
    template <class> struct Typed;
    template <class... Args> struct Typed<void(Args...)> {
        using Event = engine::Event<Args...>;
    };
    template <EGameEvent signal> static auto& EventOf() {
        using Event = typename Typed<typename SignalType<signal>::Call>::Event;
        static Event& event = *new Event; // never freed: it outlives all who use it
        return event;
    }
};

// Subscriptions of one owner, which end together.
class Subscriptions {
public:
    template <EGameEvent... signals, class T, class R, class... Args>
    void Add(T* owner, R (T::*method)(Args...)) {
        (all.push_back(SignalMgr::Subscribe<signals>(owner, method)), ...);
    }
    void Clear() { all.clear(); }

private:
    std::vector<engine::Connection> all;
};

}
