#include "server/rules/Treasures.h"

#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Rows.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

// ---- what each week offers. docs/economy.md says what it is all worth

enum class Offer {
    Pool,  // a board, whose best prize is one of the balls that the player has chosen
    Hunt,  // the ring, with the ball of the week
    Ball,  // a board with the ball of the week
    Shards // a board with shards
};
constexpr int kOffers = 4; // one week each

struct Lot { // a prize that can be drawn
    EItemType type{};
    int id = 0, num = 1;
    int weight = 6; // how often it is drawn, beside the others
};
// The first lot of each is drawn seldom, and stands for the best prize of the week: see BestLot.
constexpr int kBest = 0;
constexpr Lot kBoard[] = {
    {.weight = 1},
    {.type = EItemType::Coin, .num = 2000},
    {.type = EItemType::Card, .id = int(EquipQuality::B)},
    {.type = EItemType::Cash, .num = 25},
    {.type = EItemType::FragmentCard, .id = int(EquipQuality::B), .num = 6},
    {.type = EItemType::Coin, .num = 4000},
    {.type = EItemType::Card, .id = int(EquipQuality::C), .num = 2},
    {.type = EItemType::FragmentCard, .id = int(EquipQuality::A), .num = 4},
    {.type = EItemType::Cash, .num = 10},
};
constexpr Lot kRing[] = {
    {.weight = 1},
    {.type = EItemType::Coin, .num = 2000},
    {.type = EItemType::Material, .id = 3},
    {.type = EItemType::Coin, .num = 3000},
    {.type = EItemType::FragmentCard, .id = int(EquipQuality::C), .num = 8},
    {.type = EItemType::Cash, .num = 25},
    {.type = EItemType::FragmentCard, .id = int(EquipQuality::A), .num = 8},
    {.type = EItemType::Coin, .num = 4000},
    {.type = EItemType::FragmentCard, .id = int(EquipQuality::B), .num = 12},
    {.type = EItemType::Material, .id = 2, .num = 2},
};

std::int64_t WeekOf(const Visit& visit) { return visit.now / kWeekSeconds; }
Offer OfferOf(const Visit& visit) { return Offer(WeekOf(visit) % kOffers); }
EActivityType TypeOf(const Visit& visit) {
    if (OfferOf(visit) == Offer::Hunt) return EActivityType::FindTreasure;
    return OfferOf(visit) == Offer::Shards ? EActivityType::GhostTreasure : EActivityType::LuckyTreasure;
}

bool IsBest(const EquipmentData& row) {
    return row.equipType == EquipType::Ball && !row.isPackageBall && row.equipQuality == EquipQuality::S;
}

constexpr int kBallTypes = 4; // members of EBallType

// A ball of each type, the next ones once all offers have had their week.
std::vector<int> BestBalls(const Visit& visit) {
    std::vector<std::vector<int>> balls(kBallTypes);
    for (const EquipmentData& row : visit.tables.GetAllData<EquipmentData>())
        if (IsBest(row)) balls.at(std::size_t(row.ballType)).push_back(row.id);
    std::vector<int> pool;
    for (const std::vector<int>& type : balls) {
        if (type.empty()) throw engine::Fault("A type of balls has none of the best class");
        pool.push_back(type[std::size_t(WeekOf(visit) / kOffers) % type.size()]);
    }
    return pool;
}
// The week of Offer::Hunt has another type than that of Offer::Ball, and the next ones have the other two.
int BallOfWeek(const Visit& visit) {
    return BestBalls(visit)[std::size_t(WeekOf(visit) / 2) % std::size_t(kBallTypes)];
}

Lot BestLot(const Visit& visit) { // in weeks of Offer::Pool, GiveLot draws another ball
    if (OfferOf(visit) == Offer::Shards)
        return {.type = EItemType::FragmentCard, .id = int(EquipQuality::S), .num = 30};
    return {.type = EItemType::Equip, .id = BallOfWeek(visit)};
}
Lot LotOf(const Visit& visit, std::span<const Lot> lots, int index) {
    return index == kBest ? BestLot(visit) : lots[std::size_t(index)];
}

// ---- what the player has done with it

struct Treasure {
    static constexpr const char* kTopic = "treasure";
    std::int64_t week = -1;           // all below belongs to it
    std::vector<TreasureItem> opened; // chests of the board
    std::vector<int> lots;            // what was in each of them: indexes in kBoard
    std::vector<int> pool;            // the balls that the player has chosen, one of each type
    float luck = 0;                   // in the ring, in percent: with 100, the best prize comes for certain
    FIELDS(week, opened, lots, pool, luck)
};

struct FormerTreasure { // of the last other week, to which a clock that was wrong may lead back
    static constexpr const char* kTopic = "former treasure";
    Treasure kept;
    FIELDS(kept)
};

Treasure& TreasureOf(Visit& visit) {
    Treasure& mine = visit.Mine<Treasure>();
    if (mine.week != WeekOf(visit)) std::swap(mine, visit.Mine<FormerTreasure>().kept);
    const bool isNewWeek = mine.week != WeekOf(visit); // else the clock has been set back to the former one
    if (isNewWeek) mine = {.week = WeekOf(visit), .pool = BestBalls(visit)};
    return mine;
}

// ---- prizes, as games show them

// The row of the shards of this class that any ball can be made of. There is one for each that lots name.
int CommonShard(const Visit& visit, int quality) {
    const auto& rows = visit.tables.GetAllData<FragmentData>();
    const auto row = std::ranges::find_if(
        rows, [&](const FragmentData& each) { return each.isCommon && int(each.equipQuality) == quality; });
    if (row == rows.end()) throw engine::Fault(engine::Concat("There are no shards of class ", quality));
    return row->id;
}

TreasureItem Show(const Visit& visit, int place, const RewardItem& item) {
    constexpr int kManyCoins = 2000;
    const ServerTables& tables = visit.tables;
    const auto as = [&](ETokenItemType type, EquipQuality quality) {
        return TreasureItem{.id = place, .type = type, .quality = int(quality), .award = item};
    };
    switch (item.type) {
    case ERewardItemType::Coin:
        return as(ETokenItemType::Coin, item.num > kManyCoins ? EquipQuality::C : EquipQuality::D);
    case ERewardItemType::Cash:
        return as(ETokenItemType::Cash, EquipQuality::B);
    case ERewardItemType::Equip:
        return as(ETokenItemType::Equip, RowOf<EquipmentData>(tables, item.itemId).equipQuality);
    case ERewardItemType::Material:
        return as(ETokenItemType::Material,
                  EquipQuality(RowOf<UpgradeMaterialData>(tables, item.itemId).quality));
    case ERewardItemType::Fragment:
        break;
    }
    return as(ETokenItemType::Fragment, RowOf<FragmentData>(tables, item.itemId).equipQuality);
}

RewardItem DescribeLot(const Visit& visit, const Lot& lot) {
    const auto show = [&](ERewardItemType type, int id) {
        return RewardItem{.type = type, .itemId = id, .num = lot.num};
    };
    if (lot.type == EItemType::Coin) return show(ERewardItemType::Coin, 0);
    if (lot.type == EItemType::Cash) return show(ERewardItemType::Cash, 0);
    if (lot.type == EItemType::Equip) return show(ERewardItemType::Equip, lot.id);
    if (lot.type == EItemType::Material) return show(ERewardItemType::Material, lot.id);
    if (lot.type == EItemType::FragmentCard)
        return show(ERewardItemType::Fragment, CommonShard(visit, lot.id));
    throw engine::Fault("The ring has a prize that games can't show");
}

// ---- the treasure, as games show it. Prices are in cash

constexpr int kNewBoard = 30;
constexpr int kDraw = 60, kTenDraws = 540;                                               // from the ring
int ChestPrice(const Visit& visit) { return OfferOf(visit) == Offer::Shards ? 50 : 90; } // of the board

// What ring and board have in common.
template <class Data> Data DescribeTreasure(const Visit& visit) {
    Data data;
    data.type = TypeOf(visit);
    data.timer = int(kWeekSeconds - visit.now % kWeekSeconds);
    if (OfferOf(visit) != Offer::Shards) data.enterIcon = std::to_string(BallOfWeek(visit));
    return data;
}

FindTreasureRefreshData DescribeRing(Visit& visit) {
    auto ring = DescribeTreasure<FindTreasureRefreshData>(visit);
    for (int i = 0; i < int(std::size(kRing)); i++)
        ring.items.push_back(Show(visit, i, DescribeLot(visit, LotOf(visit, kRing, i))));
    ring.luckValue = TreasureOf(visit).luck;
    ring.basicCost = kDraw;
    ring.premimCost = kTenDraws;
    return ring;
}

LuckyTreasureRefreshData DescribeBoard(Visit& visit) {
    const Treasure& mine = TreasureOf(visit);
    auto board = DescribeTreasure<LuckyTreasureRefreshData>(visit);
    if (OfferOf(visit) == Offer::Pool) {
        board.luckyType = ELuckyTreasureType::Old;
        board.balls = mine.pool;
    } else {
        board.luckyType = ELuckyTreasureType::New;
        board.award = DescribeLot(visit, BestLot(visit));
    }
    board.items = mine.opened;
    board.lotteryCost = ChestPrice(visit);
    board.refreshCost = kNewBoard;
    return board;
}

// ---- draws

// The index of a lot that isn't gone yet. There must be one.
int DrawLot(Visit& visit, std::span<const Lot> lots, const std::vector<int>& gone) {
    std::vector<int> weights;
    for (const Lot& lot : lots) weights.push_back(lot.weight);
    for (const int lot : gone) weights.at(std::size_t(lot)) = 0;
    return int(DrawByWeight(visit, weights));
}

std::optional<RewardItem> GiveLot(Visit& visit, std::span<const Lot> lots, int index) {
    Lot lot = LotOf(visit, lots, index);
    if (index == kBest && OfferOf(visit) == Offer::Pool) {
        const std::vector<int>& pool = TreasureOf(visit).pool;
        lot.id = pool.at(visit.store.random() % pool.size());
    }
    return Give(visit, lot.type, lot.id, lot.num);
}

ServerMsg<ActivityRewardResponse> OpenChestOfBoard(Visit& visit, int place) {
    Treasure& mine = TreasureOf(visit);
    if (place < 0 || place >= int(std::size(kBoard)) ||
        std::ranges::count(mine.opened, place, &TreasureItem::id))
        return {EErrorCode::RepeatGetReward};
    if (const auto missing = Pay(visit, CurrencyType::Cash, ChestPrice(visit)); missing != EErrorCode::None)
        return {missing};
    const int lot = DrawLot(visit, kBoard, mine.lots); // one is left, since a chest is
    const auto won = GiveLot(visit, kBoard, lot);
    if (!won) return {EErrorCode::ServerInnerError};
    mine.lots.push_back(lot);
    mine.opened.push_back(Show(visit, place, *won));
    if (lot == kBest) mine.opened.back().quality = int(EquipQuality::S); // also when it is paid in coins
    return {.data = ActivityRewardResponse{
                .type = TypeOf(visit), .items = {*won}, .luckData = DescribeBoard(visit)}};
}

ServerMsg<ActivityRewardResponse> DrawFromRing(Visit& visit, int count) {
    constexpr int kMany = 10;
    constexpr float kLuckPerDraw = 4, kAllLuck = 100; // percent
    if (count != 1 && count != kMany) return {EErrorCode::ActivityAbort};
    const int price = count == 1 ? kDraw : kTenDraws;
    if (const auto missing = Pay(visit, CurrencyType::Cash, price); missing != EErrorCode::None)
        return {missing};
    float& luck = TreasureOf(visit).luck;
    ActivityRewardResponse reply{.type = TypeOf(visit)};
    for (int i = 0; i < count; i++) {
        const int lot = luck >= kAllLuck ? kBest : DrawLot(visit, kRing, {});
        luck = lot == kBest ? 0 : std::min(luck + kLuckPerDraw, kAllLuck);
        const auto won = GiveLot(visit, kRing, lot);
        if (!won) return {EErrorCode::ServerInnerError};
        reply.findIndex = lot;
        reply.items.push_back(*won);
    }
    reply.findData = DescribeRing(visit);
    return {.data = std::move(reply)};
}

// Sells a new board, unless this one is new.
EErrorCode RenewBoard(Visit& visit) {
    Treasure& mine = TreasureOf(visit);
    if (mine.opened.empty()) return EErrorCode::None;
    const EErrorCode missing = Pay(visit, CurrencyType::Cash, kNewBoard);
    mine.opened.clear(); // an error undoes this
    mine.lots.clear();
    return missing;
}

// Games name all types to hear what there is, board or ring, and one to pay for a new board.
ServerMsg<ActivityResponse> TellOrRefresh(Visit& visit, const ActivityRequest& request) {
    const bool isOne = request.type.size() == 1;
    if (isOne && request.type[0] != TypeOf(visit)) return {EErrorCode::ActivityOver};
    const bool isForBoard = isOne && OfferOf(visit) != Offer::Hunt;
    const EErrorCode missing = isForBoard ? RenewBoard(visit) : EErrorCode::None;
    if (missing != EErrorCode::None) return {missing};
    return {.data = ActivityResponse{ActivitiesOf(visit)}};
}

ServerMsg<ActivityRewardResponse> TakePrize(Visit& visit, const ActivityRewardRequest& request) {
    if (request.type.size() != 1 || request.type[0] != TypeOf(visit)) return {EErrorCode::ActivityOver};
    return OfferOf(visit) == Offer::Hunt ? DrawFromRing(visit, request.count)
                                         : OpenChestOfBoard(visit, request.rewardId);
}

// Which balls the player may win, one of each type.
ServerMsg<LuckyTreasureChangeResponse> ChooseBalls(Visit& visit, const LuckyTreasureChangeRequest& request) {
    if (OfferOf(visit) != Offer::Pool) return {EErrorCode::ActivityOver};
    bool isRight = request.ballIds.size() == std::size_t(kBallTypes);
    for (std::size_t type = 0; isRight && type < request.ballIds.size(); type++) {
        const auto* row = visit.tables.Find<EquipmentData>(request.ballIds[type]);
        isRight = row && IsBest(*row) && int(row->ballType) == int(type);
    }
    if (isRight) TreasureOf(visit).pool = request.ballIds;
    return {.data = LuckyTreasureChangeResponse{isRight}};
}

}

ServerActivityData ActivitiesOf(Visit& visit) {
    if (OfferOf(visit) == Offer::Hunt) return {.findData = DescribeRing(visit)};
    return {.luckyData = DescribeBoard(visit)};
}

static constexpr Route kTreasureRoutes[] = {
    {"ActivityRefresh", Kind::Changes, Follow<TellOrRefresh>},
    {"ActivityRewrad", Kind::Changes, Follow<TakePrize>},
    {"LuckyTreasureChange", Kind::Changes, Follow<ChooseBalls>},
};
Routes TreasureRoutes() { return kTreasureRoutes; }

}
