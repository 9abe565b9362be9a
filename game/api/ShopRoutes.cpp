#include "game/api/ShopRoutes.h"

#include "common/records/AccountRecords.h"
#include "common/records/ShopRecords.h"
#include "common/tables/ShopTables.h"
#include "game/api/SendRequest.h"
#include "game/core/util/Times.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GiftBagManager.h"

namespace game::NetworkManager {

namespace {

// The reply doesn't tell how much money is left. The server may give a chest for nothing that has a price.
void PayForBox(int shopConfigId, EGetShopBoxMethod asked, EGetShopBoxMethod given) {
    using enum EGetShopBoxMethod;
    const bool isPaid = given != GetFreeOne && (asked == GetOne || asked == GetTen);
    const ShopData* row = FindRow<ShopData>(shopConfigId);
    if (!row || !isPaid) return;
    const int price = asked == GetTen ? row->tenPrice : row->cost;
    if (row->costType == CostType::Coin) Player().ConsumeCoin(price);
    if (row->costType == CostType::Cash) Player().ConsumeCash(price);
}

}

IRequest* GetShopInfo(Callback<> callback) {
    return SendRequest<ShopInfoResponse>(
        "ShopInfo", ShopInfoRequest{.timeStamp = Util::GetCurrentTimeOffset()},
        [](const ShopInfoResponse& reply) {
            Shop().StoreShopData(reply);
            Bags().SetShopBagData(reply.packageInfo);
        },
        callback);
}

IRequest* GetShopPackage(const std::string& uuid,
                         Callback<std::vector<RewardItem>, std::vector<RewardItem>> callback) {
    return SendRequest<GetShopPackageResponse>(
        "ShopBuyPackage", GetShopPackageRequest{.packageUuid = uuid},
        [uuid](EErrorCode code, const std::optional<GetShopPackageResponse>& reply) {
            // The package's time is over, or it was bought before, and that answer was lost.
            if (code == EErrorCode::ProductNotFound) Bags().RemoveGiftBagData(uuid);
            if (code != EErrorCode::None || !reply) return;
            Player().GetRewardItem(reply->rewardItems);
            Player().GetRewardItem(reply->chestRewardItems);
            Player().UpdateCurrencies(reply->coin, reply->cash); // sets what the rewards have been added to
            Shop().StoreShopPackage(reply->packageInfo);
        },
        callback, &GetShopPackageResponse::rewardItems, &GetShopPackageResponse::chestRewardItems);
}

IRequest* GetShopBox(int shopConfigId, EGetShopBoxMethod method, Callback<std::vector<RewardItem>> callback) {
    const GetShopBoxRequest request{
        .getMethod = method, .shopBoxId = shopConfigId, .timeStamp = Util::GetCurrentTimeOffset()};
    return SendRequest<GetShopBoxResponse>(
        "ShopUnlockBox", request,
        [=](EErrorCode code, const std::optional<GetShopBoxResponse>& reply) {
            if (method == EGetShopBoxMethod::GetFreeOne && code == EErrorCode::ProductNotFound)
                Player().FinishTutorial(ETutorialType::Chest); // it was opened, and that answer was lost
            const bool isRefused = code == EErrorCode::ProductNotFound || code == EErrorCode::ChestAdCD;
            if (!reply || (code != EErrorCode::None && !isRefused)) return;
            if (!isRefused) {
                PayForBox(shopConfigId, method, reply->method);
                Player().GetRewardItem(reply->rewardItems);
            }
            Shop().UpdateBoxAdRemainTime(shopConfigId, reply->adRemainCD, reply->remainCount,
                                         reply->remainTime);
        },
        callback, &GetShopBoxResponse::rewardItems);
}

IRequest* BuyShopCurrency(int shopConfigId, Callback<> callback) {
    return SendRequest<BuyShopCurrencyResponse>(
        "ShopBuyCoin", BuyShopCurrencyRequest{.id = shopConfigId},
        [](const BuyShopCurrencyResponse& reply) { Player().UpdateCurrencies(reply.coin, reply.cash); },
        callback);
}

IRequest* BuyShopMaterial(int shopConfigId, int num, Callback<std::optional<RewardItem>> callback) {
    return SendRequest<BuyShopMaterialResponse>(
        "ShopBuyMaterial", BuyShopMaterialRequest{.shopConfigId = shopConfigId, .num = num},
        [](const BuyShopMaterialResponse& reply) {
            Player().UpdateCurrencies(reply.coin, reply.cash);
            Player().GetRewardItem(reply.materialItem); // no money
        },
        callback, &BuyShopMaterialResponse::materialItem);
}

}
