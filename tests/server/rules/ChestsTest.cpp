#include "server/rules/Chests.h"
#include "server/rules/Belongings.h"
#include "server/rules/Prizes.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

constexpr int kSummitChest = 102, kSunsetChest = 103, kCrownChest = 104;
constexpr int kLentPins = 38; // by the season pass, for some days

class ChestsTest : public ServerTest {
protected:
    void SetUp() override {
        Open();
        SignIn(client);
        visit.emplace(servers->store, Caller{servers->store.PlayerOf(client.token), client.token, "", 0});
    }
    void TearDown() override { visit.reset(); }

    const EquipmentData* BallOf(const RewardItem& reward) {
        const auto* row = visit->tables.Find<EquipmentData>(reward.equipItem ? reward.equipItem->id : -1);
        return row && row->equipType == EquipType::Ball ? row : nullptr;
    }

    // What things are worth in cash, as docs/economy.md has it.
    static double ClassWorth(EquipQuality quality) {
        constexpr double worth[] = {1, 8, 50, 150, 500};
        return worth[std::size_t(quality)];
    }
    double PinsWorth(const EquipmentData& row) {
        if (row.cost.empty()) return 0;
        return 2 * (row.costType.back() == CostType::Cash ? row.cost.back() : row.cost.back() / 200.);
    }
    double MaterialWorth(int id) {
        for (const ShopData& row : visit->tables.GetAllData<ShopData>())
            if (row.shopItemType == ShopItemType::Material && row.itemId == id)
                return row.costType == CostType::Cash ? row.cost : row.cost / 200.;
        return 0;
    }
    double Worth(const RewardItem& reward) {
        switch (reward.type) {
        case ERewardItemType::Coin:
            return reward.num / 200.;
        case ERewardItemType::Cash:
            return reward.num;
        case ERewardItemType::Equip:
            return BallOf(reward) ? reward.num * ClassWorth(BallOf(reward)->equipQuality)
                                  : PinsWorth(*visit->tables.Find<EquipmentData>(reward.itemId));
        case ERewardItemType::Material:
            return reward.num * MaterialWorth(reward.itemId);
        case ERewardItemType::Fragment: {
            const auto& row = *visit->tables.Find<FragmentData>(reward.itemId);
            return reward.num * ClassWorth(row.equipQuality) / row.compoundNum;
        }
        }
        return 0;
    }
    double MeanWorth(int chest) {
        constexpr int kChests = 4000;
        double worth = 0;
        for (int i = 0; i < kChests / 10; i++)
            for (const RewardItem& reward : OpenChest(*visit, chest, 10)) worth += Worth(reward);
        return worth / kChests;
    }

    Client client{"device"};
    std::optional<Visit> visit;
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
    for (const auto [isPaid, least, most] : {std::tuple(false, .8, 1.), {true, 5., 6.}}) {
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

TEST_F(ChestsTest, GiveWhatTheyHold) {
    const Wallet before = visit->Mine<Wallet>();
    const auto rewards = OpenChest(*visit, kSunsetChest); // 20 to 40 cash, two balls of class B and one of A
    std::map<int, int> balls;
    for (const RewardItem& reward : rewards) {
        if (const auto* row = BallOf(reward)) balls[int(row->equipQuality)] += reward.num;
        if (reward.type == ERewardItemType::Equip)
            EXPECT_TRUE(std::ranges::count(MyEquipment(*visit).owned, reward.itemId, &EquipItem::id));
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
    for (const auto [chest, best] :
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
