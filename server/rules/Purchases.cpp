// Delivers what players have paid for with real money, in the store of their device. The game sends the
// store's receipt, again and again until the server has answered. Its `identifierId` is the store's product,
// as the receipt's `productId`; its own `productId` is a row of our tables.
#include "common/Find.h"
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

// The receipt, if it is that of this very purchase. No store is asked, so only developers' servers deliver
// anything (`trustsOutsideIds`). Games send "(" in place of "+".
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

PurchaseVerifyResponse ReplyWith(Goods goods) {
    return {std::move(goods.items), std::move(goods.fromChests)};
}

// Gives what was ordered, also if it has run out or been sold meanwhile. Nothing when it isn't for sale at
// this price. `paid`: the row of the store's product.
std::optional<PurchaseVerifyResponse> Deliver(Visit& visit, const PurchaseVerifyRequest& request, int paid,
                                              const std::string& token) {
    const int id = engine::ParseNumber<int>(request.productId).value_or(-1);
    switch (request.type) {
    case PurchaseType::ShopPackage: {
        const GiftData* row = PackageOf(visit, request.productId);
        if (!row || row->costType != CostType::CP || row->cost != paid) return {};
        PurchaseVerifyResponse reply =
            ReplyWith(DeliverPackage(visit, request.productId).value()); // of `row`
        reply.packageInfo = PackagesOf(visit);
        return reply;
    }
    case PurchaseType::Cash: {
        const auto* row = visit.tables.Find<ShopData>(id);
        if (!row || row->shopItemType != ShopItemType::Cash || row->costType != CostType::CP ||
            row->cost != paid)
            return {};
        return PurchaseVerifyResponse{.rewardItems = {Give(visit, EItemType::Cash, 0, row->num).value()}};
    }
    case PurchaseType::LimitGiftBag: {
        const auto* row = visit.tables.Find<LimitedPackData>(id);
        if (!row || row->purchaseId != paid) return {};
        return ReplyWith(DeliverPack(visit, id).value()); // of `row`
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
        const ClubConfigData& rules = ClubRules(visit);
        if (paid != rules.clubChestPurchasePoint) return {};
        ShareChest(visit);
        return PurchaseVerifyResponse{.chestRewardItems = OpenChest(visit, rules.clubChestPurchase)};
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
    const auto* paid = FindBy(products, request.identifierId, &IdentifierData::cpAndroid);
    const auto receipt = ReceiptOf(visit, request);
    if (!paid || !receipt) return {EErrorCode::OrderVerifyFailed};
    if (!TakePurchase(visit, receipt->token)) // renewals of a subscription come by QuerySubscription
        return {EErrorCode::OrderAlreadyVerified};
    // When it can't be delivered yet, nothing is saved, and games keep the receipt to ask again later.
    auto delivered = Deliver(visit, request, paid->id, receipt->token);
    if (!delivered) return {EErrorCode::ProductNotFound};

    Profile& profile = visit.Mine<Profile>();
    const double price = engine::ParseNumber<double>(paid->price).value_or(0); // dollars
    profile.consumeMoney += int(std::lround(price * 100));
    delivered->consumeMoney = profile.consumeMoney;
    return {.data = std::move(delivered)};
}

}

static constexpr Route kPurchaseRoutes[] = {{"ShopOrderVerify", Kind::Finishes, Follow<Verify>}};
Routes PurchaseRoutes() { return kPurchaseRoutes; }

}
