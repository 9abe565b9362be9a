// What a store's billing library and the game tell each other. A port makes an IAP with its INativeIap.
#pragma once
#include "common/records/PurchaseRecords.h"

#include <memory>
#include <vector>

namespace game {

struct StoreProduct;

// A product as the store writes it.
struct SkuDetail {
    std::string productId, type, price; // the price as players read it
    std::int64_t price_amount_micros = 0;
    std::string price_currency_code;
    FIELDS(productId, type, price, price_amount_micros, price_currency_code)
};

// A purchase's receipt as the store writes it. Its token is in `purchaseToken`; old libraries use `token`.
struct StoreReceipt : PurchaseData {
    std::string token, purchaseToken;
    bool acknowledged = false;
    DERIVED_FIELDS(PurchaseData, token, purchaseToken, acknowledged)
};

enum class SkuType { InApp, Subs };
enum class GoogleBillingListenerTag { QUERY, PURCHASE, SETUP, COMSUME, AcKnowledgePurchase };

// The library calls this on any thread, and keeps it by shared_from_this(): it may outlive the game's IAP.
class IPurchaseEventListener : public std::enable_shared_from_this<IPurchaseEventListener> {
public:
    virtual ~IPurchaseEventListener() = default;
    virtual void OnSetupSuccess() = 0;
    virtual void OnBillingServiceDisconnected() = 0;
    virtual void OnQuerySuccess(SkuType type, const std::vector<std::string>& products) = 0; // SkuDetail
    virtual void OnPurchaseSuccess(SkuType type, const std::string& receipt) = 0;            // StoreReceipt
    virtual void OnValidSubs(const std::string& receipt) = 0; // of a subscription that runs
    // The end of CheckPurchases for both types: all that are open or run have been told of.
    virtual void OnValidSubsFinished() = 0;
    virtual void OnConsumeSuccess(const std::string& token) = 0;
    virtual void OnAcknowledgePurchaseSuccess(const std::string& token) = 0;
    // `code` is the store's, or -1 when the library itself has failed.
    virtual void OnFail(GoogleBillingListenerTag tag, SkuType type, int code) = 0;
};

class INativeIap {
public:
    virtual ~INativeIap() = default;
    virtual void Init(IPurchaseEventListener& listener) = 0; // also connects
    virtual void Connect() = 0;                              // OnSetupSuccess or OnFail(SETUP)
    // Names the products of which QueryInventory asks for the prices.
    virtual void SetSkus(SkuType type, const std::vector<StoreProduct>& products) = 0;
    virtual void QueryInventory(SkuType type) = 0; // OnQuerySuccess or OnFail(QUERY)
    // OnPurchaseSuccess for each open purchase, and OnValidSubs for each subscription that runs.
    virtual void CheckPurchases(SkuType type) = 0;
    virtual void Purchase(const std::string& productId) = 0;      // OnPurchaseSuccess or OnFail(PURCHASE)
    virtual void Subscriptions(const std::string& productId) = 0; // buys one, as Purchase does
    // Finish a purchase and a subscription: the store then doesn't tell of them as open any more.
    virtual void Consume(const std::string& token) = 0;
    virtual void AcKnowledge(const std::string& token) = 0;
};

}
