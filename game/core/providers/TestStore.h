// For makers and tests: a store where everything is free.
#pragma once
#include "game/core/providers/StoreService.h"

namespace game {

enum class EPayment {
    Told,
    Refused,
    Untold // it was paid, but the game hears of it only when it asks again, as after a crash
};

class TestStore final : public StoreService {
public:
    static void Use(EPayment payment = EPayment::Told) { Provide(std::make_unique<TestStore>(payment)); }
    static void End() { Provide(nullptr); }

    explicit TestStore(EPayment payment) : payment(payment) {}
    bool IsAvailable() const override { return true; }
    void Purchase(const std::string& productId, bool isSubscription) override;
    void QueryPurchases(std::function<void()> done) override;
    void Finish(const StorePurchase& purchase) override;

private:
    static void Tell(const StorePurchase& purchase);

    EPayment payment;
    std::vector<StorePurchase> unfinished;
};

}
