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

using namespace engine;

namespace game {

void TestStore::Use(std::vector<EPayment> ends) {
    StoreService::Provide(std::make_unique<IAP>(std::make_unique<TestStore>(std::move(ends))));
}

bool TestStore::Use(std::string_view text) {
    static const std::map<std::string_view, EPayment> kWords = {
        {"1", EPayment::Told},          {"paid", EPayment::Told},
        {"refused", EPayment::Refused}, {"cancelled", EPayment::Cancelled},
        {"late", EPayment::Late},       {"pending", EPayment::Pending},
        {"untold", EPayment::Untold},   {"killed", EPayment::Killed},
        {"silent", EPayment::Silent},   {"stuck", EPayment::Stuck},
        {"once", EPayment::Once}};
    std::vector<EPayment> ends;
    for (const auto& word : Split(text, ",")) {
        const auto end = kWords.find(word);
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

void TestStore::SetSkus(SkuType type, const std::vector<StoreProduct>& offered) {
    products[type].clear();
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
    const EPayment end = ends[asked++ % ends.size()];
    if (end == EPayment::Refused || end == EPayment::Cancelled) {
        constexpr int kCancelled = 1, kRefused = 6;
        return listener->OnFail(GoogleBillingListenerTag::PURCHASE, type,
                                end == EPayment::Cancelled ? kCancelled : kRefused);
    }
    if (end == EPayment::Silent) return;
    StoreReceipt receipt;
    const std::string number = Concat(RandomBelow(1'000'000'000), '-', RandomBelow(1'000'000'000));
    receipt.orderId = "test-order-" + number;
    receipt.purchaseToken = "test-token-" + number;
    receipt.packageName = SysInfo::appPackage;
    receipt.productId = productId;
    const std::string json = WriteJson(receipt);
    constexpr double kLate = 5;
    if (end == EPayment::Pending)
        return MainThread::PostLater(kLate, Guarded(this, [this, type, receipt, json] {
                                         Pay(type, receipt);
                                         listener->OnPurchaseSuccess(type, json);
                                     }));
    if (end == EPayment::Once) once.insert(receipt.purchaseToken);
    if (end == EPayment::Stuck) stuck.insert(receipt.purchaseToken);
    Pay(type, receipt);
    if (end == EPayment::Killed) std::_Exit(1);
    if (end == EPayment::Told || end == EPayment::Once || end == EPayment::Stuck)
        listener->OnPurchaseSuccess(type, json);
    if (end == EPayment::Late)
        MainThread::PostLater(kLate, [heard = listener->weak_from_this(), type, json] {
            if (const auto still = heard.lock()) still->OnPurchaseSuccess(type, json);
        });
}

void TestStore::Pay(SkuType type, const StoreReceipt& receipt) {
    if (type == SkuType::Subs) books.subscriptions.clear(); // a better one takes the place of the other
    (type == SkuType::Subs ? books.subscriptions : books.bought).push_back(receipt);
    Save();
}

void TestStore::CheckPurchases(SkuType type) {
    if (type == SkuType::InApp)
        for (const StoreReceipt& receipt : books.bought)
            listener->OnPurchaseSuccess(type, WriteJson(receipt));
    if (type != SkuType::Subs) return;
    for (const StoreReceipt& receipt : books.subscriptions) listener->OnValidSubs(WriteJson(receipt));
    listener->OnValidSubsFinished();
}

void TestStore::Consume(const std::string& token) {
    constexpr int kTrouble = 6;
    if (stuck.erase(token))
        return listener->OnFail(GoogleBillingListenerTag::COMSUME, SkuType::InApp, kTrouble);
    std::erase_if(books.bought, [&](const StoreReceipt& receipt) { return receipt.purchaseToken == token; });
    Save();
    listener->OnConsumeSuccess(token);
}

void TestStore::AcKnowledge(const std::string& token) {
    for (StoreReceipt& receipt : books.subscriptions)
        if (receipt.purchaseToken == token) receipt.acknowledged = true;
    if (once.erase(token)) books.subscriptions.clear(); // rather than at the end of its week
    Save();
    listener->OnAcknowledgePurchaseSuccess(token);
}

}
