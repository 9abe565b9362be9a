// The app store, where players pay with real money. A port brings its own; the desktop has none.
#pragma once
#include "common/records/PurchaseRecords.h"
#include "engine/base/Event.h"
#include "game/core/providers/Provided.h"

namespace game {

struct StorePurchase {
    std::string productId, orderId; // of the store
    std::string receipt;            // for the server, as the store wrote it
    FIELDS(productId, orderId, receipt)
};

struct StoreProduct {
    std::string id;
    std::string price; // in US dollars; the store has the players' own
    bool isSubscription = false;
};

class StoreService : public Provided<StoreService> {
public:
    virtual ~StoreService() = default;
    virtual bool IsAvailable() const { return false; }
    // Once the tables are there. Prices then come to SDKHelper.
    virtual void Offer(const std::vector<StoreProduct>&) {}
    virtual void Purchase(const std::string& /*productId*/, bool /*isSubscription*/) {}
    // Tells `paid` again for all that was never finished. `done` hears whether the store has told everything.
    virtual void QueryPurchases(std::function<void(bool)> /*done*/) {}
    virtual void Finish(const StorePurchase&) {}                                // its receipt is safe
    virtual std::vector<GoogleReceiptData> Subscriptions() const { return {}; } // that run

    // Never from within a call above, and on the main thread.
    static inline engine::Event<StorePurchase> paid;
    static inline engine::Event<std::string, int>
        failed; // the product, and the store's code: also when cancelled
    static inline engine::Event<std::string> finished; // its order id: the store tells of it no more
};

}
