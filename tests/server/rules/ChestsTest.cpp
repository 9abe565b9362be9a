#include "server/rules/Chests.h"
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

// Each row holds what was told, and is worth its price: also to whoever stops once the ball has come.
TEST_F(ChestsTest, GoldCardsAreWorthTheirPrice) {
    constexpr int kRows = 60, kGoldCards = 4;
    for (const SceneConfigData& hall : visit->tables.GetAllData<SceneConfigData>()) {
        if (hall.sceneType != 0) continue;
        double worth = 0, paid = 0, worthToBall = 0, paidToBall = 0;
        for (int row = 0; row < kRows; row++) {
            now += 3600;
            const auto told = Win(client, hall.id).soloRewardInfo->cardItems;
            Visit rich(servers->store, {servers->store.PlayerOf(client.token)});
            rich.Mine<Wallet>() = {.coin = 1'000'000, .cash = 10'000};
            rich.Save();
            bool hasBall = false;
            for (int card = 0; card < kGoldCards; card++) {
                const SyncDataResponse before = Owned(client);
                const auto opened = Ask<OpenCardResponse>(client, "BattleOpenCard",
                                                          OpenCardRequest{{}, lastMatch, card, false});
                ASSERT_EQ(opened.status, EErrorCode::None);
                const RewardItem& reward = opened.data->rewardItem.value();
                const bool isCoin = reward.type == ERewardItemType::Coin,
                           isCash = reward.type == ERewardItemType::Cash;
                const double price =
                    double(before.coin - opened.data->coin + (isCoin ? reward.num : 0)) / 200. +
                    double(before.cash - opened.data->cash + (isCash ? reward.num : 0));
                worth += Worth(reward);
                paid += price;
                if (!hasBall) worthToBall += Worth(reward), paidToBall += price;
                if (const auto* ball = BallOf(reward)) {
                    EXPECT_FALSE(hasBall);
                    EXPECT_EQ(ball->id, told.at(0).id);
                    EXPECT_EQ(ball->unlockEloId, hall.id) << "the hall shows other balls";
                    hasBall = true;
                }
            }
            EXPECT_TRUE(hasBall);
        }
        EXPECT_LT(worth, paid) << "hall " << hall.id;
        EXPECT_GT(worth, paid * .6) << "hall " << hall.id;
        EXPECT_LT(worthToBall, paidToBall * 1.1) << "hall " << hall.id;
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
