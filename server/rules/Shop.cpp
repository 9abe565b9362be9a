#include "server/rules/Shop.h"

#include "common/records/AccountRecords.h"
#include "common/records/ShopRecords.h"
#include "common/tables/EquipmentChest.h"
#include "engine/base/Log.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Chests.h"
#include "server/rules/Packages.h"
#include "server/rules/Rows.h"
#include "server/rules/Times.h"
#include "server/rules/Videos.h"

namespace game::server {

namespace {

// ---- chests

// Some chests are given for a video, so often a day, and not at once again.
struct ChestVideos {
    static constexpr const char* kTopic = "chest videos";
    std::int64_t day = 0;
    std::int64_t readyAt = 0;          // when the next one can be watched
    std::map<std::string, int> counts; // of those watched on `day`, by the id of the chest's row
    FIELDS(day, readyAt, counts)
};

int& VideosToday(Visit& visit, const ShopData& row) {
    ChestVideos& videos = visit.Mine<ChestVideos>();
    if (videos.day != Today(visit)) videos = {.day = Today(visit), .readyAt = videos.readyAt};
    return videos.counts[std::to_string(row.id)];
}

// Some chests are only sold in the first days of a week, from Thursday on: for how many more seconds. 0 when
// that is over, and nothing for those that are always sold.
std::optional<std::int64_t> OfferLeft(const Visit& visit, const ShopData& row) {
    const OperationData& operation = visit.tables.operation;
    if (!std::ranges::count(operation.weekOffers, row.id)) return {};
    return std::max(operation.weekOfferDays * kDay - visit.now % kWeekSeconds, std::int64_t(0));
}

ShopBox Describe(Visit& visit, const ShopData& row) {
    if (!row.IsFreeBox()) return {.id = row.id, .remainTime = OfferLeft(visit, row).value_or(0)};
    const int left = std::max(row.limitBuyTime - VideosToday(visit, row), 0);
    const std::int64_t wait = WaitLeft(visit, visit.Mine<ChestVideos>().readyAt, row.adCoolDown);
    return {.id = row.id, .adRemainCD = left ? wait : DayLeft(visit), .remainCount = left};
}

GetShopBoxResponse Answer(Visit& visit, const ShopData& row, EGetShopBoxMethod method,
                          std::vector<RewardItem> rewards = {}) {
    const ShopBox box = Describe(visit, row);
    return {std::move(rewards), box.adRemainCD, box.remainCount, box.remainTime, method};
}

// The guide leads new players to a free chest, once. Returns whether this is it.
bool TakeGuideChest(Visit& visit, const ShopData& row) {
    auto& tutorials = visit.Mine<Profile>().tutorials;
    if (!row.IsFreeBox() || std::ranges::count(tutorials, int(ETutorialType::Chest))) return false;
    tutorials.push_back(int(ETutorialType::Chest));
    return true;
}

// Counts a video for the chest, which limits them by itself. False: there is none to be had now.
bool TakeVideoChest(Visit& visit, const ShopData& row) {
    const ShopBox box = Describe(visit, row);
    if (!row.IsFreeBox() || !HasVideos(visit) || box.remainCount <= 0 || box.adRemainCD > 0) return false;
    VideosToday(visit, row)++;
    visit.Mine<ChestVideos>().readyAt = visit.now + row.adCoolDown;
    return true;
}

// Takes what chests cost, or says why they can't be had.
EErrorCode PayForChests(Visit& visit, const ShopData& row, EGetShopBoxMethod method) {
    using enum EGetShopBoxMethod;
    if (method == WatchAd) return TakeVideoChest(visit, row) ? EErrorCode::None : EErrorCode::ChestAdCD;
    if (method == GetFreeOne && TakeGuideChest(visit, row)) return EErrorCode::None;
    const int price = method == GetTen ? row.tenPrice : row.cost;
    const bool isSold = (method == GetOne || method == GetTen) && price > 0;
    return isSold ? Pay(visit, CurrencyOf(row.costType), price) : EErrorCode::ProductNotFound;
}

ServerMsg<GetShopBoxResponse> GetChests(Visit& visit, const GetShopBoxRequest& request) {
    const auto* row = visit.tables.Find<ShopData>(request.shopBoxId);
    if (!row || row->shopItemType != ShopItemType::Box || row->costType == CostType::CP ||
        OfferLeft(visit, *row) == 0)
        return {EErrorCode::ProductNotFound};
    const EGetShopBoxMethod method = request.getMethod;
    const int count = method == EGetShopBoxMethod::GetTen ? 10 : 1;
    const bool holdsNewBall = method == EGetShopBoxMethod::GetFreeOne;
    const EErrorCode refusal = PayForChests(visit, *row, method);
    if (refusal != EErrorCode::None) {
        if (count > 1 || method == EGetShopBoxMethod::GetOne) return {refusal};
        return {refusal, Answer(visit, *row, method)};
    }
    auto rewards = OpenChest(visit, row->itemId, count, holdsNewBall);
    if (rewards.empty()) return {EErrorCode::ServerInnerError}; // which also undoes the payment
    return {.data = Answer(visit, *row, method, std::move(rewards))};
}

ServerMsg<ShopInfoResponse> TellShop(Visit& visit, const ShopInfoRequest&) { return {.data = ShopOf(visit)}; }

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

// ---- the chest that falls from the sky, once a day

constexpr int kSkyFallChest = 102; // a BoxData id
constexpr std::int64_t kSkyFallPause = kDay;

struct SkyFall {
    static constexpr const char* kTopic = "sky fall";
    std::string uuid; // of the one that was offered; empty once it is taken
    std::int64_t nextAt = 0;
    FIELDS(uuid, nextAt)
};

// Each one is offered once: players who close it don't want it.
ServerMsg<SkyFallPackageResponse> OfferFromSky(Visit& visit, const SkyFallPackageRequest&) {
    SkyFall& offer = visit.Mine<SkyFall>();
    if (WaitLeft(visit, offer.nextAt, kSkyFallPause) > 0) return {.data = SkyFallPackageResponse{}};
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
    } else if (!HasVideos(visit)) { // needs no TakeVideo: it falls once a day
        return {EErrorCode::ProductNotFound};
    }
    offer.uuid.clear();
    auto rewards = OpenChest(visit, kSkyFallChest);
    if (rewards.empty()) return {EErrorCode::ServerInnerError};
    return {.data = GetSkyFallPackageResponse{std::move(rewards)}};
}

}

ShopInfoResponse ShopOf(Visit& visit) {
    ShopInfoResponse shop{.packageInfo = PackagesOf(visit)};
    for (const ShopData& row : visit.tables.GetAllData<ShopData>())
        if (row.shopItemType == ShopItemType::Box && OfferLeft(visit, row) != 0 &&
            row.id != kEquipmentChest) // another window offers it
            shop.boxInfo.push_back(Describe(visit, row));
    const auto isFree = [&](const ShopBox& box) { return RowOf<ShopData>(visit.tables, box.id).IsFreeBox(); };
    std::ranges::stable_partition(shop.boxInfo, isFree); // what is free comes first
    return shop;
}

static constexpr Route kShopRoutes[] = {
    {"ShopInfo", Kind::Asks, Follow<TellShop>},
    {"ShopBuyCoin", Kind::Changes, Follow<BuyCoins>},
    {"ShopUnlockBox", Kind::Changes, Follow<GetChests>},
    {"SkyFallPackage", Kind::Changes, Follow<OfferFromSky>},
    {"GetSkyFallPackage", Kind::Changes, Follow<TakeFromSky>},
};
Routes ShopRoutes() { return kShopRoutes; }

}
