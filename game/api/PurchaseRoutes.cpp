#include "game/api/PurchaseRoutes.h"

#include "common/records/PurchaseRecords.h"
#include "engine/base/Text.h"
#include "game/api/SendRequest.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/AntiAddictionSdkManager.h"
#include "game/data/managers/BowlingChallengeManager.h"
#include "game/data/managers/PerttyManager.h"
#include "game/data/managers/TokenManager.h"

namespace game::NetworkManager {

namespace {

void StoreSubscription(const std::optional<Subscription>& subscription) {
    Perks().RefreshSubscriptionData(subscription);
    SignalMgr::Raise<EGameEvent::OnChangeAvatar>(); // some pictures are only for subscribers
    SignalMgr::Raise<EGameEvent::SubscriptionSyncData>();
}

void CountTakenBag(int id) {
    Perks().SetServerGiftBagData(id);
    SignalMgr::Raise<EGameEvent::RefreshLimitDot>();
}

// What was bought, besides the rewards, changes what the player can do.
void StorePurchase(PurchaseType type, const std::string& productId, const PurchaseVerifyResponse& reply) {
    if (reply.tournamentInfo) Cups().SetTournamentInfo(*reply.tournamentInfo);
    if (reply.challengeInfo) Challenge().StoreInfo(*reply.challengeInfo);
    switch (type) {
    case PurchaseType::Subscription:
        return StoreSubscription(reply.subscription);
    case PurchaseType::Placard: // the season pass
        Pass().TokenBuy = true;
        return SignalMgr::Raise<EGameEvent::TokenRefresh>();
    case PurchaseType::LimitGiftBag:
        return CountTakenBag(engine::ParseNumber<int>(productId).value_or(-1)); // -1: none that is known
    case PurchaseType::ShopPackage:
        return Shop().StoreShopPackage(reply.packageInfo);
    case PurchaseType::Cash:
    case PurchaseType::Tournament:
    case PurchaseType::ClubBox:
    case PurchaseType::DailyChallenge:
        return; // the rewards, and what stands above, are all
    }
}

}

IRequest* PurchaseVerify(const std::string& identifierId, const std::string& receipt,
                         const std::string& transactionId, PurchaseType type, const std::string& productId,
                         Callback<std::optional<PurchaseVerifyResponse>> callback) {
    constexpr int kInterval = 1, kTimeout = 60; // seconds
    const PurchaseVerifyRequest request{.identifierId = identifierId,
                                        .receipt = receipt,
                                        .transactionId = transactionId,
                                        .type = type,
                                        .productId = productId};
    return SendRequest<PurchaseVerifyResponse>(
        Route("ShopOrderVerify", ERequestType::Once, kInterval, kTimeout), request,
        [type, productId](const PurchaseVerifyResponse& reply) {
            Player().GetRewardItem(reply.rewardItems);
            Player().GetRewardItem(reply.chestRewardItems);
            StorePurchase(type, productId, reply);
            AntiAddictionSdkManager::Instance().TotalConsumse = reply.consumeMoney;
        },
        callback);
}

IRequest* SubscriptionQueryRequest(const std::string& iosReceipt,
                                   const std::vector<GoogleReceiptData>& googleReceipts, bool isRestore,
                                   Callback<> callback) {
    const QuerySubscriptionRequest request{
        .iosReceipt = iosReceipt, .googleReceiptList = googleReceipts, .isRestore = isRestore};
    return SendRequest<QuerySubscriptionResponse>(
        "QuerySubscription", request,
        [](const QuerySubscriptionResponse& reply) { StoreSubscription(reply.subscriptionData); }, callback);
}

IRequest* SubscriptionRefreshRequest(Callback<> callback) {
    return SendRequest<RefreshSubscriptionResponse>(
        "RefreshSubscription", PlayerRequest{},
        [](const RefreshSubscriptionResponse& reply) { StoreSubscription(reply.subscriptionData); },
        callback);
}

IRequest* PrettyRefreshRequest(Callback<> callback) {
    return SendRequest<PrettyResponseData>(
        Casual("LimitGiftBag"), PlayerRequest{},
        [](const PrettyResponseData& reply) {
            Perks().GiftBagDatas = reply.giftBagdatas;
            Perks().Time = Countdown(reply.time);
            Perks().RefreshSubscriptionData(reply.subscriptionData);
        },
        callback);
}

IRequest* LimitFreeGiftBagRequest(int id, Callback<std::optional<GiftBagRewardResponse>> callback) {
    return SendRequest<GiftBagRewardResponse>(
        "LimitFreeGiftBag", GiftBagRewardRequest{.id = id},
        [id](const GiftBagRewardResponse& reply) {
            Player().GetRewardItem(reply.datas);
            Player().GetRewardItem(reply.boxDatas);
            CountTakenBag(id);
        },
        callback);
}

}
