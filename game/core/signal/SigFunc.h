// A signal that asks its listeners for a value. When several answer, the last one counts.
//
//     using PriceWanted = SigFunc<EGameEvent::RefreshShopInfo, int, std::string>;
//     subscription = PriceWanted::Subscribe([](const std::string& name) { return PriceOf(name); });
//     const int price = PriceWanted::RaiseRet("chest"); // 0 when nobody listens
//
// Write the `using` once, for both sides: with other types, it is another question.
#pragma once
#include "engine/base/Event.h"
#include "game/core/signal/GameEvent.h"

namespace game {

template <EGameEvent signal, class T, class... Args> class SigFunc {
public:
    [[nodiscard]] static engine::Connection Subscribe(std::function<T(Args...)> listener) {
        return Listeners().Add(
            [listener = std::move(listener)](T& answer, Args... args) { answer = listener(args...); });
    }
    static T RaiseRet(Args... args) {
        T answer{};
        Listeners().Raise(answer, args...);
        return answer;
    }

private:
    static engine::Event<T&, Args...>& Listeners() {
        static auto& listeners = *new engine::Event<T&, Args...>; // never freed: it outlives all who use it
        return listeners;
    }
};

}
