#include "server/rules/Prizes.h"

#include "common/records/ProfileRecords.h"
#include "server/rules/Belongings.h"
#include "server/rules/Deeds.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

class PrizesTest : public ServerTest {
protected:
    void SetUp() override {
        Open();
        SignIn(client);
        visit = std::make_unique<Visit>(servers->store,
                                        Caller{servers->store.PlayerOf(client.token), client.token, "", 0});
    }
    template <class Row> const std::vector<Row>& Rows() const { return visit->tables.GetAllData<Row>(); }
    const EquipItem* Owned(int id) {
        auto& owned = MyEquipment(*visit).owned;
        const auto item = std::ranges::find(owned, id, &EquipItem::id);
        return item == owned.end() ? nullptr : &*item;
    }
    // All that rows promise exists.
    void Expect(const Prizes& prizes, const char* table, int row) {
        SCOPED_TRACE(testing::Message() << table << ' ' << row);
        EXPECT_GT(std::ranges::count_if(prizes, [](const Prize& prize) { return prize.num != 0; }), 0);
        for (const Prize& prize : prizes) {
            if (prize.num == 0) continue;
            const Given given = Give(*visit, {prize});
            EXPECT_EQ(given.chests.size(), prize.kind == Prize::Kind::Chest);
            EXPECT_NE(given.items.empty(), given.chests.empty());
            for (const BoxItem& chest : given.chests) EXPECT_THAT(chest.items, Not(IsEmpty()));
        }
    }

    Client client{"device"};
    std::unique_ptr<Visit> visit;
};

// What the shop sells, `count` times.
Prizes GoodsOf(const ShopData& row, int count) {
    if (row.shopItemType == ShopItemType::Box) return {Prize::Chest(row.itemId, count)};
    if (row.shopItemType == ShopItemType::Material) return {{EItemType::Material, row.itemId, count}};
    const bool isCash = row.shopItemType == ShopItemType::Cash;
    return {{isCash ? EItemType::Cash : EItemType::Coin, 0, row.num * count}};
}

TEST_F(PrizesTest, EachTableGivesWhatItPromises) {
    const auto all = [&]<class Row>(const char* table, const Row*, auto... more) {
        for (const Row& row : Rows<Row>()) Expect(PrizesOf(row, more...), table, row.id);
    };
    const GlobalConfigData& config = visit->tables.Global();
    all("FreeReward", (FreeRewardData*)nullptr);
    all("SevenReward", (SevenRewardData*)nullptr);
    all("Achievement", (AchievementData*)nullptr);
    all("Wheel", (WheelData*)nullptr);
    all("SingleGameReward", (SingleGameRewardData*)nullptr);
    all("LimitedPack", (LimitedPackData*)nullptr);
    all("Gift", (GiftData*)nullptr);
    for (bool isPaid : {false, true}) all("Placard", (PlacardData*)nullptr, isPaid);
    for (int stage : {0, 1, 2, 3}) all("TournamentConfig", (TournamentConfigData*)nullptr, stage, config);
    all("EloSeasonReward", (EloSeasonRewardData*)nullptr, config);
    for (const LadderRewardData& row : Rows<LadderRewardData>())
        Expect(PrizesOf(row), "LadderReward", row.levelId);
    for (const ShopData& row : Rows<ShopData>()) Expect(GoodsOf(row, 1), "Shop", row.id);
}

// Whatever real money buys can also be won, or bought with coins and cash.
TEST_F(PrizesTest, NothingNeedsAStore) {
    std::set<std::pair<ERewardItemType, int>> had;
    const auto take = [&](const std::vector<RewardItem>& items) {
        for (const RewardItem& item : items)
            had.insert({item.type, item.equipItem ? item.equipItem->id : item.itemId});
    };
    const auto takeAll = [&](const Prizes& prizes) {
        const Given given = Give(*visit, prizes);
        take(given.items);
        for (const BoxItem& chest : given.chests) take(chest.items);
    };
    const GlobalConfigData& config = visit->tables.Global();
    constexpr int kChests = 300; // ten each time
    for (const ShopData& row : Rows<ShopData>())
        if (row.costType != CostType::CP)
            for (int i = 0; i < (row.shopItemType == ShopItemType::Box ? kChests : 1); i++)
                takeAll(GoodsOf(row, 10));
    for (const GiftData& row : Rows<GiftData>())
        if (row.costType != CostType::CP) takeAll(PrizesOf(row));
    for (const PlacardData& row : Rows<PlacardData>()) takeAll(PrizesOf(row, false));
    for (const LadderRewardData& row : Rows<LadderRewardData>()) takeAll(PrizesOf(row));
    for (const EloSeasonRewardData& row : Rows<EloSeasonRewardData>()) takeAll(PrizesOf(row, config));

    constexpr int kTestBall = 0;
    for (const EquipmentData& row : Rows<EquipmentData>())
        if (row.id != kTestBall && !Owned(row.id)) {
            EXPECT_TRUE(!row.cost.empty() || had.contains({ERewardItemType::Equip, row.id})) << row.name;
        }
    for (const UpgradeMaterialData& row : Rows<UpgradeMaterialData>())
        EXPECT_TRUE(had.contains({ERewardItemType::Material, row.id})) << row.name;
    for (const FragmentData& row : Rows<FragmentData>())
        if (row.isCommon) {
            EXPECT_TRUE(had.contains({ERewardItemType::Fragment, row.id})) << row.name;
        }
    for (const AvatarIconData& row : Rows<AvatarIconData>())
        EXPECT_EQ(
            Ask<ChangeAvatarResponse>(client, "UserUpdateHeadPic", ChangeAvatarRequest{.avatarId = row.id})
                .status,
            EErrorCode::None)
            << row.icon;
}

TEST_F(PrizesTest, CountMeansAnotherThingForEachKind) {
    const int pins = 38, ball = 25;
    const Prize::Kind timed = Prize::Kind::Timed;
    ASSERT_FALSE(Owned(pins) || Owned(ball));
    Give(*visit, {{EItemType::Equip, pins, 24, timed}, {EItemType::Equip, ball, 3, timed}});
    EXPECT_EQ(Owned(pins)->remainDuration, 24 * 3600);
    EXPECT_EQ(Owned(ball)->exp, 2); // two more of the same
    Give(*visit, {{EItemType::Equip, pins, 24, timed}}, 2);
    EXPECT_EQ(Owned(pins)->remainDuration, 3 * 24 * 3600);
    Give(*visit, {{EItemType::Equip, pins, -1, timed}});
    EXPECT_LT(Owned(pins)->remainDuration, 0);

    const std::int64_t coins = visit->Mine<Wallet>().coin;
    EXPECT_EQ(Give(*visit, {{.type = EItemType::Coin, .num = 300}}, 2).items.front().num, 600);
    EXPECT_EQ(visit->Mine<Wallet>().coin, coins + 600);
    EXPECT_THAT(Give(*visit, {{.type = EItemType::Card, .id = int(EquipQuality::B), .num = 4}}).items,
                SizeIs(4));
}

TEST_F(PrizesTest, DeedsAreCountedWhereTheyHappen) {
    const auto count = [&](Deed deed) { return CountOf(*visit, visit->me, deed); };
    const std::int64_t balls = count(Deed::Ball);
    EXPECT_EQ(balls, 6);
    Give(*visit, EItemType::Equip, 25, 1);
    EXPECT_EQ(count(Deed::Ball), balls + 1);
    MyEquipment(*visit).owned.clear();
    EXPECT_EQ(count(Deed::Ball), balls + 1); // what was reached stays

    Pay(*visit, CurrencyType::Coin, 120);
    Did(*visit, visit->me, Deed::DominoPlay, 2);
    Did(*visit, visit->me, Deed::StrikePlay);
    Did(*visit, visit->me, Deed::MatchScore, 90);
    Did(*visit, visit->me, Deed::MatchScore, 60);
    EXPECT_EQ(count(Deed::CoinSpent), 120);
    EXPECT_EQ(count(Deed::FunPlay), 3);
    EXPECT_EQ(count(Deed::MatchScore), 90);
}

}

}
