// For makers and tests: a store where everything is free, and ends as wished.
#pragma once
#include "game/core/providers/StoreService.h"

#include <filesystem>
#include <thread>

namespace game {

enum class EPayment {
    Told,
    Refused,
    Cancelled, // by the player
    Late,      // it is told some seconds later
    Untold,    // it was paid, but the game hears of it only when it asks again
    Killed     // and the game ends at once
};

class TestStore final : public StoreService {
public:
    // One after another, then from the first again. From now on.
    static void Use(std::vector<EPayment> ends);
    static void Use(EPayment end = EPayment::Told) { Use(std::vector{end}); }
    // "paid,refused,cancelled,late,untold,killed", or "1" for paid ones. False when it says anything else.
    static bool Use(std::string_view ends);
    static void End() { Provide(nullptr); }

    explicit TestStore(std::vector<EPayment> ends);
    bool IsAvailable() const override { return true; }
    void Offer(const std::vector<StoreProduct>& products) override;
    void Purchase(const std::string& productId, bool isSubscription) override;
    void QueryPurchases(std::function<void()> done) override;
    void Finish(const StorePurchase& purchase) override;
    std::vector<GoogleReceiptData> Subscriptions() const override { return books.subscriptions; }

private:
    static void Tell(const StorePurchase& purchase);
    void Save() const;

    // A store forgets nothing when the game ends.
    struct Books {
        std::vector<StorePurchase> unfinished;
        std::vector<GoogleReceiptData> subscriptions;
        FIELDS(unfinished, subscriptions)
    };

    std::vector<EPayment> ends;
    std::size_t asked = 0;
    std::filesystem::path file;
    Books books;
    std::jthread late;
};

}
