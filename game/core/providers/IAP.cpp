/*
 * Connects the game to a store's library and carries each purchase from payment to completion. The
 * library reports to the Listener, which posts each report to the main thread, where the IAP's
 * state is changed. OnPurchase keeps an open purchase by its token and raises `paid`; Finish then
 * asks the library to close it, and the confirmation leads to OnFinished. QueryPurchases sends
 * purchases that are still open the same way. After a lost connection, the library connects again,
 * and OnSetup asks for prices anew.
 */
#include "game/core/providers/IAP.h"

#include "engine/base/Json.h"
#include "engine/base/MainThread.h"
#include "game/core/log/GameLog.h"
#include "game/core/providers/SDKHelper.h"
#include "game/core/providers/SysInfo.h"

using namespace engine;

namespace game {

namespace {

constexpr const char* kStoreTag = "IAP";

std::string TokenOf(const StoreReceipt& receipt) {
    return receipt.token.empty() ? receipt.purchaseToken : receipt.token;
}

}

// The library calls this on any thread. Each call goes to the IAP on the main thread, if it is still there.
class IAP::Listener final : public IPurchaseEventListener {
public:
    explicit Listener(IAP& owner) : owner(&owner) {}
    void Leave() { owner = nullptr; }

    // `self` keeps the Listener alive until the posted call runs, and `owner` is looked at only
    // then. So a report that is still on its way when the IAP goes does nothing.
    template <class F> void Tell(F what) {
        MainThread::Post([self = Self(), what = std::move(what)] {
            if (self->owner) what(*self->owner);
        });
    }
    // Callers can capture the IAP's `this`, since `then` isn't run once Leave was called.
    template <class F> void CallLater(double seconds, F then) { // unless the IAP has gone
        MainThread::PostLater(seconds, [self = Self(), then = std::move(then)] {
            if (self->owner) then();
        });
    }

    void OnSetupSuccess() override {
        Tell([](IAP& iap) { iap.OnSetup(); });
    }
    void OnBillingServiceDisconnected() override {
        Tell([](IAP& iap) {
            iap.isReady = false;
            iap.native->Connect();
        });
    }
    void OnQuerySuccess(SkuType, const std::vector<std::string>& products) override {
        Tell([products](IAP& iap) { iap.OnQuerySuccess(products); });
    }
    void OnPurchaseSuccess(SkuType type, const std::string& receipt) override {
        Tell([type, receipt](IAP& iap) { iap.OnPurchase(type, receipt); });
    }
    void OnValidSubs(const std::string& receipt) override {
        Tell([receipt](IAP& iap) { iap.OnValidSubs(receipt); });
    }
    void OnValidSubsFinished() override {
        Tell([](IAP& iap) { iap.EndQuery(true); });
    }
    void OnConsumeSuccess(const std::string& token) override {
        Tell([token](IAP& iap) { iap.OnFinished(token); });
    }
    void OnAcknowledgePurchaseSuccess(const std::string& token) override { OnConsumeSuccess(token); }
    void OnFail(GoogleBillingListenerTag tag, SkuType type, int code) override {
        Tell([tag, type, code](IAP& iap) { iap.OnFail(tag, type, code); });
    }

private:
    std::shared_ptr<Listener> Self() { return std::static_pointer_cast<Listener>(shared_from_this()); }

    IAP* owner; // only read and changed on the main thread
};

IAP::IAP(std::unique_ptr<INativeIap> library)
    : listener(std::make_shared<Listener>(*this)), native(std::move(library)) {
    native->Init(*listener);
}

// Posted calls may still hold the Listener, which then outlives the IAP and must not reach it.
IAP::~IAP() { listener->Leave(); }

// ---- the connection, and what is sold

void IAP::Offer(const std::vector<StoreProduct>& products) {
    for (const SkuType type : {SkuType::InApp, SkuType::Subs}) {
        std::vector<StoreProduct> some;
        std::ranges::copy_if(products, std::back_inserter(some), [type](const StoreProduct& product) {
            return product.isSubscription == (type == SkuType::Subs);
        });
        if (some.empty()) continue;
        // Set even without a connection: the query is then left to OnSetup, which asks for both
        // kinds.
        native->SetSkus(type, some);
        if (isReady) native->QueryInventory(type);
    }
}

void IAP::OnSetup() {
    GameLog::Log(kStoreTag, "IAP Setup Success!!!");
    isReady = true;
    hasFailed = false;
    for (const SkuType type : {SkuType::InApp, SkuType::Subs}) native->QueryInventory(type);
}

void IAP::OnQuerySuccess(const std::vector<std::string>& products) {
    for (const std::string& json : products) {
        SkuDetail product;
        if (!ReadJson(json, product)) continue;
        SDKHelper::SetPrice(product.productId, product.price, product.price_amount_micros,
                            product.price_currency_code);
    }
}

void IAP::OnFail(GoogleBillingListenerTag tag, SkuType type, int code) {
    GameLog::Log(kStoreTag, "Fail", int(tag), code);
    constexpr double kSecondsToQueryAgain = 5, kSecondsToConnectAgain = 10;
    // With -1, a new connection is made at once, and OnSetup repeats a failed query; with other
    // codes, the query alone is repeated after 5 seconds. A failed setup waits its 10 seconds in
    // either case, as its branch returns before the last line.
    const bool hasLibraryFailed = code == -1;
    switch (tag) {
    case GoogleBillingListenerTag::QUERY:
        if (!hasLibraryFailed)
            listener->CallLater(kSecondsToQueryAgain, [this, type] { native->QueryInventory(type); });
        break;
    case GoogleBillingListenerTag::SETUP:
        hasFailed = true;
        return listener->CallLater(kSecondsToConnectAgain, [this] { native->Connect(); });
    case GoogleBillingListenerTag::PURCHASE:
        // Emptied before the event is raised: a handler may start the next purchase, whose id has
        // to stay.
        failed.Raise(std::exchange(purchasing, {}), code);
        break;
    case GoogleBillingListenerTag::COMSUME:
    case GoogleBillingListenerTag::AcKnowledgePurchase:
        break; // the purchase stays open, and the next QueryPurchases tells of it again
    }
    if (hasLibraryFailed) native->Connect(); // after which OnSetup asks for all prices again
}

// ---- purchases
//
// Purchase    OnPurchase raises `paid`, then Finish, OnFinished raises `finished`; or OnFail raises `failed`
// Query       OnPurchase for each open purchase, OnValidSubs for each subscription that runs, then EndQuery

void IAP::Purchase(const std::string& productId, bool isSubscription) {
    purchasing = productId;
    if (isSubscription)
        native->Subscriptions(productId);
    else
        native->Purchase(productId);
}

void IAP::OnPurchase(SkuType type, const std::string& json) {
    StoreReceipt receipt;
    if (!ReadJson(json, receipt)) return GameLog::LogError("The store's receipt can't be read");
    // A query may still report an order that has just been finished, and `paid` must not be raised
    // for it again.
    if (finishedOrders.contains(receipt.orderId)) return;
    if (purchasing == receipt.productId) purchasing.clear();
    // Entered before `paid` is raised, since Finish, which a handler may call at once, looks it up
    // here.
    purchases[TokenOf(receipt)] = {type, receipt.orderId};
    if (type == SkuType::Subs) NoteSubscription(receipt);
    paid.Raise({receipt.productId, receipt.orderId, json});
}

// Searches by order, as the map goes by token. The entry stays until the library confirms, so
// Finish can be called again after a failure. An unknown order does nothing.
void IAP::Finish(const StorePurchase& purchase) {
    const auto isIt = [&](const auto& entry) { return entry.second.orderId == purchase.orderId; };
    const auto found = std::ranges::find_if(purchases, isIt);
    if (found == purchases.end()) return;
    const auto& [token, open] = *found;
    if (open.type == SkuType::Subs)
        native->AcKnowledge(token);
    else
        native->Consume(token);
}

void IAP::OnFinished(const std::string& token) {
    // Taken out first, so a second confirmation of the same token finds nothing, and `finished` is
    // raised once.
    const auto purchase = purchases.extract(token);
    if (!purchase) return;
    finishedOrders.insert(purchase.mapped().orderId);
    finished.Raise(purchase.mapped().orderId);
}

void IAP::QueryPurchases(std::function<void(bool)> done) {
    constexpr double kMostSeconds = 30;
    queried.push_back(std::move(done)); // a query before this one then ends for both: it has told of all, too
    purchases.clear(); // one that ends now isn't told by `finished`, but by not being reported again
    validSubs.clear();
    native->CheckPurchases(SkuType::InApp);
    native->CheckPurchases(SkuType::Subs);
    queries++;
    // The number tells whether a newer query has begun. With queries at 0 and 20 seconds, the
    // first timer finds a higher number at 30 and does nothing; the second ends at 50 whatever
    // still waits.
    listener->CallLater(kMostSeconds, [this, query = queries] {
        if (query == queries) EndQuery(false);
    });
}

void IAP::OnValidSubs(const std::string& json) {
    StoreReceipt receipt;
    if (!ReadJson(json, receipt)) return;
    NoteSubscription(receipt);
    // An acknowledged subscription is only noted. One that isn't yet goes on as a purchase, so
    // that `paid` can lead to its Finish, unless it has been entered already.
    if (!receipt.acknowledged && !purchases.contains(TokenOf(receipt))) OnPurchase(SkuType::Subs, json);
}

void IAP::NoteSubscription(const StoreReceipt& receipt) {
    const std::string token = TokenOf(receipt);
    if (std::ranges::find(validSubs, token, &GoogleReceiptData::purchaseToken) == validSubs.end())
        validSubs.push_back({SysInfo::appPackage, receipt.productId, token});
}

void IAP::EndQuery(bool isComplete) {
    // A later call finds the list empty and tells nobody, such as the timer of a query that was
    // answered in time.
    const auto all = std::exchange(queried, {}); // one of them may query again
    for (const std::function<void(bool)>& done : all)
        if (done) done(isComplete);
}

}
