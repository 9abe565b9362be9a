// Requests about the shop, where coins and cash buy packages, chests, material and coins, and the replies. In
// those, `coin` and `cash` are what the player has afterwards.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

// A package that is on offer to the player.
struct ShopPackage {
    std::string uuid;            // of this offer
    int id = 0;                  // of its GiftData
    std::int64_t timeRemain = 0; // seconds left; -1 without an end
    int buyCount = 0;            // how often the player has bought it
    bool isShopShow = false;     // it stands in the shop, too
    FIELDS(uuid, id, timeRemain, buyCount, isShopShow)
};

struct ShopBox {
    int id = 0;                  // of its ShopData
    std::int64_t adRemainCD = 0; // seconds until a video opens it again
    int remainCount = 0;         // how often a video still opens it today
    std::int64_t remainTime = 0; // seconds that it is still on offer, if it has such an end
    FIELDS(id, adRemainCD, remainCount, remainTime)
};

struct ShopInfoRequest {
    std::int64_t timeStamp = 0; // Unix time in seconds
    RequestPlayer requestPlayer;
    FIELDS(timeStamp, requestPlayer)
};

struct ShopInfoResponse {
    std::vector<ShopPackage> packageInfo;
    std::vector<ShopBox> boxInfo;
    FIELDS(packageInfo, boxInfo)
};

struct GetShopPackageRequest {
    RequestPlayer requestPlayer;
    std::string packageUuid;
    FIELDS(requestPlayer, packageUuid)
};

struct GetShopPackageResponse {
    std::vector<RewardItem> rewardItems, chestRewardItems; // chestRewardItems: from opened chests
    std::int64_t coin = 0, cash = 0;
    std::vector<ShopPackage> packageInfo;
    FIELDS(rewardItems, chestRewardItems, coin, cash, packageInfo)
};

// Sent as a number: new members come last.
enum class EGetShopBoxMethod { WatchAd, GetOne, GetTen, GetFreeOne };

struct GetShopBoxRequest {
    RequestPlayer requestPlayer;
    EGetShopBoxMethod getMethod{};
    int shopBoxId = 0;          // a ShopData id
    std::int64_t timeStamp = 0; // Unix time in seconds
    FIELDS(requestPlayer, getMethod, shopBoxId, timeStamp)
};

struct GetShopBoxResponse {
    std::vector<RewardItem> rewardItems;
    // As in ShopBox.
    std::int64_t adRemainCD = 0;
    int remainCount = 0;
    std::int64_t remainTime = 0;
    EGetShopBoxMethod method{};
    FIELDS(rewardItems, adRemainCD, remainCount, remainTime, method)
};

struct BuyShopCurrencyRequest {
    RequestPlayer requestPlayer;
    int id = 0; // of its ShopData
    FIELDS(requestPlayer, id)
};

struct BuyShopCurrencyResponse {
    std::int64_t coin = 0, cash = 0;
    FIELDS(coin, cash)
};

struct BuyShopMaterialRequest {
    RequestPlayer requestPlayer;
    int shopConfigId = 0; // its ShopData
    int num = 0;          // how many
    FIELDS(requestPlayer, shopConfigId, num)
};

struct BuyShopMaterialResponse {
    std::optional<RewardItem> materialItem;
    std::int64_t coin = 0, cash = 0;
    FIELDS(materialItem, coin, cash)
};

// ---- the chest that falls from the sky in the lobby once a day

enum class GetMethod { cash, watchAd };

using SkyFallPackageRequest = PlayerRequest;
struct SkyFallPackageResponse {
    std::string uuid; // of this offer; empty: none comes now
    int id = 0;       // of its BoxData
    FIELDS(uuid, id)
};

struct GetSkyFallPackageRequest {
    RequestPlayer requestPlayer;
    std::string packageUuid;
    GetMethod method{};
    FIELDS(requestPlayer, packageUuid, method)
};

struct GetSkyFallPackageResponse {
    std::vector<RewardItem> rewardItems;
    FIELDS(rewardItems)
};

}
