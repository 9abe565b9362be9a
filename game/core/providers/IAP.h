// The StoreService for a store that comes with a billing library (INativeIap). It connects anew when the
// connection is lost, and asks again after failures.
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
    struct OpenPurchase { // paid, and not finished yet
        SkuType type{};
        std::string orderId;
    };

    void OnSetup();
    void OnQuerySuccess(const std::vector<std::string>& products);
    void OnPurchase(SkuType type, const std::string& receipt);
    void OnValidSubs(const std::string& receipt);
    void NoteSubscription(const StoreReceipt& receipt);
    void OnFinished(const std::string& token);
    void OnFail(GoogleBillingListenerTag tag, SkuType type, int code);
    void EndQuery(bool isComplete);

    std::shared_ptr<Listener> listener; // the library's threads may keep it longer than this lives
    std::unique_ptr<INativeIap> native;
    std::map<std::string, OpenPurchase> purchases;  // by their tokens
    std::set<std::string> finishedOrders;           // a store may report them again
    std::vector<GoogleReceiptData> validSubs;       // subscriptions that run
    std::vector<std::function<void(bool)>> queried; // who waits for the end of QueryPurchases
    int queries = 0;                                // so far
    std::string purchasing;                         // the product that the player is paying for now
    bool isReady = false;                           // the connection has been made
    bool hasFailed = false;                         // the last attempt to make it has
};

}
