/*
 * Plays a store in which each purchase ends as the makers' list says, one end after the other and
 * then from the first again. `Buy` picks the end, `Pay` enters the receipt in the books, and the
 * listener hears of it now, later or not at all. The books are saved at each change and read again
 * at the next start, so `CheckPurchases` can report what the game hasn't finished yet. `SetSkus`
 * has to come before `QueryInventory`, which otherwise has nothing to offer.
 */
#include "game/makers/services/TestStore.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/base/Text.h"
#include "game/core/providers/IAP.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/util/Random.h"
#include "game/makers/services/ParseEnds.h"

using namespace engine;

namespace game {

namespace {

constexpr double kSecondsLate = 5;
constexpr int kCancelled = 1, kRefused = 6; // the store's codes

StoreReceipt MakeReceipt(const std::string& productId) {
    // `Consume` and `AcKnowledge` find a purchase by its token alone, so each needs a number of
    // its own.
    const std::string number = Concat(RandomBelow(1'000'000'000), '-', RandomBelow(1'000'000'000));
    StoreReceipt receipt;
    receipt.orderId = "test-order-" + number;
    receipt.purchaseToken = "test-token-" + number;
    receipt.packageName = SysInfo::appPackage;
    receipt.productId = productId;
    return receipt;
}

}

void TestStore::Use(std::vector<EPayment> ends) {
    StoreService::Provide(std::make_unique<IAP>(std::make_unique<TestStore>(std::move(ends))));
}

bool TestStore::Use(std::string_view text) {
    using enum EPayment;
    static const std::map<std::string_view, EPayment> kMeanings = {
        {"1", Told},        {"paid", Told},       {"refused", Refused}, {"cancelled", Cancelled},
        {"late", Late},     {"pending", Pending}, {"untold", Untold},   {"killed", Killed},
        {"silent", Silent}, {"stuck", Stuck},     {"once", Once}};
    const auto ends = ParseEnds(text, kMeanings);
    // One unknown word is enough to leave the present store in place. So is an empty text, as the
    // empty word has no meaning here.
    if (ends) Use(*ends);
    return ends.has_value();
}

TestStore::TestStore(std::vector<EPayment> ends)
    : ends(std::move(ends)), file(Assets::WritableFolder() / "test_store") {
    // Without a file the books start empty.
    if (const auto text = ReadFile(file)) ReadJson(*text, books);
}

void TestStore::Save() const {
    if (!WriteFile(file, WriteJson(books))) LogError("The test store can't keep its books");
}

void TestStore::SetSkus(SkuType type, const std::vector<StoreProduct>& offered) {
    // A new offer replaces the earlier one of the same type and leaves the other type alone.
    products[type].clear();
    // A price of "4.99" becomes "$4.99" and 4,990,000 micros, rounded because the product may fall
    // just beside the whole number. A price that can't be read counts as 0 micros.
    for (const StoreProduct& product : offered)
        products[type].push_back(WriteJson(SkuDetail{
            .productId = product.id,
            .type = type == SkuType::Subs ? "subs" : "inapp",
            .price = "$" + product.price,
            .price_amount_micros = std::llround(ParseNumber<double>(product.price).value_or(0) * 1e6),
            .price_currency_code = "USD"}));
}

void TestStore::QueryInventory(SkuType type) { listener->OnQuerySuccess(type, products[type]); }

void TestStore::Buy(SkuType type, const std::string& productId) {
    const auto fail = [this, type](int code) {
        listener->OnFail(GoogleBillingListenerTag::PURCHASE, type, code);
    };
    const EPayment end = EndAfter(asked, ends);
    // Counted before the end is acted on, so failed purchases use up their turn too. With
    // "paid,refused" the third purchase is paid again: 2 % 2 = 0.
    asked++;
    if (end == EPayment::Cancelled) return fail(kCancelled);
    if (end == EPayment::Refused) return fail(kRefused);
    if (end == EPayment::Silent) return;

    const StoreReceipt receipt = MakeReceipt(productId);
    const std::string json = WriteJson(receipt);
    // Nothing is in the books until the delay is over, so a game that closes before then has no
    // purchase to find.
    if (end == EPayment::Pending) {
        const auto payAndTell = [this, type, receipt, json] {
            Pay(type, receipt);
            listener->OnPurchaseSuccess(type, json);
        };
        return MainThread::PostLater(kSecondsLate, Guarded(this, payAndTell));
    }
    // These two sets aren't part of the books, so a restart forgets them and the purchase then
    // behaves like a plain one.
    if (end == EPayment::Once) once.insert(receipt.purchaseToken);
    if (end == EPayment::Stuck) stuck.insert(receipt.purchaseToken);
    Pay(type, receipt);
    // Ends the process on the spot. It has to follow `Pay`, whose saved books let the next start
    // find a purchase that was paid but never told.
    if (end == EPayment::Killed) std::_Exit(1);
    if (end == EPayment::Untold) return;
    if (end == EPayment::Late) return TellLater(type, json);
    listener->OnPurchaseSuccess(type, json);
}

// Also when another store has taken the place of this one by then.
void TestStore::TellLater(SkuType type, const std::string& receipt) const {
    // Holds the listener weakly and nothing of this store, so the news needs only the listener to
    // be alive.
    MainThread::PostLater(kSecondsLate, [game = listener->weak_from_this(), type, receipt] {
        if (const auto listening = game.lock()) listening->OnPurchaseSuccess(type, receipt);
    });
}

void TestStore::Pay(SkuType type, const StoreReceipt& receipt) {
    if (type == SkuType::Subs)
        books.subscriptions = {receipt}; // there is only one: a better one takes the place of the other
    else
        books.bought.push_back(receipt);
    Save();
}

// The game hears of each a little later: nothing changes the books meanwhile.
void TestStore::CheckPurchases(SkuType type) {
    // Subscriptions end with a closing call, which comes even when there are none. Other purchases
    // are told just as if they had been bought now.
    if (type == SkuType::Subs) {
        for (const StoreReceipt& receipt : books.subscriptions) listener->OnValidSubs(WriteJson(receipt));
        listener->OnValidSubsFinished();
    } else {
        for (const StoreReceipt& receipt : books.bought)
            listener->OnPurchaseSuccess(type, WriteJson(receipt));
    }
}

void TestStore::Consume(const std::string& token) {
    // Erasing the token makes this refusal happen once: the purchase stays in the books, and the
    // next try consumes it.
    if (stuck.erase(token))
        return listener->OnFail(GoogleBillingListenerTag::COMSUME, SkuType::InApp, kRefused);
    std::erase_if(books.bought, [&](const StoreReceipt& receipt) { return receipt.purchaseToken == token; });
    Save();
    listener->OnConsumeSuccess(token);
}

void TestStore::AcKnowledge(const std::string& token) {
    for (StoreReceipt& receipt : books.subscriptions)
        if (receipt.purchaseToken == token) receipt.acknowledged = true;
    // The subscription is acknowledged with success, yet the next check no longer finds it.
    if (once.erase(token)) books.subscriptions.clear(); // rather than at the end of its week
    Save();
    listener->OnAcknowledgePurchaseSuccess(token);
}

}
