#include "tools/src/sparring/Month.h"

#include "common/records/EquipmentRecords.h"
#include "common/records/LoginRecords.h"
#include "common/records/MatchRecords.h"
#include "common/records/RewardRecords.h"
#include "common/records/ShopRecords.h"
#include "common/rules/BallAttributes.h"
#include "common/tables/ShopTables.h"
#include "engine/assets/Assets.h"
#include "engine/base/TempFolder.h"
#include "server/core/Ask.h"
#include "server/core/Servers.h"
#include "server/rules/Belongings.h"
#include "server/rules/MatchResults.h"
#include "server/rules/Matches.h"
#include "server/rules/Rows.h"
#include "tools/src/Parallel.h"

#include <cstdio>

using namespace game;
using namespace game::server;

namespace {

constexpr int kDays = 30, kDay = 24 * 3600, kWeek = 7;
constexpr int kVisits = 2, kMatches = 5; // a day, and in each visit: half an hour in all
constexpr int kMatchSeconds = 180;
constexpr int kGoldCards = 4;
constexpr int kReserve = 5;                        // fees that they keep when they spend
constexpr int kTrailChest = 11, kSummitChest = 20; // in Shop, for coins and for cash

// What a player has at the end of a week.
struct Week {
    double coins = 0, cash = 0;
    double hall = 0;              // the best that they can pay
    double balls = 0, levels = 0; // how many they own, and the levels of all
    double bought = 0;            // steps of balls, in this week
    double wishes = 0;            // balls that aren't theirs or at the top
};
struct Life {
    std::vector<Week> weeks;
    double fromPlay = 0, fromGifts = 0; // coins
    int poor = 0;                       // matches for which not even the first hall's fee was there
};

// An account on a server of its own, with what its owner spends there.
struct Customer {
    explicit Customer(unsigned seed) : random(seed) {}

    PlayerId SignIn(const char* device) { // who then makes all requests
        const auto reply =
            Ask<LoginResponse>(servers.game, "UserLogin", "", ++request, LoginRequest{.deviceId = device});
        token = reply.data.value().token;
        return servers.store.PlayerOf(token);
    }
    // False when the server refuses it.
    template <class Request> bool Do(const char* route, const Request& asked) {
        const auto reply = Ask<EmptyResponse>(servers.game, route, token, ++request, asked);
        return reply.status == EErrorCode::None;
    }

    Visit OpenVisit() { return Visit(servers.store, {me}); }
    std::int64_t Coins() { return OpenVisit().Mine<Wallet>().coin; }
    const ServerTables& Tables() const { return servers.store.tables; }
    // The best one whose fee they can lose a few times.
    const SceneConfigData& Hall() {
        Visit visit = OpenVisit();
        const SceneConfigData* best = &RowOf<SceneConfigData>(Tables(), 0);
        for (const EloScene& hall : HallsOf(visit, me)) {
            const auto& row = RowOf<SceneConfigData>(Tables(), hall.id);
            if (hall.isUnlock && row.enterFee * kReserve <= visit.Mine<Wallet>().coin) best = &row;
        }
        return *best;
    }
    std::int64_t ToSpend() { return Coins() - std::int64_t(kReserve) * Hall().enterFee; }

    // Buys steps of balls, and chests that bring more of them, until the money ends. Returns how many steps.
    int Spend() {
        const int trailPrice = RowOf<ShopData>(Tables(), kTrailChest).cost;
        int steps = 0;
        bool hasNewBalls = true;
        while (hasNewBalls) {
            while (ImproveBall()) steps++;
            hasNewBalls = Buy(kSummitChest) || (ToSpend() >= 2 * trailPrice && Buy(kTrailChest));
        }
        return steps;
    }
    bool Buy(int chest) {
        return Do("ShopUnlockBox",
                  GetShopBoxRequest{.getMethod = EGetShopBoxMethod::GetOne, .shopBoxId = chest});
    }
    // By the cheapest step for which there are balls or materials enough. False when there is none to pay.
    bool ImproveBall() {
        const std::int64_t coins = ToSpend();
        Visit visit = OpenVisit();
        const std::vector<EquipItem> owned = MyEquipment(visit).owned; // the requests change the server's
        const EquipItem* cheapest = nullptr;
        int price = 0;
        for (const EquipItem& ball : owned) {
            const auto& row = RowOf<EquipmentData>(Tables(), ball.id);
            const auto step = row.equipType == EquipType::Ball ? NextLevel(row, ball.level) : std::nullopt;
            if (!step || ball.exp < step->exp || step->coin > coins || (cheapest && step->coin >= price))
                continue;
            cheapest = &ball;
            price = step->coin;
        }
        if (cheapest) return Do("EquipmentUpLevel", EquipLevelupRequest{.equipUuid = cheapest->uuid});
        for (const EquipItem& ball : owned)
            if (Do("EquipmentUpStage", EquipUpgradeRquest{.equipUuid = ball.uuid})) return true;
        return false;
    }

    // Each of these uses those before it.
    std::mt19937 random;
    const engine::TempFolder folder;
    double now = 1'900'000'000;
    Servers servers{{.folder = folder.path,
                     .package = engine::Assets::PackageFolder(),
                     .now = [this] { return now; },
                     .seed = random(),
                     .durability = Durability::Crash},
                    {.send = [](ConnectionId, std::string) {}, .close = [](ConnectionId) {}}};
    int request = 0;
    std::string token;
    const PlayerId me = SignIn("player");
};

// Wins that share of all matches, always against the same rival.
class Player : Customer {
public:
    Player(double share, unsigned seed) : Customer(seed), share(share) {}

    Life Live() && {
        int bought = 0; // in this week
        for (int day = 1; day <= kDays; day++) {
            SignIn("player");
            for (int i = 0; i < kVisits; i++) {
                TakeGifts(i == 0);
                for (int match = 0; match < kMatches; match++) Play();
                bought += Spend();
                now += kDay / kVisits - kMatches * kMatchSeconds;
            }
            if (day % kWeek != 0 && day != kDays) continue;
            life.weeks.push_back(EndWeek(bought));
            bought = 0;
        }
        return life;
    }

private:
    void TakeGifts(bool isFirst) { // of the day's visits
        const std::int64_t before = Coins();
        if (isFirst) Do("RewardReceiveDailyReward", GetSevenDayRewawrdRequest{});
        for (const FreeRewardData& gift : Tables().GetAllData<FreeRewardData>())
            Do("RewardReceiveFreeCoin", GetFreeRewardRequest{.id = gift.id});
        life.fromGifts += double(Coins() - before);
    }

    void Play() {
        now += kMatchSeconds;
        const SceneConfigData& hall = Hall();
        const std::int64_t before = Coins();
        if (before < hall.enterFee) {
            life.poor++;
            return;
        }
        const MatchWish wish{.type = EMatchType::Solo, .hall = hall.id};
        Visit other(servers.store, {rival});
        other.Mine<Wallet>().coin = 1'000'000;
        other.Save();
        const MatchPlan plan = EnterMatch(servers.store, me, wish, rival, wish);
        const bool wins = std::uniform_real_distribution()(random) < share;
        SettleMatch(servers.store, plan, {.winner = plan.SeatOf(wins ? me : rival)},
                    MatchProgress(plan.rounds));
        if (wins) OpenCards(plan.id);
        life.fromPlay += double(Coins() - before);
    }

    // The free one, then all the others, which hold more than they cost.
    void OpenCards(const std::string& match) {
        for (int card = -1; card < kGoldCards; card++)
            Do("BattleOpenCard", OpenCardRequest{.matchUuid = match, .cardIndex = card});
    }

    Week EndWeek(int bought) {
        Visit visit = OpenVisit();
        const auto& owned = MyEquipment(visit).owned;
        Week week{.coins = double(visit.Mine<Wallet>().coin),
                  .cash = double(visit.Mine<Wallet>().cash),
                  .hall = double(Hall().id + 1),
                  .bought = double(bought)};
        for (const EquipmentData& row : Tables().GetAllData<EquipmentData>()) {
            if (row.equipType != EquipType::Ball || row.isPackageBall) continue;
            const auto ball = std::ranges::find(owned, row.id, &EquipItem::id);
            week.balls += ball != owned.end();
            week.levels += ball != owned.end() ? ball->level : 0;
            week.wishes += ball == owned.end() || NextLevel(row, ball->level).has_value();
        }
        return week;
    }

    const double share;
    const PlayerId rival = SignIn("rival");
    Life life;
};

}

// Coins in half an hour for whoever takes every gift as soon as it is there.
static double GiftsInHalfAnHour() {
    constexpr double kHalfAnHour = 1800;
    const ServerTables tables(engine::Assets::PackageFolder());
    double coins = 0;
    for (const FreeRewardData& gift : tables.GetAllData<FreeRewardData>())
        if (gift.rewardType == EBonusRewardType::Coin) coins += gift.rewardNum * kHalfAnHour / gift.coolDown;
    return coins;
}

// In the mean of these players, one at least. False when they had nothing left to wish for in some week.
static bool PrintWeeks(const std::vector<Life>& lives) {
    bool haveWishes = true;
    std::printf("  day    coins  cash  hall  balls  levels  steps  wishes\n");
    for (std::size_t week = 0; week < lives.front().weeks.size(); week++) {
        const auto mean = [&](double Week::* figure) {
            double sum = 0;
            for (const Life& life : lives) sum += life.weeks[week].*figure;
            return sum / double(lives.size());
        };
        std::printf("  %3d %8.0f %5.0f %5.1f %6.1f %7.1f %6.1f %7.1f\n",
                    std::min(kDays, int(week + 1) * kWeek), mean(&Week::coins), mean(&Week::cash),
                    mean(&Week::hall), mean(&Week::balls), mean(&Week::levels), mean(&Week::bought),
                    mean(&Week::wishes));
        if (mean(&Week::wishes) < 1) haveWishes = false;
    }
    return haveWishes;
}

static double MeanADay(const std::vector<Life>& lives, double Life::* coins) {
    double sum = 0;
    for (const Life& life : lives) sum += life.*coins / double(lives.size()) / kDays;
    return sum;
}

bool LiveThroughMonth(int players) {
    constexpr double kShares[] = {0.4, 0.5, 0.6};
    constexpr double kClearlyMore = 2; // times what waiting brings
    const double byWaiting = GiftsInHalfAnHour();
    std::array<std::vector<Life>, std::size(kShares)> lives;
    InParallel(lives.size(), [&](std::size_t i) {
        for (int seed = 1; seed <= players; seed++)
            lives[i].push_back(Player(kShares[i], unsigned(seed)).Live());
    });
    std::printf(
        "Half an hour a day, in which waiting for gifts brings %.0f coins. Of balls: how many they own, "
        "the levels\nof all, steps bought in that week, and those that aren't theirs or at the top\n",
        byWaiting);
    bool isRight = true;
    for (std::size_t i = 0; i < lives.size(); i++) {
        const double play = MeanADay(lives[i], &Life::fromPlay);
        int poor = 0;
        for (const Life& life : lives[i]) poor += life.poor;
        std::printf("\n%.0f%% won: %.0f coins a day by playing, %.0f by gifts; %d matches without any fee\n",
                    100 * kShares[i], play, MeanADay(lives[i], &Life::fromGifts), poor);
        const bool haveWishes = PrintWeeks(lives[i]);
        if (!haveWishes || poor > 0 || play <= kClearlyMore * byWaiting) isRight = false;
    }
    return isRight;
}
