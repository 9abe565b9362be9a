// Purchases with real money, subscriptions and gift bags.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>
#include <vector>

namespace game {

enum class PurchaseType;
struct GiftBagRewardResponse;
struct GoogleReceiptData;
struct PurchaseVerifyResponse;

namespace NetworkManager {

IRequest* PurchaseVerify(const std::string& identifierId, const std::string& receipt,
                         const std::string& transactionId, PurchaseType type, const std::string& productId,
                         Callback<std::optional<PurchaseVerifyResponse>> callback);
IRequest* SubscriptionQueryRequest(const std::string& iosReceipt,
                                   const std::vector<GoogleReceiptData>& googleReceipts, bool isRestore,
                                   Callback<> callback);
IRequest* SubscriptionRefreshRequest(Callback<> callback);
IRequest* PrettyRefreshRequest(Callback<> callback); // the gift bags and the subscription
IRequest* LimitFreeGiftBagRequest(int id, Callback<std::optional<GiftBagRewardResponse>> callback);

}

}
