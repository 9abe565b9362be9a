// Chests, wheels, cards and the season pass bring what they promise: players never lose by them, and the shop
// gives nothing away.
#include "server/rules/Chests.h"

#include "common/rules/BallAttributes.h"
#include "server/rules/Prizes.h"
#include "tests/server/rules/WorthTest.h"

using namespace testing;

namespace game::server {

namespace {

constexpr int kSummitChest = 102, kSunsetChest = 103, kCrownChest = 104;
constexpr int kFreeCard = -1; // in place of a gold card's number
constexpr double kCashForDollar = 60;

// Worth and prices are in cash.
class ChestsTest : public WorthTest {
protected:
    double MeanWorth(int chest) {
        constexpr int kTimes = 400, kAtOnce = 10;
        double worth = 0;
        for (int i = 0; i < kTimes; i++)
            for (const RewardItem& reward : OpenChest(visit, chest, kAtOnce)) worth += Worth(reward);
        return worth / (kTimes * kAtOnce);
    }
    double WorthOf(const Prize& prize) { // of the season pass
        constexpr int kLentPins = 38;    // for some days only
        if (prize.kind == Prize::Kind::Chest) return prize.num * MeanWorth(prize.id);
        return prize.id == kLentPins ? 0 : Worth(Give(visit, {prize}).items.at(0));
    }

    // ---- cards

    bool HasUseFor(int ball) {
        Visit today(servers->store, {IdOf(client)});
        return UsefulCopies(today, RowOf<EquipmentData>(today.tables, ball)) > 0;
    }
    void BeRich(bool getsAllBalls) {
        Change(client, [&](Visit& rich) {
            rich.Mine<Wallet>() = {.coin = 1'000'000, .cash = 10'000};
            if (getsAllBalls) MyEquipment(rich).owned = AllBallsAtTopLevel();
        });
    }
    std::vector<EquipItem> AllBallsAtTopLevel() {
        std::vector<EquipItem> balls;
        for (const EquipmentData& row : visit.tables.GetAllData<EquipmentData>()) {
            if (row.equipType != EquipType::Ball) continue;
            EquipItem ball = NewItem(row);
            while (NextLevel(row, ball.level)) ball.level++;
            balls.push_back(ball);
        }
        return balls;
    }
    // Opens these cards of the last match, each for its price. Returns the balls that the gold ones held.
    std::vector<int> OpenAll(const std::vector<int>& cards) {
        const auto& prices = visit.tables.GetAllData<MatchRewardCostData>();
        std::vector<int> balls;
        for (std::size_t opened = 0; opened < cards.size(); opened++) {
            const bool isGold = cards[opened] != kFreeCard;
            const auto [reward, paid] = OpenCard(cards[opened]);
            const bool isFree = !isGold || isNextGoldCardFree;
            if (isGold) isNextGoldCardFree = false;
            EXPECT_EQ(paid, isFree ? 0 : prices.at(opened).openCost);
            EXPECT_GT(Worth(reward), double(paid) / kCoinsForCash) << int(reward.type);
            const EquipmentData* ball = BallOf(reward);
            if (ball && isGold) balls.push_back(ball->id);
        }
        return balls;
    }
    struct OpenedCard {
        RewardItem reward;
        std::int64_t paid; // coins
    };
    OpenedCard OpenCard(int card) {
        const std::int64_t before = Owned(client).coin;
        const auto reply =
            Ask<OpenCardResponse>(client, "BattleOpenCard", OpenCardRequest{{}, lastMatch, card, false});
        EXPECT_EQ(reply.status, EErrorCode::None);
        const RewardItem& reward = reply.data->rewardItem.value();
        const std::int64_t won = reward.type == ERewardItemType::Coin ? reward.num : 0;
        return {reward, before + won - reply.data->coin};
    }

    bool isNextGoldCardFree = true; // after the first victory
};

TEST_F(ChestsTest, PayNoMoreThanTheyCost) {
    for (const ShopData& offer : visit.tables.GetAllData<ShopData>()) {
        if (offer.shopItemType != ShopItemType::Box) continue;
        const double price = InCash(offer.cost, offer.costType);
        const double priceInTen = InCash(offer.tenPrice, offer.costType) / 10;
        const double worth = MeanWorth(offer.itemId);
        EXPECT_LT(worth, std::min(price, priceInTen)) << "offer " << offer.id;
        EXPECT_GT(worth, .6 * price) << "offer " << offer.id;
    }
}

TEST_F(ChestsTest, GiveWhatTheyHold) {
    const Wallet before = visit.Mine<Wallet>();
    const auto rewards = OpenChest(visit, kSunsetChest); // 20 to 40 cash, two balls of class B and one of A
    std::map<int, int> balls;
    for (const RewardItem& reward : rewards) {
        if (const auto* row = BallOf(reward)) balls[int(row->equipQuality)] += reward.num;
        if (reward.type == ERewardItemType::Equip) {
            EXPECT_TRUE(std::ranges::count(MyEquipment(visit).owned, reward.itemId, &EquipItem::id));
        }
    }
    EXPECT_THAT(balls, ElementsAre(Pair(2, 2), Pair(3, 1)));
    ASSERT_EQ(rewards.front().type, ERewardItemType::Cash);
    EXPECT_THAT(rewards.front().num, AllOf(Ge(20), Le(40)));
    EXPECT_EQ(visit.Mine<Wallet>().cash, before.cash + rewards.front().num);
    EXPECT_THAT(OpenChest(visit, 12345), IsEmpty());
}

TEST_F(ChestsTest, TellEachThingOnce) {
    for (int i = 0; i < 20; i++) {
        std::set<std::pair<ERewardItemType, int>> told;
        const auto rewards = OpenChest(visit, kCrownChest, 10);
        for (const RewardItem& reward : rewards)
            EXPECT_TRUE(told.emplace(reward.type, reward.itemId).second) << reward.itemId;
    }
}

// As the shop's texts promise, also when the ten are opened one by one.
TEST_F(ChestsTest, BringTheirBestBallInTime) {
    constexpr int kChests = 500;
    for (const auto& [chest, best] :
         {std::pair(kSummitChest, EquipQuality::A), {kCrownChest, EquipQuality::S}}) {
        int without = 0;
        for (int i = 0; i < kChests; i++) {
            const auto rewards = OpenChest(visit, chest);
            const bool hasBest = std::ranges::any_of(rewards, [&](const RewardItem& reward) {
                const auto* row = BallOf(reward);
                return row && row->equipQuality >= best;
            });
            without = hasBest ? 0 : without + 1;
            ASSERT_LT(without, 10) << chest;
        }
    }
}

// For whoever reaches its last level. Its free half is worth about as much, too.
TEST_F(ChestsTest, TheSeasonPassIsWorthItsPrice) {
    constexpr double kPrice = 4.99 * kCashForDollar;
    const struct {
        bool isPaid;
        double least, most; // in prices
    } halves[] = {{false, .8, 1}, {true, 5, 6}};
    for (const auto& [isPaid, least, most] : halves) {
        double worth = isPaid ? MeanWorth(visit.tables.Global().tokenAdditionalReward) : 0;
        for (const PlacardData& level : visit.tables.GetAllData<PlacardData>())
            for (const Prize& prize : PrizesOf(level, isPaid)) worth += WorthOf(prize);
        EXPECT_GT(worth, least * kPrice) << isPaid;
        EXPECT_LT(worth, most * kPrice) << isPaid;
    }
}

TEST_F(ChestsTest, WheelsPayNoMoreThanTheyCost) {
    constexpr int kDraws = 200;
    constexpr double kVideo = 4; // is what a spin of the first wheel costs
    const double prices[] = {kVideo, double(visit.tables.Global().superWheelCost)};
    for (int wheel : {0, 1}) {
        double worth = 0, weights = 0;
        for (const WheelData& row : visit.tables.GetAllData<WheelData>()) {
            if (row.wheelType != wheel) continue;
            weights += row.weight;
            for (int i = 0; i < kDraws; i++)
                worth += row.weight * Worth(Give(visit, PrizesOf(row)).items.at(0)) / kDraws;
        }
        EXPECT_LT(worth / weights, prices[wheel]) << "wheel " << wheel;
        EXPECT_GT(worth / weights, .6 * prices[wheel]) << "wheel " << wheel;
    }
}

// The player opens the cards of many matches, in any order, and every other time after a free card. Once in
// each hall they get all balls at their top level just before, so that they have no use for the ball that was
// shown.
TEST_F(ChestsTest, EachGoldCardIsWorthMoreThanItsPrice) {
    constexpr int kMatches = 12;
    constexpr double kPause = 6 * 3600; // so that no day runs out of free cards
    std::vector<int> goldCards{0, 1, 2, 3};
    std::mt19937 random(1);
    for (const SceneConfigData& hall : visit.tables.GetAllData<SceneConfigData>()) {
        if (hall.sceneType != 0) continue;
        for (int match = 0; match < kMatches; match++) {
            SCOPED_TRACE(engine::Concat("hall ", hall.id, ", match ", match));
            now += kPause;
            const auto shown = Win(client, hall.id).soloRewardInfo.value().cardItems.at(0);
            const bool isBallShown = shown.type == EItemType::Equip;
            EXPECT_TRUE(!isBallShown || HasUseFor(shown.id)) << "it would be coins";
            const bool getsAllBalls = match == kMatches / 2;
            BeRich(getsAllBalls);
            std::ranges::shuffle(goldCards, random);
            std::vector<int> cards = goldCards;
            if (match % 2 == 1) cards.insert(cards.begin(), kFreeCard);
            const std::vector<int> balls = OpenAll(cards);
            const bool bringsBall = isBallShown && !getsAllBalls;
            EXPECT_EQ(balls, bringsBall ? std::vector{shown.id} : std::vector<int>()) << "each is there once";
            for (int ball : balls)
                EXPECT_EQ(RowOf<EquipmentData>(visit.tables, ball).unlockEloId, hall.id)
                    << "the hall shows other balls";
        }
    }
}

}

}
