// Requests about purchases with real money, subscriptions and gift bags, and the replies. Players pay in an
// app store; the server looks at the store's receipt and delivers. Some gift bags are free.
#pragma once
#include "common/records/DailyChallengeRecords.h"
#include "common/records/Envelopes.h"
#include "common/records/ShopRecords.h"
#include "common/records/TournamentRecords.h"

namespace game {

// Enums are sent as numbers: new members come last.
enum class PurchaseType { // what is bought. Placard: the season pass
    ShopPackage,
    Cash,
    Tournament,
    Placard,
    LimitGiftBag,
    Subscription,
    ClubBox,
    DailyChallenge
};

enum class ESubsriptionType { None, Basic, Premium, Upgrade };
enum class ESubsPlatformType { Android, IOS };
enum class ESubscriptionCrossType { None, Google, IOS };

struct Subscription {
    ESubsPlatformType platformType{};
    ESubsriptionType type{};
    int leftDay = 0; // seconds left, in spite of its name
    int avatarId = 0;
    ESubscriptionCrossType crossType{}; // the store of the other platform, if it was bought there
    std::optional<RewardItem> rewardItem;
    bool isPauseSubs = false;
    bool hadFreeDays = false; // the player had the free days that come with the first subscription
    FIELDS(platformType, type, leftDay, avatarId, crossType, rewardItem, isPauseSubs, hadFreeDays)
};

// What an app store writes in a receipt.
struct PurchaseData {
    std::string orderId, packageName, productId;
    FIELDS(orderId, packageName, productId)
};

struct PurchaseVerifyRequest {
    RequestPlayer requestPlayer;
    std::string identifierId; // the product's name in the store
    std::string receipt, transactionId;
    bool sandBox = false; // nobody has paid: the store was only tested
    PurchaseType type{};
    std::string productId; // what is bought, by `type`: mostly the id of a row or package
    FIELDS(requestPlayer, identifierId, receipt, transactionId, sandBox, type, productId)
};
template <> inline constexpr std::size_t kLongestText<PurchaseVerifyRequest> = kAnyLength; // for the receipt

// What was delivered. What the purchase has changed is there as it is now.
struct PurchaseVerifyResponse {
    std::vector<RewardItem> rewardItems, chestRewardItems; // chestRewardItems: from opened chests
    std::optional<TournamentInfo> tournamentInfo;
    std::vector<ShopPackage> packageInfo;
    std::optional<Subscription> subscription;
    int consumeMoney = 0; // that the player has spent so far, in US cents
    std::optional<ChallengeInfo> challengeInfo;
    FIELDS(rewardItems, chestRewardItems, tournamentInfo, packageInfo, subscription, consumeMoney,
           challengeInfo)
};

struct LimitGiftBagData {
    int id = 0;    // of its LimitedPackData
    int count = 0; // how many the player has had today
    FIELDS(id, count)
};

// Which gift bags are there, and whether the player has a subscription.
using PrettyRequestData = PlayerRequest;
struct PrettyResponseData {
    std::vector<LimitGiftBagData> giftBagdatas;
    int time = 0; // seconds until the gift bags begin anew
    std::optional<Subscription> subscriptionData;
    FIELDS(giftBagdatas, time, subscriptionData)
};

struct GoogleReceiptData {
    std::string packageName, productId, purchaseToken;
    FIELDS(packageName, productId, purchaseToken)
};

struct QuerySubscriptionRequest {
    RequestPlayer requestPlayer;
    std::string iosReceipt;
    std::vector<GoogleReceiptData> googleReceiptList;
    bool isRestore = false; // the player asks for what was bought with another account or device
    FIELDS(requestPlayer, iosReceipt, googleReceiptList, isRestore)
};
template <> inline constexpr std::size_t kLongestText<QuerySubscriptionRequest> = kAnyLength;

struct QuerySubscriptionResponse {
    std::optional<Subscription> subscriptionData;
    FIELDS(subscriptionData)
};

using RefreshSubscriptionRequest = PlayerRequest;
using RefreshSubscriptionResponse = QuerySubscriptionResponse;

// Takes a free gift bag.
struct GiftBagRewardRequest {
    RequestPlayer requestPlayer;
    int id = 0;
    FIELDS(requestPlayer, id)
};

struct GiftBagRewardResponse {
    std::vector<RewardItem> datas, boxDatas; // boxDatas: from opened chests
    FIELDS(datas, boxDatas)
};

}
