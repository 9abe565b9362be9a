// The app store, where players pay with real money. A port brings it; the desktop has none.
#pragma once
#include "common/records/PurchaseRecords.h"
#include "engine/base/Event.h"
#include "game/core/providers/Provided.h"

namespace game {

struct StorePurchase {
    std::string productId, orderId; // the store's names for product and purchase
    std::string receipt;            // as the store wrote it: the server checks it
    FIELDS(productId, orderId, receipt)
};

struct StoreProduct {
    std::string id;
    std::string price; // in US dollars; the store itself knows it in the player's currency
    bool isSubscription = false;
};

class StoreService : public Provided<StoreService> {
public:
    virtual ~StoreService() = default;
    virtual bool IsAvailable() const { return false; }
    // Names all products, as soon as the tables have them. The store then tells their prices to SDKHelper.
    virtual void Offer(const std::vector<StoreProduct>&) {}
    // `paid` or `failed` follows.
    virtual void Purchase(const std::string& /*productId*/, bool /*isSubscription*/) {}
    // Raises `paid` again for each unfinished purchase. Then `done` hears whether those were surely all.
    virtual void QueryPurchases(std::function<void(bool)> /*done*/) {}
    // Its receipt is kept elsewhere now, so that the store may forget the purchase. `finished` follows.
    virtual void Finish(const StorePurchase&) {}
    virtual std::vector<GoogleReceiptData> Subscriptions() const { return {}; } // those that run

    // Raised on the main thread, but never from within a call above.
    static inline engine::Event<StorePurchase> paid;
    static inline engine::Event<std::string, int> failed; // product and store's code; also when cancelled
    static inline engine::Event<std::string> finished;    // the order's id
};

}
