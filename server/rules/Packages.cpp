#include "server/rules/Packages.h"

#include "common/records/PurchaseRecords.h"
#include "engine/base/Log.h"
#include "engine/base/Text.h"
#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "server/rules/Rows.h"
#include "server/rules/Subscriptions.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

Goods Deliver(Visit& visit, const Prizes& prizes) {
    Given given = Give(visit, prizes);
    Goods goods{std::move(given.items)};
    for (BoxItem& chest : given.chests) std::ranges::move(chest.items, std::back_inserter(goods.fromChests));
    return goods;
}

// ---- offers of packages. Newcomers get none yet. In their first days, players also get those for novices

constexpr std::int64_t kHour = 3600;

struct PackageOffer {
    int id = 0; // of its GiftData
    std::int64_t beganAt = 0;
    std::int64_t backAt = 0; // when it begins anew; 0: never
    bool isBought = false;
    FIELDS(id, beganAt, backAt, isBought)
};

struct PackageOffers {
    static constexpr const char* kTopic = "packages";
    std::vector<PackageOffer> offers;
    FIELDS(offers)
};

std::string UuidOf(const PackageOffer& offer) { return engine::Concat(offer.id, '-', offer.beganAt); }

PackageOffer* FindOffer(Visit& visit, const std::string& uuid) {
    return FindBy(visit.Mine<PackageOffers>().offers, uuid, UuidOf);
}

// Seconds; -1 without an end, 0 when it is over.
std::int64_t SecondsLeft(const Visit& visit, const GiftData& row, const PackageOffer& offer) {
    if (offer.isBought) return 0;
    if (row.duration == 0) return -1;
    return std::max(offer.beganAt + row.duration * kHour - visit.now, std::int64_t(0));
}

bool IsForNovices(const GiftData& row) { return row.giftType == 1; }

// Begins those offers of the player that are due: new ones, and those that come back.
void BeginOffers(Visit& visit, bool forNovices) {
    auto& offers = visit.Mine<PackageOffers>().offers;
    for (const GiftData& row : visit.tables.GetAllData<GiftData>()) {
        if (IsForNovices(row) != forNovices) continue;
        PackageOffer* offer = FindBy(offers, row.id, &PackageOffer::id);
        if (offer) {
            const bool wasClockWrong = offer->beganAt > visit.now;
            const bool isWaiting = offer->backAt > visit.now && !wasClockWrong;
            if (offer->backAt == 0 || isWaiting) continue;
        } else {
            offer = &offers.emplace_back();
        }
        const std::int64_t hours = row.duration + row.coolDown;
        *offer = {row.id, visit.now, row.duration ? visit.now + hours * kHour : 0};
    }
}

bool IsNewcomer(Visit& visit) {
    constexpr int kPlays = 3;
    std::int64_t plays = 0;
    for (const Deed deed : {Deed::Match, Deed::Level, Deed::FunPlay}) plays += CountOf(visit, visit.me, deed);
    return plays < kPlays && visit.Mine<Profile>().signInDays <= 1;
}

// Whether the offer began in the player's first days. Since then, `signInDays` grew by one a day at most.
bool HasBegunEarly(Visit& visit, const PackageOffer& offer) {
    constexpr int kFirstDays = 3;
    const std::int64_t daysSince = Today(visit) - DayOf(visit, offer.beganAt);
    return visit.Mine<Profile>().signInDays - daysSince <= kFirstDays;
}

std::vector<ShopPackage> OffersTo(Visit& visit, bool forNovices) {
    if (IsNewcomer(visit)) return {};
    BeginOffers(visit, forNovices);
    std::vector<ShopPackage> packages;
    for (const PackageOffer& offer : visit.Mine<PackageOffers>().offers) {
        const auto* row = visit.tables.Find<GiftData>(offer.id);
        if (!row || IsForNovices(*row) != forNovices) continue;
        if (forNovices && !HasBegunEarly(visit, offer)) continue;
        if (const std::int64_t left = SecondsLeft(visit, *row, offer))
            packages.push_back({.uuid = UuidOf(offer),
                                .id = row->id,
                                .timeRemain = left,
                                .buyCount = 1,
                                .isShopShow = row->packName.empty()});
    }
    return packages;
}

ServerMsg<GetShopPackageResponse> BuyPackage(Visit& visit, const GetShopPackageRequest& request) {
    const PackageOffer* offer = FindOffer(visit, request.packageUuid);
    const GiftData* row = PackageOf(visit, request.packageUuid);
    if (!offer || !row || row->costType == CostType::CP || SecondsLeft(visit, *row, *offer) == 0)
        return {EErrorCode::ProductNotFound};
    const EErrorCode missing = Pay(visit, CurrencyOf(row->costType), row->cost);
    if (missing != EErrorCode::None) return {missing};
    Goods goods = DeliverPackage(visit, request.packageUuid).value(); // `row` is there
    const Wallet& wallet = visit.Mine<Wallet>();
    return {.data = GetShopPackageResponse{std::move(goods.items), std::move(goods.fromChests), wallet.coin,
                                           wallet.cash, PackagesOf(visit)}};
}

}

std::vector<ShopPackage> PackagesOf(Visit& visit) { return OffersTo(visit, false); }

std::vector<ShopPackage> NovicePackagesOf(Visit& visit) { return OffersTo(visit, true); }

const GiftData* PackageOf(const Visit& visit, const std::string& uuid) {
    const std::string id = uuid.substr(0, uuid.find('-')); // see UuidOf
    return visit.tables.Find<GiftData>(engine::ParseNumber<int>(id).value_or(-1));
}

std::optional<Goods> DeliverPackage(Visit& visit, const std::string& uuid) {
    const GiftData* row = PackageOf(visit, uuid);
    if (!row) return {};
    if (PackageOffer* offer = FindOffer(visit, uuid)) {
        offer->isBought = true;
        offer->backAt = std::max(offer->backAt, visit.now + row->coolDown * kHour);
    }
    return Deliver(visit, PrizesOf(*row));
}

// ---- daily packs

namespace {

struct PacksTaken {
    static constexpr const char* kTopic = "daily packs";
    std::int64_t day = 0;
    std::vector<LimitGiftBagData> counts; // of those taken on that day
    FIELDS(day, counts)
};

std::vector<LimitGiftBagData>& TakenToday(Visit& visit) {
    PacksTaken& taken = visit.Mine<PacksTaken>();
    if (taken.day != Today(visit)) taken = {.day = Today(visit)};
    return taken.counts;
}

bool IsFree(const LimitedPackData& row) { return row.purchaseId <= 0; }

bool IsLeft(Visit& visit, const LimitedPackData& row) {
    const auto* taken = FindBy(TakenToday(visit), row.id, &LimitGiftBagData::id);
    return row.limitPurchase < 0 || !taken || taken->count < row.limitPurchase;
}

ServerMsg<PrettyResponseData> TellPacks(Visit& visit, const PrettyRequestData&) {
    return {.data = PrettyResponseData{TakenToday(visit), int(DayLeft(visit)), SubscriptionOf(visit)}};
}

ServerMsg<GiftBagRewardResponse> TakeFreePack(Visit& visit, const GiftBagRewardRequest& request) {
    const auto* row = visit.tables.Find<LimitedPackData>(request.id);
    if (!row || !IsFree(*row) || !IsLeft(visit, *row)) return {EErrorCode::ProductNotFound};
    Goods goods = DeliverPack(visit, row->id).value(); // `row` is there
    return {.data = GiftBagRewardResponse{std::move(goods.items), std::move(goods.fromChests)}};
}

}

bool HasFreePack(Visit& visit) {
    return std::ranges::any_of(visit.tables.GetAllData<LimitedPackData>(),
                               [&](const LimitedPackData& row) { return IsFree(row) && IsLeft(visit, row); });
}

std::optional<Goods> DeliverPack(Visit& visit, int id) {
    const auto* row = visit.tables.Find<LimitedPackData>(id);
    if (!row) return {};
    auto& counts = TakenToday(visit);
    auto taken = std::ranges::find(counts, id, &LimitGiftBagData::id);
    if (taken == counts.end()) taken = counts.insert(taken, {.id = id});
    taken->count++;
    return Deliver(visit, PrizesOf(*row));
}

static constexpr Route kPackageRoutes[] = {
    {"ShopBuyPackage", Kind::Changes, Follow<BuyPackage>},
    {"LimitGiftBag", Kind::Asks, Follow<TellPacks>},
    {"LimitFreeGiftBag", Kind::Changes, Follow<TakeFreePack>},
};
Routes PackageRoutes() { return kPackageRoutes; }

}
