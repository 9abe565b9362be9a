#include "game/core/providers/TestStore.h"

#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "game/core/providers/SysInfo.h"
#include "game/core/util/Random.h"

using namespace engine;

namespace game {

void TestStore::Tell(const StorePurchase& purchase) {
    MainThread::Post([purchase] { paid.Raise(purchase); });
}

void TestStore::Purchase(const std::string& productId, bool) {
    if (payment == EPayment::Refused) return MainThread::Post([productId] { failed.Raise(productId, -1); });
    const std::string orderId = Concat("test-", RandomBelow(1'000'000'000), '-', RandomBelow(1'000'000'000));
    const PurchaseData receipt{
        .orderId = orderId, .packageName = SysInfo::appPackage, .productId = productId};
    unfinished.push_back({productId, orderId, WriteJson(receipt)});
    if (payment == EPayment::Told) Tell(unfinished.back());
}

void TestStore::QueryPurchases(std::function<void()> done) {
    for (const StorePurchase& purchase : unfinished) Tell(purchase);
    MainThread::Post(std::move(done));
}

void TestStore::Finish(const StorePurchase& purchase) {
    std::erase_if(unfinished, [&](auto& each) { return each.orderId == purchase.orderId; });
}

}
