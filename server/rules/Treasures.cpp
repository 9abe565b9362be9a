#include "server/rules/Treasures.h"

#include "server/rules/AllRoutes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Times.h"

namespace game::server {

namespace {

constexpr int kTypes = 4; // of balls

// Prices are in cash. docs/economy.md says what it is all worth.
constexpr int kNewBoard = 30;
constexpr int kDraw = 60, kTenDraws = 540;
constexpr float kLuckPerDraw = 4; // percent; with all of it, the best prize comes for certain

enum class Offer { Pool, Hunt, Ball, Shards }; // of treasures, one week each
constexpr int kOffers = 4;

struct Lot {
    EItemType type{};
    int id = 0, num = 1;
    int weight = 6; // how often it is drawn, beside the others
};
// The first one is the best, which the week names.
constexpr Lot kBoard[] = {
    {.type = EItemType::Equip, .weight = 1},
    {.type = EItemType::Coin, .num = 2000},
    {.type = EItemType::Card, .id = int(EquipQuality::B)},
    {.type = EItemType::Cash, .num = 25},
    {.type = EItemType::FragmentCard, .id = int(EquipQuality::B), .num = 6},
    {.type = EItemType::Coin, .num = 4000},
    {.type = EItemType::Card, .id = int(EquipQuality::C), .num = 2},
    {.type = EItemType::FragmentCard, .id = int(EquipQuality::A), .num = 4},
    {.type = EItemType::Cash, .num = 10},
};
constexpr int kShards = 30; // of class S, where they are the best
constexpr Lot kRing[] = {
    {.type = EItemType::Equip, .weight = 1},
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

struct Treasure {
    static constexpr const char* kTopic = "treasure";
    std::int64_t week = -1; // all below belongs to it
    std::vector<TreasureItem> opened;
    std::vector<int> lots; // those that they were, in kBoard
    std::vector<int> pool; // that the player has chosen
    float luck = 0;
    FIELDS(week, opened, lots, pool, luck)
};

struct FormerTreasure { // a clock that was ahead once leads back to it
    static constexpr const char* kTopic = "former treasure";
    Treasure kept;
    FIELDS(kept)
};

std::int64_t WeekOf(const Visit& visit) { return visit.now / kWeekSeconds; }
Offer OfferOf(const Visit& visit) { return Offer(WeekOf(visit) % kOffers); }
EActivityType TypeOf(const Visit& visit) {
    constexpr EActivityType types[] = {EActivityType::LuckyTreasure, EActivityType::FindTreasure,
                                       EActivityType::LuckyTreasure, EActivityType::GhostTreasure};
    return types[int(OfferOf(visit))];
}
int BoardPrice(const Visit& visit) { return OfferOf(visit) == Offer::Shards ? 50 : 90; }

bool IsBest(const EquipmentData& row) {
    return row.equipType == EquipType::Ball && !row.isPackageBall && row.equipQuality == EquipQuality::S;
}

// One of each type, others each time.
std::vector<int> BestBalls(const Visit& visit) {
    std::vector<std::vector<int>> balls(kTypes);
    for (const EquipmentData& row : visit.tables.GetAllData<EquipmentData>())
        if (IsBest(row)) balls.at(std::size_t(row.ballType)).push_back(row.id);
    std::vector<int> pool;
    for (const std::vector<int>& type : balls)
        pool.push_back(type.at(std::size_t(WeekOf(visit) / kOffers) % type.size()));
    return pool;
}
int BallOfWeek(const Visit& visit) {
    return BestBalls(visit)[std::size_t(WeekOf(visit) / 2) % std::size_t(kTypes)];
}

Treasure& TreasureOf(Visit& visit) {
    Treasure& mine = visit.Mine<Treasure>();
    if (mine.week != WeekOf(visit)) std::swap(mine, visit.Mine<FormerTreasure>().kept);
    if (mine.week != WeekOf(visit)) mine = {.week = WeekOf(visit), .pool = BestBalls(visit)};
    return mine;
}

const FragmentData* CommonShard(const Visit& visit, int quality) {
    const auto& rows = visit.tables.GetAllData<FragmentData>();
    const auto row = std::ranges::find_if(
        rows, [&](const FragmentData& each) { return each.isCommon && int(each.equipQuality) == quality; });
    return row == rows.end() ? nullptr : &*row;
}

ETokenItemType KindOfItem(const RewardItem& item) {
    constexpr ETokenItemType types[] = {ETokenItemType::Coin, ETokenItemType::Cash, ETokenItemType::Equip,
                                        ETokenItemType::Material, ETokenItemType::Fragment};
    return types[int(item.type)];
}
int QualityOf(const Visit& visit, const RewardItem& item) {
    constexpr int kMuch = 2000; // coins
    switch (item.type) {
    case ERewardItemType::Equip:
        return int(visit.tables.Find<EquipmentData>(item.itemId)->equipQuality);
    case ERewardItemType::Material:
        return int(visit.tables.Find<UpgradeMaterialData>(item.itemId)->quality);
    case ERewardItemType::Fragment:
        return int(visit.tables.Find<FragmentData>(item.itemId)->equipQuality);
    case ERewardItemType::Coin:
        return int(item.num > kMuch ? EquipQuality::C : EquipQuality::D);
    case ERewardItemType::Cash:
        return int(EquipQuality::B);
    }
    return 0;
}
TreasureItem Show(const Visit& visit, int place, const RewardItem& item) {
    return {.id = place, .type = KindOfItem(item), .quality = QualityOf(visit, item), .award = item};
}

// ---- what players see

std::vector<TreasureItem> RingOf(const Visit& visit) {
    std::vector<TreasureItem> ring;
    for (const Lot& lot : kRing) {
        RewardItem item{.itemId = lot.id, .num = lot.num};
        switch (lot.type) {
        case EItemType::Cash:
            item.type = ERewardItemType::Cash;
            break;
        case EItemType::Equip:
            item.type = ERewardItemType::Equip;
            item.itemId = BallOfWeek(visit);
            break;
        case EItemType::Material:
            item.type = ERewardItemType::Material;
            break;
        case EItemType::FragmentCard:
            item.type = ERewardItemType::Fragment;
            item.itemId = CommonShard(visit, lot.id)->id;
            break;
        default:
            break;
        }
        ring.push_back(Show(visit, int(ring.size()), item));
    }
    return ring;
}

// With the ball that can be won, if one can.
template <class Data> Data Begin(const Visit& visit) {
    Data data;
    data.type = TypeOf(visit);
    data.timer = int(kWeekSeconds - visit.now % kWeekSeconds);
    if (OfferOf(visit) != Offer::Shards) data.enterIcon = std::to_string(BallOfWeek(visit));
    return data;
}

FindTreasureRefreshData Hunt(Visit& visit) {
    auto hunt = Begin<FindTreasureRefreshData>(visit);
    hunt.items = RingOf(visit);
    hunt.luckValue = TreasureOf(visit).luck;
    hunt.basicCost = kDraw;
    hunt.premimCost = kTenDraws;
    return hunt;
}

LuckyTreasureRefreshData Board(Visit& visit) {
    const Treasure& mine = TreasureOf(visit);
    auto board = Begin<LuckyTreasureRefreshData>(visit);
    board.luckyType = OfferOf(visit) == Offer::Pool ? ELuckyTreasureType::Old : ELuckyTreasureType::New;
    if (OfferOf(visit) == Offer::Pool) board.balls = mine.pool;
    if (OfferOf(visit) == Offer::Ball)
        board.award = RewardItem{.type = ERewardItemType::Equip, .itemId = BallOfWeek(visit), .num = 1};
    if (OfferOf(visit) == Offer::Shards)
        board.award = RewardItem{.type = ERewardItemType::Fragment,
                                 .itemId = CommonShard(visit, int(EquipQuality::S))->id,
                                 .num = kShards};
    board.items = mine.opened;
    board.lotteryCost = BoardPrice(visit);
    board.refreshCost = kNewBoard;
    return board;
}

// ---- draws

int Draw(Visit& visit, std::span<const Lot> lots, const std::vector<int>& gone) {
    const auto weight = [&](int lot) {
        return std::ranges::count(gone, lot) ? 0 : lots[std::size_t(lot)].weight;
    };
    int all = 0;
    for (int lot = 0; lot < int(lots.size()); lot++) all += weight(lot);
    int drawn = int(visit.store.random() % std::uint64_t(all)), lot = 0;
    while ((drawn -= weight(lot)) >= 0) lot++;
    return lot;
}

std::optional<RewardItem> GiveBest(Visit& visit) {
    switch (OfferOf(visit)) {
    case Offer::Pool: {
        const std::vector<int>& pool = TreasureOf(visit).pool;
        return Give(visit, EItemType::Equip, pool[visit.store.random() % pool.size()], 1);
    }
    case Offer::Shards:
        return Give(visit, EItemType::FragmentCard, int(EquipQuality::S), kShards);
    default:
        return Give(visit, EItemType::Equip, BallOfWeek(visit), 1);
    }
}
std::optional<RewardItem> Give(Visit& visit, std::span<const Lot> lots, int lot) {
    const Lot& drawn = lots[std::size_t(lot)];
    return lot == 0 ? GiveBest(visit) : Give(visit, drawn.type, drawn.id, drawn.num);
}

ServerMsg<ActivityRewardResponse> OpenChestOf(Visit& visit, int place) {
    Treasure& mine = TreasureOf(visit);
    if (place < 0 || place >= int(std::size(kBoard)) ||
        std::ranges::count(mine.opened, place, &TreasureItem::id))
        return {EErrorCode::RepeatGetReward};
    if (const auto missing = Pay(visit, CurrencyType::Cash, BoardPrice(visit)); missing != EErrorCode::None)
        return {missing};
    const int lot = Draw(visit, kBoard, mine.lots);
    const auto won = Give(visit, kBoard, lot);
    if (!won) return {EErrorCode::ServerInnerError};
    mine.lots.push_back(lot);
    mine.opened.push_back(Show(visit, place, *won));
    if (lot == 0) mine.opened.back().quality = int(EquipQuality::S); // also when it is paid in coins
    return {.data = ActivityRewardResponse{.type = TypeOf(visit), .items = {*won}, .luckData = Board(visit)}};
}

ServerMsg<ActivityRewardResponse> DrawFromRing(Visit& visit, int count) {
    constexpr int kMany = 10;
    if (count != 1 && count != kMany) return {EErrorCode::ActivityAbort};
    const int price = count == 1 ? kDraw : kTenDraws;
    if (const auto missing = Pay(visit, CurrencyType::Cash, price); missing != EErrorCode::None)
        return {missing};
    float& luck = TreasureOf(visit).luck;
    ActivityRewardResponse reply{.type = TypeOf(visit)};
    for (int i = 0; i < count; i++) {
        reply.findIndex = luck >= 100 ? 0 : Draw(visit, kRing, {});
        luck = reply.findIndex == 0 ? 0 : std::min(luck + kLuckPerDraw, 100.f);
        const auto won = Give(visit, kRing, reply.findIndex);
        if (!won) return {EErrorCode::ServerInnerError};
        reply.items.push_back(*won);
    }
    reply.findData = Hunt(visit);
    return {.data = std::move(reply)};
}

// ---- routes

// For all types, it is asked what there is; for one, a new board is paid for.
ServerMsg<ActivityResponse> RefreshBoard(Visit& visit, const ActivityRequest& request) {
    const bool isOne = request.type.size() == 1;
    if (isOne && request.type[0] != TypeOf(visit)) return {EErrorCode::ActivityOver};
    if (isOne && OfferOf(visit) != Offer::Hunt) {
        Treasure& mine = TreasureOf(visit);
        if (mine.opened.empty()) return {.data = ActivityResponse{ActivitiesOf(visit)}}; // it is new
        if (const auto missing = Pay(visit, CurrencyType::Cash, kNewBoard); missing != EErrorCode::None)
            return {missing};
        mine.opened.clear();
        mine.lots.clear();
    }
    return {.data = ActivityResponse{ActivitiesOf(visit)}};
}

ServerMsg<ActivityRewardResponse> Reward(Visit& visit, const ActivityRewardRequest& request) {
    if (request.type.size() != 1 || request.type[0] != TypeOf(visit)) return {EErrorCode::ActivityOver};
    return OfferOf(visit) == Offer::Hunt ? DrawFromRing(visit, request.count)
                                         : OpenChestOf(visit, request.rewardId);
}

ServerMsg<LuckyTreasureChangeResponse> ChangeBall(Visit& visit, const LuckyTreasureChangeRequest& request) {
    if (OfferOf(visit) != Offer::Pool) return {EErrorCode::ActivityOver};
    bool isRight = request.ballIds.size() == std::size_t(kTypes);
    for (std::size_t type = 0; isRight && type < request.ballIds.size(); type++) {
        const auto* row = visit.tables.Find<EquipmentData>(request.ballIds[type]);
        isRight = row && IsBest(*row) && int(row->ballType) == int(type);
    }
    if (isRight) TreasureOf(visit).pool = request.ballIds;
    return {.data = LuckyTreasureChangeResponse{isRight}};
}

}

ServerActivityData ActivitiesOf(Visit& visit) {
    if (OfferOf(visit) == Offer::Hunt) return {.findData = Hunt(visit)};
    return {.luckyData = Board(visit)};
}

Routes TreasureRoutes() {
    static constexpr Route routes[] = {
        {"ActivityRefresh", Kind::Changes, Follow<RefreshBoard>},
        {"ActivityRewrad", Kind::Changes, Follow<Reward>},
        {"LuckyTreasureChange", Kind::Changes, Follow<ChangeBall>},
    };
    return routes;
}

}
