#include "server/rules/Prizes.h"

#include "common/records/ProfileRecords.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class PrizesTest : public NewPlayerTest {
protected:
    template <class Row> const std::vector<Row>& Rows() const { return visit.tables.GetAllData<Row>(); }
    const EquipItem* FindItem(int id) { // null: the player hasn't got it
        return FindBy(MyEquipment(visit).owned, id, &EquipItem::id);
    }
    // What the shop sells, `count` times.
    static Prizes GoodsOf(const ShopData& row, int count) {
        if (row.shopItemType == ShopItemType::Box) return {Prize::Chest(row.itemId, count)};
        if (row.shopItemType == ShopItemType::Material) return {{EItemType::Material, row.itemId, count}};
        const bool isCash = row.shopItemType == ShopItemType::Cash;
        return {{isCash ? EItemType::Cash : EItemType::Coin, 0, row.num * count}};
    }

    // ---- that all promised things exist

    void ExpectGiven(const Prizes& prizes, const char* table, int row) {
        SCOPED_TRACE(testing::Message() << table << ' ' << row);
        EXPECT_GT(std::ranges::count_if(prizes, [](const Prize& prize) { return prize.num != 0; }), 0);
        for (const Prize& prize : prizes) {
            if (prize.num == 0) continue;
            const Given given = Give(visit, {prize});
            EXPECT_EQ(given.chests.size(), prize.kind == Prize::Kind::Chest);
            EXPECT_NE(given.items.empty(), given.chests.empty()) << "either items or chests";
            for (const BoxItem& chest : given.chests) EXPECT_THAT(chest.items, Not(IsEmpty()));
        }
    }
    // By each row of a table. `more`: what its PrizesOf needs besides.
    template <class Row, class... More> void ExpectAllGiven(const char* table, const More&... more) {
        for (const Row& row : Rows<Row>()) ExpectGiven(PrizesOf(row, more...), table, row.id);
    }

    std::int64_t Count(Deed deed) { return CountOf(visit, visit.me, deed); }

    static constexpr int kBall = 25;             // which new players lack
    Visit visit{servers->store, {IdOf(client)}}; // what it changes isn't saved
};

TEST_F(PrizesTest, EachTableGivesWhatItPromises) {
    const GlobalConfigData& config = visit.tables.Global();
    ExpectAllGiven<FreeRewardData>("FreeReward");
    ExpectAllGiven<SevenRewardData>("SevenReward");
    ExpectAllGiven<AchievementData>("Achievement");
    ExpectAllGiven<WheelData>("Wheel");
    ExpectAllGiven<SingleGameRewardData>("SingleGameReward");
    ExpectAllGiven<LimitedPackData>("LimitedPack");
    ExpectAllGiven<GiftData>("Gift");
    for (const bool isPaid : {false, true}) ExpectAllGiven<PlacardData>("Placard", isPaid);
    for (const int stage : {0, 1, 2, 3})
        ExpectAllGiven<TournamentConfigData>("TournamentConfig", stage, config);
    ExpectAllGiven<EloSeasonRewardData>("EloSeasonReward", config);
    for (const LadderRewardData& row : Rows<LadderRewardData>())
        ExpectGiven(PrizesOf(row), "LadderReward", row.levelId);
    for (const ShopData& row : Rows<ShopData>()) ExpectGiven(GoodsOf(row, 1), "Shop", row.id);
}

// Whatever real money buys can also be won, or bought with coins and cash.
TEST_F(PrizesTest, NothingNeedsAStore) {
    // Ten each time, of each kind. The dice are seeded, so it's always enough or never.
    constexpr int kChests = 300;
    constexpr int kTestBall = 0; // nobody gets it
    std::set<std::pair<ERewardItemType, int>> had;
    const auto take = [&](const std::vector<RewardItem>& items) {
        for (const RewardItem& item : items)
            had.insert({item.type, item.equipItem ? item.equipItem->id : item.itemId});
    };
    const auto takeAll = [&](const Prizes& prizes) {
        const Given given = Give(visit, prizes);
        take(given.items);
        for (const BoxItem& chest : given.chests) take(chest.items);
    };
    for (const ShopData& row : Rows<ShopData>()) {
        if (row.costType == CostType::CP) continue; // real money
        const int times = row.shopItemType == ShopItemType::Box ? kChests : 1;
        for (int i = 0; i < times; i++) takeAll(GoodsOf(row, 10));
    }
    for (const GiftData& row : Rows<GiftData>())
        if (row.costType != CostType::CP) takeAll(PrizesOf(row));
    for (const PlacardData& row : Rows<PlacardData>()) takeAll(PrizesOf(row, false));
    for (const LadderRewardData& row : Rows<LadderRewardData>()) takeAll(PrizesOf(row));
    for (const EloSeasonRewardData& row : Rows<EloSeasonRewardData>())
        takeAll(PrizesOf(row, visit.tables.Global()));

    for (const EquipmentData& row : Rows<EquipmentData>()) {
        if (row.id == kTestBall || FindItem(row.id)) continue;
        EXPECT_TRUE(!row.cost.empty() || had.contains({ERewardItemType::Equip, row.id})) << row.name;
    }
    for (const UpgradeMaterialData& row : Rows<UpgradeMaterialData>())
        EXPECT_TRUE(had.contains({ERewardItemType::Material, row.id})) << row.name;
    for (const FragmentData& row : Rows<FragmentData>())
        EXPECT_TRUE(!row.isCommon || had.contains({ERewardItemType::Fragment, row.id})) << row.name;
}

TEST_F(PrizesTest, EachPictureCanBeWornWithoutAStore) {
    for (const AvatarIconData& row : Rows<AvatarIconData>()) {
        const ChangeAvatarRequest request{.avatarId = row.id};
        EXPECT_EQ(StatusOf<ChangeAvatarResponse>(client, "UserUpdateHeadPic", request), EErrorCode::None)
            << row.icon;
    }
}

TEST_F(PrizesTest, CountMeansHoursOfPinsAndPiecesOfAllElse) {
    constexpr int kPins = 38;
    const Prize::Kind timed = Prize::Kind::Timed;
    ASSERT_FALSE(FindItem(kPins) || FindItem(kBall));
    Give(visit, {{EItemType::Equip, kPins, 24, timed}, {EItemType::Equip, kBall, 3, timed}});
    ASSERT_TRUE(FindItem(kPins) && FindItem(kBall));
    EXPECT_EQ(FindItem(kPins)->remainDuration, kDay);
    EXPECT_EQ(FindItem(kBall)->exp, 2); // two more of the same
    Give(visit, {{EItemType::Equip, kPins, 24, timed}}, 2);
    EXPECT_EQ(FindItem(kPins)->remainDuration, 3 * kDay);
    Give(visit, {{EItemType::Equip, kPins, -1, timed}});
    EXPECT_LT(FindItem(kPins)->remainDuration, 0) << "for good";

    const std::int64_t coins = visit.Mine<Wallet>().coin;
    EXPECT_EQ(Give(visit, {{.type = EItemType::Coin, .num = 300}}, 2).items.front().num, 600);
    EXPECT_EQ(visit.Mine<Wallet>().coin, coins + 600);
    EXPECT_THAT(Give(visit, {{.type = EItemType::Card, .id = int(EquipQuality::B), .num = 4}}).items,
                SizeIs(4));
}

TEST_F(PrizesTest, BallsAreCountedAlsoWhenTheyAreGone) {
    const std::int64_t balls = Count(Deed::Ball);
    EXPECT_EQ(balls, 6) << "all begin with these";
    Give(visit, EItemType::Equip, kBall, 1);
    EXPECT_EQ(Count(Deed::Ball), balls + 1);
    MyEquipment(visit).owned.clear();
    EXPECT_EQ(Count(Deed::Ball), balls + 1);
}

TEST_F(PrizesTest, DeedsAreCountedWhereTheyHappen) {
    Pay(visit, CurrencyType::Coin, 120);
    Did(visit, visit.me, Deed::DominoPlay, 2);
    Did(visit, visit.me, Deed::StrikePlay);
    Did(visit, visit.me, Deed::MatchScore, 90);
    Did(visit, visit.me, Deed::MatchScore, 60);
    EXPECT_EQ(Count(Deed::CoinSpent), 120);
    EXPECT_EQ(Count(Deed::FunPlay), 3);
    EXPECT_EQ(Count(Deed::MatchScore), 90);
}

}

}
