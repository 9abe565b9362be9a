// The shop's offers and what coins and cash buy there.
#pragma once
#include "common/records/CommonRecords.h"

namespace game {

struct ShopPackage {
    std::string uuid;
    int id = 0;                  // of its GiftData
    std::int64_t timeRemain = 0; // seconds left; -1 without an end
    int buyCount = 0;
    bool isShopShow = false;
    FIELDS(uuid, id, timeRemain, buyCount, isShopShow)
};

struct ShopBox {
    int id = 0;                  // of its BoxData
    std::int64_t adRemainCD = 0; // seconds until a video opens it again
    int remainCount = 0;
    std::int64_t remainTime = 0; // seconds left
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
    std::vector<RewardItem> rewardItems, chestRewardItems;
    std::int64_t coin = 0, cash = 0;
    std::vector<ShopPackage> packageInfo;
    FIELDS(rewardItems, chestRewardItems, coin, cash, packageInfo)
};

enum class EGetShopBoxMethod { WatchAd, GetOne, GetTen, GetFreeOne };

struct GetShopBoxRequest {
    RequestPlayer requestPlayer;
    EGetShopBoxMethod getMethod{};
    int shopBoxId = 0;
    std::int64_t timeStamp = 0; // Unix time in seconds
    FIELDS(requestPlayer, getMethod, shopBoxId, timeStamp)
};

struct GetShopBoxResponse {
    std::vector<RewardItem> rewardItems;
    std::int64_t adRemainCD = 0; // seconds until a video opens it again
    int remainCount = 0;
    std::int64_t remainTime = 0; // seconds left
    EGetShopBoxMethod method{};
    FIELDS(rewardItems, adRemainCD, remainCount, remainTime, method)
};

struct BuyShopCurrencyRequest {
    RequestPlayer requestPlayer;
    int id = 0;
    FIELDS(requestPlayer, id)
};

struct BuyShopCurrencyResponse {
    std::int64_t coin = 0, cash = 0;
    FIELDS(coin, cash)
};

struct BuyShopMaterialRequest {
    RequestPlayer requestPlayer;
    int shopConfigId = 0, num = 0;
    FIELDS(requestPlayer, shopConfigId, num)
};

struct BuyShopMaterialResponse {
    std::optional<RewardItem> materialItem;
    std::int64_t coin = 0, cash = 0;
    FIELDS(materialItem, coin, cash)
};

enum class GetMethod { cash, watchAd };

using SkyFallPackageRequest = PlayerRequest;

struct SkyFallPackageResponse {
    std::string uuid;
    int id = 0;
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
