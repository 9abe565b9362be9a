#include "server/rules/Shop.h"

#include "common/records/AccountRecords.h"
#include "common/records/ShopRecords.h"
#include "common/tables/EquipmentChest.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Chests.h"
#include "server/rules/FairPlay.h"
#include "server/rules/Packages.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

constexpr int kSkyFallChest = 102;
constexpr std::int64_t kSkyFallPause = kDay;

// ---- chests

struct ChestVideos {
    static constexpr const char* kTopic = "chest videos";
    std::int64_t day = 0, readyAt = 0;
    std::map<std::string, int> counts; // today, by offer
    FIELDS(day, readyAt, counts)
};

int& VideosOf(Visit& visit, const ShopData& row) {
    ChestVideos& videos = visit.Mine<ChestVideos>();
    if (videos.day != Today(visit)) videos = {.day = Today(visit), .readyAt = videos.readyAt};
    return videos.counts[std::to_string(row.id)];
}

// Seconds; 0 when it is over, nothing when there is no end.
std::optional<std::int64_t> OfferLeft(const Visit& visit, const ShopData& row) {
    const OperationData& operation = visit.tables.operation;
    if (!std::ranges::count(operation.weekOffers, row.id)) return {};
    return std::max(operation.weekOfferDays * kDay - visit.now % kWeekSeconds, std::int64_t(0));
}

ShopBox Describe(Visit& visit, const ShopData& row) {
    if (!row.IsFreeBox()) return {.id = row.id, .remainTime = OfferLeft(visit, row).value_or(0)};
    const int left = std::max(row.limitBuyTime - VideosOf(visit, row), 0);
    std::int64_t wait = std::max(visit.Mine<ChestVideos>().readyAt - visit.now, std::int64_t(0));
    if (wait > row.adCoolDown) wait = 0; // the clock was wrong
    return {.id = row.id, .adRemainCD = left ? wait : DayLeft(visit), .remainCount = left};
}

GetShopBoxResponse Answer(Visit& visit, const ShopData& row, EGetShopBoxMethod method,
                          std::vector<RewardItem> rewards = {}) {
    const ShopBox box = Describe(visit, row);
    return {std::move(rewards), box.adRemainCD, box.remainCount, box.remainTime, method};
}

// The first one is free, and the guide to it is over.
bool TakeGuideChest(Visit& visit, const ShopData& row) {
    auto& tutorials = visit.Mine<Profile>().tutorials;
    if (!row.IsFreeBox() || std::ranges::count(tutorials, int(ETutorialType::Chest))) return false;
    tutorials.push_back(int(ETutorialType::Chest));
    return true;
}

bool TakeVideoChest(Visit& visit, const ShopData& row) {
    const ShopBox box = Describe(visit, row);
    if (!HasVideos(visit) || box.remainCount <= 0 || box.adRemainCD > 0) return false;
    VideosOf(visit, row)++;
    visit.Mine<ChestVideos>().readyAt = visit.now + row.adCoolDown;
    return true;
}

ServerMsg<GetShopBoxResponse> Unlock(Visit& visit, const GetShopBoxRequest& request) {
    const auto* row = visit.tables.Find<ShopData>(request.shopBoxId);
    if (!row || row->shopItemType != ShopItemType::Box || row->costType == CostType::CP ||
        OfferLeft(visit, *row) == 0)
        return {EErrorCode::ProductNotFound};
    const EGetShopBoxMethod method = request.getMethod;
    const bool isTen = method == EGetShopBoxMethod::GetTen;
    if (isTen || method == EGetShopBoxMethod::GetOne) {
        const int price = isTen ? row->tenPrice : row->cost;
        const auto currency = row->costType == CostType::Cash ? CurrencyType::Cash : CurrencyType::Coin;
        if (price <= 0) return {EErrorCode::ProductNotFound};
        if (auto missing = Pay(visit, currency, price); missing != EErrorCode::None) return {missing};
    } else if (method == EGetShopBoxMethod::GetFreeOne) {
        if (!TakeGuideChest(visit, *row)) return {EErrorCode::ProductNotFound, Answer(visit, *row, method)};
    } else if (!TakeVideoChest(visit, *row)) {
        return {EErrorCode::ChestAdCD, Answer(visit, *row, method)};
    }
    const bool isFirst = method == EGetShopBoxMethod::GetFreeOne;
    auto rewards = OpenChest(visit, row->itemId, isTen ? 10 : 1, isFirst);
    return {.data = Answer(visit, *row, method, std::move(rewards))};
}

ServerMsg<ShopInfoResponse> TellShop(Visit& visit, const ShopInfoRequest&) { return {.data = ShopOf(visit)}; }

// ---- coins for cash

ServerMsg<BuyShopCurrencyResponse> BuyCoins(Visit& visit, const BuyShopCurrencyRequest& request) {
    const auto* row = visit.tables.Find<ShopData>(request.id);
    if (!row || row->shopItemType != ShopItemType::Coins || row->costType != CostType::Cash)
        return {EErrorCode::BuyCurrencyTypeError};
    if (auto missing = Pay(visit, CurrencyType::Cash, row->cost); missing != EErrorCode::None)
        return {missing};
    Give(visit, EItemType::Coin, 0, row->num);
    const Wallet& wallet = visit.Mine<Wallet>();
    return {.data = BuyShopCurrencyResponse{wallet.coin, wallet.cash}};
}

// ---- from the sky

struct SkyFall {
    static constexpr const char* kTopic = "sky fall";
    std::string uuid; // until it is taken
    std::int64_t nextAt = 0;
    FIELDS(uuid, nextAt)
};

// Told once: players who close it don't want it.
ServerMsg<SkyFallPackageResponse> OfferFromSky(Visit& visit, const SkyFallPackageRequest&) {
    SkyFall& offer = visit.Mine<SkyFall>();
    const std::int64_t wait = offer.nextAt - visit.now;
    if (wait > 0 && wait <= kSkyFallPause) return {.data = SkyFallPackageResponse{}};
    offer = {engine::Concat("sky-", visit.now), visit.now + kSkyFallPause};
    return {.data = SkyFallPackageResponse{offer.uuid, kSkyFallChest}};
}

ServerMsg<GetSkyFallPackageResponse> TakeFromSky(Visit& visit, const GetSkyFallPackageRequest& request) {
    SkyFall& offer = visit.Mine<SkyFall>();
    if (offer.uuid.empty() || offer.uuid != request.packageUuid) return {EErrorCode::ProductNotFound};
    if (request.method == GetMethod::cash) {
        if (auto missing = Pay(visit, CurrencyType::Cash, visit.tables.Global().skyfallCashCost);
            missing != EErrorCode::None)
            return {missing};
    } else if (!HasVideos(visit)) {
        return {EErrorCode::ProductNotFound};
    }
    offer.uuid.clear();
    return {.data = GetSkyFallPackageResponse{OpenChest(visit, kSkyFallChest)}};
}

}

ShopInfoResponse ShopOf(Visit& visit) {
    ShopInfoResponse shop{.packageInfo = PackagesOf(visit)};
    for (const ShopData& row : visit.tables.GetAllData<ShopData>())
        if (row.shopItemType == ShopItemType::Box && row.id != kEquipmentChest && OfferLeft(visit, row) != 0)
            shop.boxInfo.push_back(Describe(visit, row));
    // What is free comes first.
    std::ranges::stable_partition(
        shop.boxInfo, [&](const ShopBox& box) { return visit.tables.Find<ShopData>(box.id)->IsFreeBox(); });
    return shop;
}

Routes ShopRoutes() {
    static constexpr Route routes[] = {
        {"ShopInfo", Kind::Asks, Follow<TellShop>},
        {"ShopBuyCoin", Kind::Changes, Follow<BuyCoins>},
        {"ShopUnlockBox", Kind::Changes, Follow<Unlock>},
        {"SkyFallPackage", Kind::Changes, Follow<OfferFromSky>},
        {"GetSkyFallPackage", Kind::Changes, Follow<TakeFromSky>},
    };
    return routes;
}

}
