/*
 * Plays a store whose purchases end by a given list, without any payment. Purchase takes the next
 * ending and, unless that is a failure, writes the purchase into the books and onto the disk
 * before telling of it. Listeners hear through events posted to the main thread. A purchase stays
 * unfinished, and is told again by each QueryPurchases, until Finish strikes it out.
 */
#include "game/core/providers/TestStore.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/base/Text.h"
#include "game/core/providers/SDKHelper.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/util/Random.h"

#include <condition_variable>

using namespace engine;

namespace game {

namespace {

constexpr std::chrono::seconds kLate{5};

}

void TestStore::Use(std::vector<EPayment> ends) { Provide(std::make_unique<TestStore>(std::move(ends))); }

bool TestStore::Use(std::string_view text) {
    static const std::map<std::string_view, EPayment> kWords = {
        {"1", EPayment::Told},          {"paid", EPayment::Told},
        {"refused", EPayment::Refused}, {"cancelled", EPayment::Cancelled},
        {"late", EPayment::Late},       {"untold", EPayment::Untold},
        {"killed", EPayment::Killed}};
    std::vector<EPayment> ends;
    for (const auto& word : Split(text, ",")) {
        const auto end = kWords.find(word);
        // An unknown word leaves the current store in place.
        if (end == kWords.end()) return false;
        ends.push_back(end->second);
    }
    Use(std::move(ends));
    return true;
}

TestStore::TestStore(std::vector<EPayment> ends)
    : ends(std::move(ends)), file(Assets::WritableFolder() / "test_store") {
    if (const auto text = ReadFile(file)) ReadJson(*text, books);
}

void TestStore::Save() const {
    if (!WriteFile(file, WriteJson(books))) LogError("The test store can't keep its books");
}

void TestStore::Tell(const StorePurchase& purchase) {
    // The lambda holds a copy, as Finish may erase the entry in the books before the main thread
    // runs it.
    MainThread::Post([purchase] { paid.Raise(purchase); });
}

void TestStore::Offer(const std::vector<StoreProduct>& products) {
    for (const StoreProduct& product : products) {
        // A price of 4.99 becomes $4.99?4990000?USD; one that isn't a number counts as 0
        // millionths.
        const auto millionths = std::llround(ParseNumber<double>(product.price).value_or(0) * 1e6);
        SDKHelper::prices[product.id] = Concat('$', product.price, '?', millionths, "?USD");
    }
}

void TestStore::Purchase(const std::string& productId, bool isSubscription) {
    // With two endings, the third purchase gets the first again.
    const EPayment end = ends[asked++ % ends.size()];
    if (end == EPayment::Refused || end == EPayment::Cancelled) {
        const int code = end == EPayment::Cancelled ? 1 : -1;
        return MainThread::Post([=] { failed.Raise(productId, code); });
    }
    const std::string orderId = Concat("test-", RandomBelow(1'000'000'000), '-', RandomBelow(1'000'000'000));
    const PurchaseData receipt{
        .orderId = orderId, .packageName = SysInfo::appPackage, .productId = productId};
    const StorePurchase purchase{productId, orderId, WriteJson(receipt)};
    books.unfinished.push_back(purchase);
    if (isSubscription) books.subscriptions.push_back({SysInfo::appPackage, productId, orderId});
    // Saved before the ending is played: _Exit runs no destructors, and after Killed only the file
    // lets the next run tell of the purchase.
    Save();
    if (end == EPayment::Killed) std::_Exit(1);
    if (end == EPayment::Told) Tell(purchase);
    // Replacing the thread stops and joins an earlier one; if that was still waiting, its purchase
    // stays untold until the next QueryPurchases.
    if (end == EPayment::Late)
        late = std::jthread([purchase](const std::stop_token& stop) {
            std::mutex mutex;
            std::unique_lock lock(mutex);
            // Nobody notifies and the condition is always false, so this ends after five seconds,
            // or at once when a stop is requested, as when the store is destroyed.
            std::condition_variable_any().wait_for(lock, stop, kLate, [] { return false; });
            if (!stop.stop_requested()) Tell(purchase);
        });
}

void TestStore::QueryPurchases(std::function<void()> done) {
    for (const StorePurchase& purchase : books.unfinished) Tell(purchase);
    MainThread::Post(std::move(done));
}

void TestStore::Finish(const StorePurchase& purchase) {
    // By order, since the same product may be bought several times.
    std::erase_if(books.unfinished, [&](auto& each) { return each.orderId == purchase.orderId; });
    Save();
}

}
