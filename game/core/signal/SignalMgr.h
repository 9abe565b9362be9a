// Joins features that don't know each other. Main thread.
//
//     subscription = SignalMgr::Subscribe(EGameEvent::CoinChanged, this, &TopBar::OnCoinChanged);
//     SignalMgr::Raise(EGameEvent::CoinChanged, true);
//
// While a signal has listeners, other arguments than theirs are a Fault.
#pragma once
#include "engine/base/Event.h"
#include "game/core/signal/GameEvent.h"

namespace game {

class SignalMgr {
public:
    // The listener leaves when the subscription is destroyed, or `owner` is.
    template <class T, class R, class... Args> [[nodiscard]] static engine::Subscription
    Subscribe(EGameEvent signal, T* owner, R (T::*method)(Args...)) {
        return Listeners<std::decay_t<Args>...>(signal)->event.Add(engine::Guarded(owner, method));
    }
    template <class... Args> [[nodiscard]] static engine::Subscription
    Subscribe(EGameEvent signal, std::type_identity_t<std::function<void(Args...)>> call) {
        return Listeners<Args...>(signal)->event.Add(std::move(call));
    }
    // Each is called at once, in the order of subscription.
    template <class... Args> static void Raise(EGameEvent signal, Args... args) {
        if (const auto& slot = SlotOf(signal); slot && slot->IsUsed())
            Listeners<Args...>(signal)->event.Raise(std::move(args)...);
    }

private:
    struct Slot {
        virtual ~Slot() = default;
        virtual bool IsUsed() const = 0;
    };
    template <class... Args> struct SlotFor final : Slot {
        engine::Event<Args...> event;
        bool IsUsed() const override { return event.HasListeners(); }
    };
    static std::shared_ptr<Slot>& SlotOf(EGameEvent signal);
    [[noreturn]] static void ThrowWrongType(EGameEvent signal);

    template <class... Args> static std::shared_ptr<SlotFor<Args...>> Listeners(EGameEvent signal) {
        std::shared_ptr<Slot>& slot = SlotOf(signal);
        if (!slot || !slot->IsUsed()) slot = std::make_shared<SlotFor<Args...>>();
        auto listeners = std::dynamic_pointer_cast<SlotFor<Args...>>(slot);
        if (!listeners) ThrowWrongType(signal);
        return listeners;
    }
};

}
