// The way to a store that has a billing library: it keeps the connection, asks again after failures, and
// brings what the library tells to the main thread.
#pragma once
#include "game/core/providers/NativeIap.h"
#include "game/core/providers/StoreService.h"

#include <map>
#include <set>

namespace game {

class IAP final : public StoreService {
public:
    explicit IAP(std::unique_ptr<INativeIap> native);
    ~IAP() override;

    bool IsAvailable() const override { return !hasFailed; }
    void Offer(const std::vector<StoreProduct>& products) override;
    void Purchase(const std::string& productId, bool isSubscription) override;
    void QueryPurchases(std::function<void(bool)> done) override;
    void Finish(const StorePurchase& purchase) override;
    std::vector<GoogleReceiptData> Subscriptions() const override { return validSubs; }

private:
    class Listener;
    struct Open { // paid, and not finished yet
        SkuType type{};
        std::string orderId;
    };

    void OnSetup();
    void OnQuerySuccess(const std::vector<std::string>& products);
    void OnPurchase(SkuType type, const std::string& receipt);
    void OnValidSubs(const std::string& receipt);
    void OnFinished(const std::string& token);
    void OnFail(GoogleBillingListenerTag tag, SkuType type, int code);
    void EndQuery(bool isComplete);
    void After(double seconds, std::function<void()> then);

    std::shared_ptr<Listener> listener; // outlives the library, not this
    std::unique_ptr<INativeIap> native;
    std::map<std::string, Open> purchases; // by their tokens
    std::set<std::string> finishedOrders;  // a store may report them again
    std::vector<GoogleReceiptData> validSubs;
    std::vector<std::function<void(bool)>> asked;
    std::string purchasing;                  // the product
    bool isReady = false, hasFailed = false; // the connection
    int queries = 0;
};

}
