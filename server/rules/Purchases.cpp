// What players have paid for with real money.
#include "common/records/PurchaseRecords.h"
#include "common/tables/ShopTables.h"
#include "engine/base/Text.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Chests.h"
#include "server/rules/Clubs.h"
#include "server/rules/Cups.h"
#include "server/rules/DailyChallenge.h"
#include "server/rules/Packages.h"
#include "server/rules/SeasonPass.h"
#include "server/rules/Subscriptions.h"

namespace game::server {

namespace {

// Each renewal of a subscription is a new order, with the same token. Old libraries call it `token`.
struct Receipt : PurchaseData {
    std::string token, purchaseToken;
    DERIVED_FIELDS(PurchaseData, token, purchaseToken)
};

// The receipt of this very purchase, if it is genuine. Its plus signs don't travel.
std::optional<Receipt> ReceiptOf(const Visit& visit, const PurchaseVerifyRequest& request) {
    Receipt receipt;
    if (!visit.store.world.trustsOutsideIds ||
        !engine::ReadJson(engine::ReplaceAll(request.receipt, "(", "+"), receipt) ||
        receipt.orderId.empty() || receipt.orderId != request.transactionId ||
        receipt.productId != request.identifierId)
        return {};
    if (receipt.token.empty())
        receipt.token = receipt.purchaseToken.empty() ? receipt.orderId : receipt.purchaseToken;
    return receipt;
}

// What was ordered, if the product that was paid is its price. Who has paid gets it, whatever has run out or
// been sold meanwhile.
std::optional<PurchaseVerifyResponse> Deliver(Visit& visit, const PurchaseVerifyRequest& request, int paid,
                                              const std::string& token) {
    const int id = engine::ParseNumber<int>(request.productId).value_or(-1);
    const auto goods = [](std::optional<Goods> delivered) {
        return PurchaseVerifyResponse{std::move(delivered->items), std::move(delivered->fromChests)};
    };
    switch (request.type) {
    case PurchaseType::ShopPackage: {
        const GiftData* row = PackageOf(visit, request.productId);
        if (!row || row->costType != CostType::CP || row->cost != paid) return {};
        auto reply = goods(DeliverPackage(visit, request.productId));
        reply.packageInfo = PackagesOf(visit);
        return reply;
    }
    case PurchaseType::Cash: {
        const auto* row = visit.tables.Find<ShopData>(id);
        if (!row || row->shopItemType != ShopItemType::Cash || row->costType != CostType::CP ||
            row->cost != paid)
            return {};
        return PurchaseVerifyResponse{.rewardItems = {*Give(visit, EItemType::Cash, 0, row->num)}};
    }
    case PurchaseType::LimitGiftBag: {
        const auto* row = visit.tables.Find<LimitedPackData>(id);
        if (!row || row->purchaseId != paid) return {};
        return goods(DeliverPack(visit, id));
    }
    case PurchaseType::Subscription: {
        const ESubsriptionType tier = TierOf(visit, paid);
        if (tier == ESubsriptionType::None) return {};
        Subscribe(visit, tier, token);
        return PurchaseVerifyResponse{.subscription = SubscriptionOf(visit)};
    }
    case PurchaseType::Placard:
        if (paid != kSeasonPassProduct) return {};
        BuySeasonPass(visit);
        return PurchaseVerifyResponse{};
    case PurchaseType::ClubBox: {
        const ClubConfigData& club = visit.tables.GetAllData<ClubConfigData>().at(0);
        if (paid != club.clubChestPurchasePoint) return {};
        ShareChest(visit);
        return PurchaseVerifyResponse{.chestRewardItems = OpenChest(visit, club.clubChestPurchase)};
    }
    case PurchaseType::DailyChallenge:
        if (paid != kChallengeTriesProduct) return {};
        return PurchaseVerifyResponse{.challengeInfo = DeliverTries(visit)};
    case PurchaseType::Tournament:
        if (auto cup = DeliverCupEntry(visit, paid)) return PurchaseVerifyResponse{.tournamentInfo = cup};
        return {};
    }
    return {};
}

ServerMsg<PurchaseVerifyResponse> Verify(Visit& visit, const PurchaseVerifyRequest& request) {
    const auto& products = visit.tables.GetAllData<IdentifierData>();
    const auto paid = std::ranges::find(products, request.identifierId, &IdentifierData::cpAndroid);
    const auto receipt = ReceiptOf(visit, request);
    if (paid == products.end() || !receipt) return {EErrorCode::OrderVerifyFailed};
    if (!IsFirstOf(visit, receipt->token)) return {EErrorCode::OrderAlreadyVerified};
    // Clients keep the receipt of what can't be delivered yet, as nothing of this is kept.
    auto delivered = Deliver(visit, request, paid->id, receipt->token);
    if (!delivered) return {EErrorCode::ProductNotFound};

    Profile& profile = visit.Mine<Profile>();
    profile.consumeMoney += int(std::lround(engine::ParseNumber<double>(paid->price).value_or(0) * 100));
    delivered->consumeMoney = profile.consumeMoney;
    return {.data = std::move(delivered)};
}

}

Routes PurchaseRoutes() {
    static constexpr Route routes[] = {{"ShopOrderVerify", Kind::Finishes, Follow<Verify>}};
    return routes;
}

}
