// Routes about purchases with real money, subscriptions, and gift bags, which can be had some times a day.
#pragma once
#include "game/api/NetworkManager.h"

#include <optional>
#include <vector>

namespace game {
enum class PurchaseType;
struct GiftBagRewardResponse;
struct GoogleReceiptData;
struct PurchaseVerifyResponse;
}

namespace game::NetworkManager {

// Sends the store's receipt. The server delivers what was bought: `identifierId` is its name in the store,
// and `productId` says which offer of this type it is: a package's uuid, or a gift bag's number.
IRequest* PurchaseVerify(const std::string& identifierId, const std::string& receipt,
                         const std::string& transactionId, PurchaseType type, const std::string& productId,
                         Callback<std::optional<PurchaseVerifyResponse>> callback);
// Tells the server which subscriptions the store knows, and gets what the player has by them.
IRequest* SubscriptionQueryRequest(const std::string& iosReceipt,
                                   const std::vector<GoogleReceiptData>& googleReceipts, bool isRestore,
                                   Callback<> callback);
IRequest* SubscriptionRefreshRequest(Callback<> callback);
IRequest* PrettyRefreshRequest(Callback<> callback); // the gift bags and the subscription
// Takes a gift bag that is free.
IRequest* LimitFreeGiftBagRequest(int id, Callback<std::optional<GiftBagRewardResponse>> callback);

}
