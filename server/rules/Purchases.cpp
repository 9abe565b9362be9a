// What players have paid for with real money.
#include "common/records/PurchaseRecords.h"
#include "common/tables/ShopTables.h"
#include "engine/base/Text.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/DailyChallenge.h"

namespace game::server {

namespace {

// The receipt of this very purchase. Its plus signs don't travel.
bool IsGenuine(const Visit& visit, const PurchaseVerifyRequest& request) {
    PurchaseData receipt;
    return visit.store.world.trustsOutsideIds &&
           engine::ReadJson(engine::ReplaceAll(request.receipt, "(", "+"), receipt) &&
           !receipt.orderId.empty() && receipt.orderId == request.transactionId &&
           receipt.productId == request.identifierId;
}

const ShopData* CashOf(const Visit& visit, const PurchaseVerifyRequest& request, const IdentifierData& paid) {
    const auto* offer = visit.tables.Find<ShopData>(engine::ParseNumber<int>(request.productId).value_or(-1));
    return offer && offer->costType == CostType::CP && offer->cost == paid.id ? offer : nullptr;
}

ServerMsg<PurchaseVerifyResponse> Verify(Visit& visit, const PurchaseVerifyRequest& request) {
    const auto& products = visit.tables.GetAllData<IdentifierData>();
    const auto paid = std::ranges::find(products, request.identifierId, &IdentifierData::cpAndroid);
    if (paid == products.end() || !IsGenuine(visit, request)) return {EErrorCode::OrderVerifyFailed};
    // Clients keep the receipt of what can't be delivered yet.
    const ShopData* cash = request.type == PurchaseType::Cash ? CashOf(visit, request, *paid) : nullptr;
    const bool isTries = request.type == PurchaseType::DailyChallenge && paid->id == kTriesProduct;
    if (!cash && !isTries) return {EErrorCode::ProductNotFound};
    if (!visit.GrantOnceToAnybody("order/" + request.transactionId))
        return {EErrorCode::OrderAlreadyVerified};

    Profile& profile = visit.Mine<Profile>();
    profile.consumeMoney += int(std::lround(engine::ParseNumber<double>(paid->price).value_or(0) * 100));
    PurchaseVerifyResponse delivered{.consumeMoney = profile.consumeMoney};
    if (cash) delivered.rewardItems = {*Give(visit, EItemType::Cash, 0, cash->num)};
    if (isTries) delivered.challengeInfo = DeliverTries(visit);
    return {.data = std::move(delivered)};
}

}

Routes PurchaseRoutes() {
    static constexpr Route routes[] = {{"ShopOrderVerify", Kind::Changes, Follow<Verify>}};
    return routes;
}

}
