#include "server/rules/Chests.h"
#include "common/rules/BallAttributes.h"
#include "server/rules/Prizes.h"
#include "tests/server/rules/WorthTest.h"

using namespace testing;

namespace game::server {

namespace {

constexpr int kSummitChest = 102, kSunsetChest = 103, kCrownChest = 104;
constexpr int kLentPins = 38; // by the season pass, for some days

class ChestsTest : public WorthTest {
protected:
    double MeanWorth(int chest) {
        constexpr int kChests = 4000;
        double worth = 0;
        for (int i = 0; i < kChests / 10; i++)
            for (const RewardItem& reward : OpenChest(*visit, chest, 10)) worth += Worth(reward);
        return worth / kChests;
    }
};

TEST_F(ChestsTest, PayNoMoreThanTheyCost) {
    for (const ShopData& offer : visit->tables.GetAllData<ShopData>()) {
        if (offer.shopItemType != ShopItemType::Box) continue;
        const double cash = offer.costType == CostType::Cash ? 1 : 1 / 200.;
        const double worth = MeanWorth(offer.itemId);
        EXPECT_LT(worth, cash * std::min(double(offer.cost), offer.tenPrice / 10.)) << "offer " << offer.id;
        EXPECT_GT(worth, cash * offer.cost * .6) << "offer " << offer.id;
    }
}

// A spin is worth less than a video, or than its price.
TEST_F(ChestsTest, WheelsPayNoMoreThanTheyCost) {
    const double prices[] = {4, double(visit->tables.Global().superWheelCost)};
    for (int wheel : {0, 1}) {
        double worth = 0, weights = 0;
        for (const WheelData& row : visit->tables.GetAllData<WheelData>()) {
            if (row.wheelType != wheel) continue;
            constexpr int kDraws = 200;
            weights += row.weight;
            for (int i = 0; i < kDraws; i++)
                worth += row.weight * Worth(Give(*visit, PrizesOf(row)).items.at(0)) / kDraws;
        }
        EXPECT_LT(worth / weights, prices[wheel]) << "wheel " << wheel;
        EXPECT_GT(worth / weights, prices[wheel] * .6) << "wheel " << wheel;
    }
}

// For whoever reaches its end.
TEST_F(ChestsTest, TheSeasonPassIsWorthItsPrice) {
    constexpr double kPrice = 4.99 * 60;
    for (const auto& [isPaid, least, most] : {std::tuple(false, .8, 1.), {true, 5., 6.}}) {
        double worth = isPaid ? MeanWorth(visit->tables.Global().tokenAdditionalReward) : 0;
        for (const PlacardData& level : visit->tables.GetAllData<PlacardData>())
            for (const Prize& prize : PrizesOf(level, isPaid))
                if (prize.kind == Prize::Kind::Chest)
                    worth += prize.num * MeanWorth(prize.id);
                else if (const Given given = Give(*visit, {prize}); prize.id != kLentPins)
                    worth += Worth(given.items.at(0));
        EXPECT_GT(worth, least * kPrice) << isPaid;
        EXPECT_LT(worth, most * kPrice) << isPaid;
    }
}

// In any order, after a free card or without one, and for whoever has all balls at their top level.
TEST_F(ChestsTest, EachGoldCardIsWorthMoreThanItsPrice) {
    constexpr int kRows = 12, kFreeCard = -1;
    constexpr double kPause = 6 * 3600; // so that no day runs out of free cards
    const auto& prices = visit->tables.GetAllData<MatchRewardCostData>();
    std::vector<EquipItem> best;
    for (const EquipmentData& row : visit->tables.GetAllData<EquipmentData>()) {
        if (row.equipType != EquipType::Ball) continue;
        best.push_back(NewItem(row));
        while (NextLevel(row, best.back().level)) best.back().level++;
    }
    bool hasGift = true; // the first victory's
    std::vector<int> order{0, 1, 2, 3};
    std::mt19937 random(1);
    for (const SceneConfigData& hall : visit->tables.GetAllData<SceneConfigData>()) {
        if (hall.sceneType != 0) continue;
        for (int row = 0; row < kRows; row++) {
            SCOPED_TRACE(engine::Concat("hall ", hall.id, ", row ", row));
            now += kPause;
            const auto told = Win(client, hall.id).soloRewardInfo->cardItems;
            Visit rich(servers->store, {servers->store.PlayerOf(client.token)});
            const auto* shown = visit->tables.Find<EquipmentData>(told.at(0).id);
            EXPECT_TRUE(told[0].type != EItemType::Equip || UseFor(rich, *shown) > 0) << "it would be coins";
            rich.Mine<Wallet>() = {.coin = 1'000'000, .cash = 10'000};
            if (row == kRows / 2) MyEquipment(rich).owned = best;
            rich.Save();
            std::ranges::shuffle(order, random);
            std::vector<int> cards = order;
            if (row % 2) cards.insert(cards.begin(), kFreeCard);
            int balls = 0;
            for (std::size_t opened = 0; opened < cards.size(); opened++) {
                const std::int64_t before = Owned(client).coin;
                const auto reply = Ask<OpenCardResponse>(
                    client, "BattleOpenCard", OpenCardRequest{{}, lastMatch, cards[opened], false});
                ASSERT_EQ(reply.status, EErrorCode::None);
                const RewardItem& reward = reply.data->rewardItem.value();
                const std::int64_t won = reward.type == ERewardItemType::Coin ? reward.num : 0,
                                   paid = before + won - reply.data->coin;
                const bool isFree = cards[opened] == kFreeCard || std::exchange(hasGift, false);
                EXPECT_EQ(paid, isFree ? 0 : prices.at(opened).openCost);
                EXPECT_GT(Worth(reward), double(paid) / 200) << int(reward.type);
                if (const auto* ball = BallOf(reward); ball && cards[opened] != kFreeCard) {
                    EXPECT_EQ(ball->id, told.at(0).id);
                    EXPECT_EQ(ball->unlockEloId, hall.id) << "the hall shows other balls";
                    balls++;
                }
            }
            EXPECT_EQ(balls, told[0].type == EItemType::Equip && row != kRows / 2) << "each is there once";
        }
    }
}

TEST_F(ChestsTest, GiveWhatTheyHold) {
    const Wallet before = visit->Mine<Wallet>();
    const auto rewards = OpenChest(*visit, kSunsetChest); // 20 to 40 cash, two balls of class B and one of A
    std::map<int, int> balls;
    for (const RewardItem& reward : rewards) {
        if (const auto* row = BallOf(reward)) balls[int(row->equipQuality)] += reward.num;
        if (reward.type == ERewardItemType::Equip) {
            EXPECT_TRUE(std::ranges::count(MyEquipment(*visit).owned, reward.itemId, &EquipItem::id));
        }
    }
    EXPECT_THAT(balls, ElementsAre(Pair(2, 2), Pair(3, 1)));
    ASSERT_EQ(rewards.front().type, ERewardItemType::Cash);
    EXPECT_THAT(rewards.front().num, AllOf(Ge(20), Le(40)));
    EXPECT_EQ(visit->Mine<Wallet>().cash, before.cash + rewards.front().num);
    EXPECT_THAT(OpenChest(*visit, 12345), IsEmpty());
}

TEST_F(ChestsTest, TellEachThingOnce) {
    for (int i = 0; i < 20; i++) {
        std::set<std::pair<ERewardItemType, int>> told;
        const auto rewards = OpenChest(*visit, kCrownChest, 10);
        for (const RewardItem& reward : rewards)
            EXPECT_TRUE(told.emplace(reward.type, reward.itemId).second) << reward.itemId;
    }
}

// As the shop's texts promise, also when the ten are opened one by one.
TEST_F(ChestsTest, BringTheirBestBallInTime) {
    for (const auto& [chest, best] :
         {std::pair(kSummitChest, EquipQuality::A), {kCrownChest, EquipQuality::S}})
        for (int i = 0, without = 0; i < 500; i++) {
            const auto rewards = OpenChest(*visit, chest);
            const bool hasBest = std::ranges::any_of(rewards, [&](const RewardItem& reward) {
                const auto* row = BallOf(reward);
                return row && row->equipQuality >= best;
            });
            without = hasBest ? 0 : without + 1;
            ASSERT_LT(without, 10) << chest;
        }
}

}

}
