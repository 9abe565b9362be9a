// What the game does with what a store's library tells it.
#include "game/core/providers/IAP.h"

#include "engine/base/Clock.h"
#include "engine/base/Json.h"
#include "engine/base/MainThread.h"
#include "game/core/providers/SDKHelper.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace testing;

namespace game {

using enum GoogleBillingListenerTag;

static std::string NameOf(SkuType type) { return type == SkuType::Subs ? "subs" : "inapp"; }

// A store's library that only notes what it is asked. Tests answer by its listener.
class NotingLibrary final : public INativeIap {
public:
    explicit NotingLibrary(std::vector<std::string>& calls) : calls(calls) {}
    // Only the address is kept: the listener belongs to the game's side.
    void Init(IPurchaseEventListener& newListener) override { listener = &newListener; }
    void Connect() override { calls.push_back("connect"); }
    // The products themselves aren't noted, only their kind.
    void SetSkus(SkuType type, const std::vector<StoreProduct>&) override {
        calls.push_back("set " + NameOf(type));
    }
    void QueryInventory(SkuType type) override { calls.push_back("query " + NameOf(type)); }
    void CheckPurchases(SkuType type) override { calls.push_back("check " + NameOf(type)); }
    void Purchase(const std::string& id) override { calls.push_back("buy " + id); }
    void Subscriptions(const std::string& id) override { calls.push_back("subscribe " + id); }
    void Consume(const std::string& token) override { calls.push_back("consume " + token); }
    void AcKnowledge(const std::string& token) override { calls.push_back("acknowledge " + token); }

    std::vector<std::string>& calls;
    IPurchaseEventListener* listener = nullptr; // set by Init, when the game takes the library
};

// A test plays both sides: it calls `iap` as the game does and `store` as the library does. What
// the store tells is handled by work posted to the main thread, so its effects show only after
// CallsAfter has run that work.
class IAPTest : public Test {
protected:
    IAPTest() {
        // This comes before the IAP is made, so that its waits are measured by the clock that
        // CallsAfter advances.
        Clock::SetStepped(true);
        auto library = std::make_unique<NotingLibrary>(calls);
        // Moving the unique_ptr leaves the object where it is, so this reference stays good. The
        // constructor of IAP has to call Init, or `store` would be null.
        NotingLibrary& noting = *library;
        iap = std::make_unique<IAP>(std::move(library));
        store = noting.listener;
    }
    ~IAPTest() override {
        Clock::SetStepped(false);
        // The prices are static and would otherwise be seen by the next test.
        SDKHelper::prices.clear();
    }
    // Returns only the calls made during this step, as the list is emptied first. With 0 seconds
    // it runs what has been posted without letting time pass.
    std::vector<std::string> CallsAfter(float seconds) {
        calls.clear();
        Clock::Advance(seconds);
        MainThread::RunPosted();
        return calls;
    }
    // The order follows from the token: "a" gives "order a". Two purchases of one product thus
    // differ in both.
    static std::string Receipt(const std::string& product, const std::string& token) {
        StoreReceipt receipt;
        receipt.productId = product;
        receipt.orderId = "order " + token;
        receipt.purchaseToken = token;
        return WriteJson(receipt);
    }

    // The library holds a reference to this list, so it has to be declared before `iap`, which is
    // then destroyed first.
    std::vector<std::string> calls; // to the library
    std::unique_ptr<IAP> iap;
    IPurchaseEventListener* store = nullptr; // what the store tells goes here; it lives as long as `iap`
};

TEST_F(IAPTest, KnowsThePricesOnceTheStoreIsThere) {
    iap->Offer({{"coins", "0.99"}, {"gems", "4.99"}});
    EXPECT_THAT(calls, ElementsAre("set inapp")) << "nothing is asked of a store that isn't there";
    store->OnSetupSuccess();
    EXPECT_THAT(CallsAfter(0), ElementsAre("query inapp", "query subs"));
    const SkuDetail coins{"coins", "inapp", "0,99 €", 990'000, "EUR"};
    // The entry that can't be parsed must not spoil the good one beside it.
    store->OnQuerySuccess(SkuType::InApp, {WriteJson(coins), "no json"});
    EXPECT_EQ(SDKHelper::GetPrice("coins"), "") << "prices belong to the main thread";
    CallsAfter(0);
    // Text, amount and currency are joined by "?". A product that the store has told nothing
    // about, like the gems, has an empty price.
    EXPECT_EQ(SDKHelper::GetPrice("coins"), "0,99 €?990000?EUR");
    EXPECT_EQ(SDKHelper::GetPrice("gems"), "");
}

TEST_F(IAPTest, TriesAgainAfterFailures) {
    // In these rows the code -1 leads to a new connection without a wait, whatever has failed.
    // Other codes depend on the tag: a failed query is repeated after 5 seconds for its own kind
    // only, a failed setup after 10, and a failed purchase not at all.
    const struct {
        GoogleBillingListenerTag tag;
        int code;
        float wait; // seconds until the next try
        std::vector<std::string> calls;
    } cases[] = {{QUERY, 2, 5, {"query subs"}},  {QUERY, -1, 0, {"connect"}},
                 {SETUP, 3, 10, {"connect"}},    {PURCHASE, 1, 0, {}},
                 {PURCHASE, -1, 0, {"connect"}}, {COMSUME, -1, 0, {"connect"}}};
    for (const auto& [tag, code, wait, expected] : cases) {
        SCOPED_TRACE(int(tag) * 100 + code);
        store->OnFail(tag, SkuType::Subs, code);
        // For a wait of 5 the clock moves by 0 and 4 seconds without a call, and the last second
        // brings the retry. One IAP serves all the rows, so each retry has to be used up before
        // the next row.
        if (wait > 0) {
            EXPECT_THAT(CallsAfter(0), IsEmpty());
            EXPECT_THAT(CallsAfter(wait - 1), IsEmpty());
        }
        EXPECT_EQ(CallsAfter(1), expected);
    }
}

TEST_F(IAPTest, FinishesEachPurchaseByItsOwnToken) {
    std::vector<StorePurchase> bought;
    // The listener writes to `bought` by reference. Declared after it, `hears` is destroyed first.
    const auto hears = StoreService::paid.Add([&](const StorePurchase& one) { bought.push_back(one); });
    // The same product is bought twice, so only the token can tell the two apart. In-app products
    // are consumed, subscriptions acknowledged.
    store->OnPurchaseSuccess(SkuType::InApp, Receipt("coins", "a"));
    store->OnPurchaseSuccess(SkuType::InApp, Receipt("coins", "b"));
    store->OnPurchaseSuccess(SkuType::Subs, Receipt("vip", "c"));
    EXPECT_THAT(CallsAfter(0), IsEmpty()) << "the store keeps them until their receipts are safe";
    ASSERT_EQ(bought.size(), 3);
    for (const StorePurchase& one : bought) iap->Finish(one);
    EXPECT_THAT(calls, ElementsAre("consume a", "consume b", "acknowledge c"));
}

TEST_F(IAPTest, AsksWhatWasNeverFinished) {
    std::vector<std::string> paid;
    const auto hears =
        StoreService::paid.Add([&](const StorePurchase& one) { paid.push_back(one.productId); });
    std::vector<bool> answers;
    const auto ask = [&] { iap->QueryPurchases([&](bool isComplete) { answers.push_back(isComplete); }); };
    ask();
    EXPECT_THAT(calls, ElementsAre("check inapp", "check subs"));
    // Of the in-app products no end is told, yet the question counts as completely answered once
    // the subscriptions are finished.
    store->OnPurchaseSuccess(SkuType::InApp, Receipt("coins", "a"));
    store->OnValidSubs(Receipt("vip", "b"));
    store->OnValidSubsFinished();
    CallsAfter(0);
    EXPECT_THAT(paid, ElementsAre("coins", "vip"));
    EXPECT_EQ(iap->Subscriptions().size(), 1);
    // A question that has been answered must not be answered again by its time running out.
    CallsAfter(60);
    EXPECT_THAT(answers, ElementsAre(true));
    ask(); // and nobody answers
    // Without a word from the store the answer is false, after 31 seconds at the latest.
    CallsAfter(31);
    EXPECT_THAT(answers, ElementsAre(true, false));
}

}
