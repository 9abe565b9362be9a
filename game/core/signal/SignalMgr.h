// Joins features that don't know each other. Main thread.
//
//     subscription = SignalMgr::Subscribe(EGameEvent::CoinChanged, this, &TopBar::OnCoinChanged);
//     SignalMgr::Raise(EGameEvent::CoinChanged, true);
//
// The first listener settles a signal's argument types; others are a Fault.
#pragma once
#include "engine/base/Event.h"
#include "game/core/signal/GameEvent.h"

#include <typeinfo>

namespace game {

class SignalMgr {
public:
    // The listener leaves when the subscription is destroyed, or `owner` is.
    template <class T, class R, class... Args> [[nodiscard]] static engine::Subscription
    Subscribe(EGameEvent signal, T* owner, R (T::*method)(Args...)) {
        return Listeners<std::decay_t<Args>...>(signal).Add(engine::Guarded(owner, method));
    }
    template <class... Args> [[nodiscard]] static engine::Subscription
    Subscribe(EGameEvent signal, std::type_identity_t<std::function<void(Args...)>> call) {
        return Listeners<Args...>(signal).Add(std::move(call));
    }
    // Each is called at once, in the order of subscription.
    template <class... Args> static void Raise(EGameEvent signal, Args... args) {
        if (SlotOf(signal).type) Listeners<Args...>(signal).Raise(std::move(args)...);
    }

private:
    struct Slot {
        std::shared_ptr<void> listeners;
        const std::type_info* type = nullptr;
    };
    static Slot& SlotOf(EGameEvent signal);
    [[noreturn]] static void ThrowWrongType(EGameEvent signal, const std::type_info& settled);

    template <class... Args> static engine::Event<Args...>& Listeners(EGameEvent signal) {
        using Event = engine::Event<Args...>;
        Slot& slot = SlotOf(signal);
        if (!slot.type) slot = {std::make_shared<Event>(), &typeid(Event)};
        if (*slot.type != typeid(Event)) ThrowWrongType(signal, *slot.type);
        return *static_cast<Event*>(slot.listeners.get());
    }
};

}
