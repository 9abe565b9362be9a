// Purchases with real money, subscriptions and gift bags.
#pragma once
#include "common/records/DailyChallengeRecords.h"
#include "common/records/Envelopes.h"
#include "common/records/ShopRecords.h"
#include "common/records/TournamentRecords.h"

namespace game {

enum class PurchaseType {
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
    int leftDay = 0, avatarId = 0;
    ESubscriptionCrossType crossType{};
    std::optional<RewardItem> rewardItem;
    bool isPauseSubs = false, hadFreeDays = false; // which only the first one brings
    FIELDS(platformType, type, leftDay, avatarId, crossType, rewardItem, isPauseSubs, hadFreeDays)
};

// What a store writes in a receipt.
struct PurchaseData {
    std::string orderId, packageName, productId;
    FIELDS(orderId, packageName, productId)
};

struct PurchaseVerifyRequest {
    RequestPlayer requestPlayer;
    std::string identifierId, receipt, transactionId;
    bool sandBox = false;
    PurchaseType type{};
    std::string productId;
    FIELDS(requestPlayer, identifierId, receipt, transactionId, sandBox, type, productId)
};
template <> inline constexpr std::size_t kLongestText<PurchaseVerifyRequest> =
    kAnyLength; // a store's receipt

struct PurchaseVerifyResponse {
    std::vector<RewardItem> rewardItems, chestRewardItems;
    std::optional<TournamentInfo> tournamentInfo;
    std::vector<ShopPackage> packageInfo;
    std::optional<Subscription> subscription;
    int consumeMoney = 0;
    std::optional<ChallengeInfo> challengeInfo;
    FIELDS(rewardItems, chestRewardItems, tournamentInfo, packageInfo, subscription, consumeMoney,
           challengeInfo)
};

struct LimitGiftBagData {
    int id = 0, count = 0;
    FIELDS(id, count)
};

using PrettyRequestData = PlayerRequest;

struct PrettyResponseData {
    std::vector<LimitGiftBagData> giftBagdatas;
    int time = 0; // seconds left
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
    bool isRestore = false;
    FIELDS(requestPlayer, iosReceipt, googleReceiptList, isRestore)
};
template <> inline constexpr std::size_t kLongestText<QuerySubscriptionRequest> = kAnyLength;

struct QuerySubscriptionResponse {
    std::optional<Subscription> subscriptionData;
    FIELDS(subscriptionData)
};

using RefreshSubscriptionRequest = PlayerRequest;

struct RefreshSubscriptionResponse {
    std::optional<Subscription> subscriptionData;
    FIELDS(subscriptionData)
};

struct GiftBagRewardRequest {
    RequestPlayer requestPlayer;
    int id = 0;
    FIELDS(requestPlayer, id)
};

struct GiftBagRewardResponse {
    std::vector<RewardItem> datas, boxDatas;
    FIELDS(datas, boxDatas)
};

}
