// Balls and pins: how they are bettered, bought, lent and used.
#include "common/records/EquipmentRecords.h"
#include "common/records/ShopRecords.h"
#include "common/rules/BallAttributes.h"
#include "server/rules/Belongings.h"
#include "server/rules/Rows.h"
#include "tests/server/ServerTest.h"

using namespace testing;

namespace game::server {

namespace {

constexpr int kOneHour = 3600;
constexpr int kPebble = 42;     // needs experience of 4 for level 2, and 200 coins
constexpr int kBlaze = 61;      // an experience ball of class B: 8 points
constexpr int kSailorPins = 35; // 24 hours for 4,000 coins, 168 for 60 cash

class EquipmentTest : public NewPlayerTest {
protected:
    // Behind the routes' back.
    void Have(const std::function<void(Equipment&, Wallet&)>& change) {
        Change(client, [&](Visit& visit) { change(MyEquipment(visit), visit.Mine<Wallet>()); });
    }
    static EquipItem& PebbleOf(Equipment& equipment) {
        return NeedBy(equipment.owned, kPebble, &EquipItem::id);
    }
    int ExperienceForTheTop() { // of a Pebble at the level below
        return NextLevel(RowOf<EquipmentData>(servers->store.tables, kPebble), 4)->exp;
    }
    void HaveOtherBalls() { // of class C, C and B, which give 3, 3 and 8 points; the last one is locked
        Have([](Equipment& equipment, Wallet&) {
            const EquipItem plain{.level = 1, .remainDuration = -1, .quality = 1};
            for (int id : {3, 4, 5}) {
                EquipItem& ball = equipment.owned.emplace_back(plain);
                ball.uuid = std::to_string(id);
                ball.id = id;
            }
            equipment.owned.end()[-3].exp = 1;
            equipment.owned.back().quality = 2;
            equipment.owned.back().locked = true;
        });
    }

    // What the player has now, as `owned` tells then. Null: not this one.
    const EquipItem* Find(int id) {
        owned = Owned(client);
        return FindBy(owned.ownedEquipList, id, &EquipItem::id);
    }
    EquipItem ItemOf(int id) {
        const EquipItem* item = Find(id);
        EXPECT_TRUE(item) << id;
        return item ? *item : EquipItem();
    }

    // What is refused must change nothing.
    template <class Reply, class Request> EErrorCode Try(const char* route, const Request& request) {
        const auto before = engine::WriteJson(Owned(client));
        const auto status = StatusOf<Reply>(client, route, request);
        if (status != EErrorCode::None) {
            EXPECT_EQ(engine::WriteJson(Owned(client)), before) << route;
        }
        return status;
    }
    EErrorCode LevelUp(int id, std::vector<std::string> uses = {}) {
        return Try<EquipLevelupResponse>(
            "EquipmentUpLevel",
            EquipLevelupRequest{.equipUuid = std::to_string(id), .materialEquipList = std::move(uses)});
    }
    EErrorCode BuyTime(int pin, int offer) {
        return Try<BuyPinDurationResponse>("EquipmentAddPinDuration",
                                           BuyPinDurationRequest{.pinId = pin, .buyDurationIndex = offer});
    }
    EErrorCode MakeBall(int fragment) {
        return Try<FragmentCompoundResponse>(
            "FragmentCompoundStage", FragmentCompoundRquest{.fragmentUuid = std::to_string(fragment)});
    }

    SyncDataResponse owned;
};

TEST_F(EquipmentTest, LevelsTakeExperienceAndCoins) {
    const auto set = [&](int level, int exp, int coins) {
        Have([&](Equipment& equipment, Wallet& wallet) {
            EquipItem& ball = PebbleOf(equipment);
            ball.level = level;
            ball.exp = exp;
            wallet.coin = coins;
        });
    };
    set(1, 3, 1000);
    EXPECT_EQ(LevelUp(kPebble), EErrorCode::LackUpgradeMaterial);
    set(1, 5, 199);
    EXPECT_EQ(LevelUp(kPebble), EErrorCode::CoinNotEnough);
    set(1, 5, 250);
    EXPECT_EQ(LevelUp(kPebble), EErrorCode::None);
    EXPECT_EQ(ItemOf(kPebble).level, 2);
    EXPECT_EQ(ItemOf(kPebble).exp, 1);
    EXPECT_EQ(owned.coin, 50);
    set(5, 900, 100000);
    EXPECT_EQ(LevelUp(kPebble), EErrorCode::EquipMaxLevel);
    EXPECT_EQ(LevelUp(13), EErrorCode::EquipNotFound); // somebody else's
    EXPECT_EQ(LevelUp(30), EErrorCode::EquipNotFound) << "pins have no levels";
}

TEST_F(EquipmentTest, OnlyFreeBallsBecomeExperience) {
    HaveOtherBalls();
    const std::vector<std::string> refused[] = {{"3", "3"}, {"3", "5"}, {"3", "13"}, {"42"}, {"2"}, {"30"}};
    for (const auto& balls : refused)
        EXPECT_EQ(LevelUp(kPebble, balls), EErrorCode::EquipNotFound) << PrintToString(balls);
}

TEST_F(EquipmentTest, OtherBallsBecomeExperience) {
    HaveOtherBalls();
    Set(client, &Wallet::coin, 199);
    EXPECT_EQ(LevelUp(kPebble, {"3", "4"}), EErrorCode::CoinNotEnough);
    EXPECT_EQ(LevelUp(kPebble, {"4"}), EErrorCode::None) << "not enough for a level costs nothing";
    EXPECT_FALSE(Find(4));
    EXPECT_EQ(ItemOf(kPebble).exp, 3);
    EXPECT_EQ(ItemOf(kPebble).level, 1);
    Set(client, &Wallet::coin, 200);
    EXPECT_EQ(LevelUp(kPebble, {"3"}), EErrorCode::None);
    EXPECT_FALSE(Find(3));
    EXPECT_TRUE(Find(5));
    EXPECT_EQ(ItemOf(kPebble).exp, 3) << "with what the other one had gathered";
    EXPECT_EQ(ItemOf(kPebble).level, 2);
    EXPECT_EQ(owned.coin, 0);
}

TEST_F(EquipmentTest, ALevelKeepsTheBonusThatWasDrawn) {
    Have([](Equipment& equipment, Wallet& wallet) {
        EquipItem& ball = PebbleOf(equipment);
        ball.exp = 4;
        ball.curAttr = EquipAttribute::Speed;
        ball.curAttrValue = 2;
        wallet.coin = 200;
    });
    const int speed = ItemOf(kPebble).speed;
    EXPECT_EQ(LevelUp(kPebble), EErrorCode::None);
    EXPECT_EQ(ItemOf(kPebble).speed, speed + 2);
    EXPECT_EQ(ItemOf(kPebble).curAttrValue, 0);
}

TEST_F(EquipmentTest, ExperienceBallsOnlyGiveExperience) {
    constexpr int kSecondLevel = 4; // its experience
    const std::string blaze = std::to_string(kBlaze);
    for (int count : {2, 1})
        Change(client, [&](Visit& visit) { Give(visit, EItemType::Equip, kBlaze, count); });
    std::vector<std::string> lineUp = me.equipBallUuids;
    lineUp[0] = blaze;
    EXPECT_EQ(Try<EquipItemResponse>("EquipmentApplyBall", EquipBallRequest{{}, lineUp}),
              EErrorCode::EquipNotFound);
    EXPECT_EQ(LevelUp(kBlaze), EErrorCode::EquipMaxLevel);
    const int before = ItemOf(kPebble).exp;
    EXPECT_EQ(LevelUp(kPebble, {blaze}), EErrorCode::None);
    EXPECT_FALSE(Find(kBlaze));
    EXPECT_EQ(ItemOf(kPebble).exp, before + 3 * 8 - kSecondLevel);
    EXPECT_EQ(ItemOf(kPebble).level, 2);
}

TEST_F(EquipmentTest, TheTopLevelUsesUpNoMoreBallsThanItNeeds) {
    constexpr int kIcefloe = 3; // gives 3 points
    Have([&](Equipment& equipment, Wallet& wallet) {
        EquipItem& ball = PebbleOf(equipment);
        ball.level = 4;
        ball.exp = ExperienceForTheTop() - 3;
        equipment.owned.push_back(
            {.uuid = "3", .id = kIcefloe, .level = 1, .remainDuration = -1, .quality = 1});
        equipment.owned.push_back(
            {.uuid = "61", .id = kBlaze, .level = 1, .exp = 2, .remainDuration = -1, .quality = 2});
        wallet.coin = 100'000;
    });
    EXPECT_EQ(LevelUp(kPebble, {"61", "3"}), EErrorCode::None);
    EXPECT_EQ(ItemOf(kPebble).level, 5);
    EXPECT_FALSE(Find(kIcefloe));
    ASSERT_TRUE(Find(kBlaze)) << "the other one was enough";
    EXPECT_EQ(ItemOf(kBlaze).exp, 2);
}

// Whether they come before the last step or after it.
TEST_F(EquipmentTest, BallsBeyondTheTopLevelBringCoins) {
    constexpr int kWon = 5;
    const int needed = ExperienceForTheTop();
    const int worth = RowOf<EquipmentData>(servers->store.tables, kPebble).ballWorth;
    for (const int missing : {2, 0}) {
        Have([&](Equipment& equipment, Wallet& wallet) {
            EquipItem& ball = PebbleOf(equipment);
            ball.level = 4;
            ball.exp = needed - missing;
            wallet.coin = 0;
        });
        std::vector<RewardItem> rewards;
        Change(client, [&](Visit& visit) { Give(visit, {kPebble, EItemType::Equip, kWon}, rewards); });
        EXPECT_EQ(ItemOf(kPebble).exp, needed);
        EXPECT_EQ(owned.coin, (kWon - missing) * worth);
        EXPECT_THAT(rewards, SizeIs(missing ? 2 : 1)) << "each is named";
    }
}

TEST_F(EquipmentTest, AFinishedBallRisesInClass) {
    const auto upgrade = [&] {
        return Try<EquipUpgradeResponse>("EquipmentUpStage",
                                         EquipUpgradeRquest{.equipUuid = std::to_string(kPebble)});
    };
    EXPECT_EQ(upgrade(), EErrorCode::EquipLevelNotMax);
    Have([](Equipment& equipment, Wallet& wallet) {
        PebbleOf(equipment).level = 5;
        equipment.materials = {{.id = 1, .num = 9}, {.id = 2, .num = 10}};
        wallet.coin = 1'000'000;
    });
    EXPECT_EQ(upgrade(), EErrorCode::LackUpgradeMaterial);
    Have([](Equipment& equipment, Wallet&) { equipment.materials[0].num = 12; });
    EXPECT_EQ(upgrade(), EErrorCode::None);
    EXPECT_EQ(ItemOf(kPebble).quality, 1);
    EXPECT_EQ(ItemOf(kPebble).level, 5);
    EXPECT_EQ(owned.materialList[0].num, 2);
    EXPECT_EQ(upgrade(), EErrorCode::None);
    EXPECT_EQ(upgrade(), EErrorCode::EquipMaxGrade) << "a ball of class D reaches B";
}

TEST_F(EquipmentTest, TheFirstOtherBonusIsFree) {
    const auto reset = [&] {
        return Try<ResetEquipAttrResponse>("EquipmentResetAttr",
                                           ResetEquipAttrRequest{.equipUuid = std::to_string(kPebble)});
    };
    const int price = servers->store.tables.Global().resetAttrCost;
    Have([&](Equipment&, Wallet& wallet) { wallet.cash = price; });
    EXPECT_EQ(reset(), EErrorCode::None);
    EXPECT_GT(ItemOf(kPebble).curAttrValue, 0);
    EXPECT_EQ(owned.cash, price);
    EXPECT_EQ(reset(), EErrorCode::None);
    EXPECT_EQ(reset(), EErrorCode::CashNotEnough);
    for (int i = 0; i < 30; i++) {
        Have([&](Equipment&, Wallet& wallet) { wallet.cash = price; });
        const EquipAttribute before = ItemOf(kPebble).curAttr;
        reset();
        EXPECT_NE(ItemOf(kPebble).curAttr, before) << "paid for nothing new";
        EXPECT_NE(ItemOf(kPebble).curAttr, EquipAttribute::Aim) << "it does nothing on the lane";
    }
}

TEST_F(EquipmentTest, ShardsBecomeBalls) {
    Have([](Equipment& equipment, Wallet&) {
        equipment.fragments = {{"11", 11, 31}, {"202", 202, 29}}; // 30 make one
    });
    EXPECT_EQ(MakeBall(202), EErrorCode::FragmentNotEnough);
    EXPECT_EQ(MakeBall(12), EErrorCode::FragmentNotEnough);
    EXPECT_FALSE(Find(11));
    EXPECT_EQ(MakeBall(11), EErrorCode::None);
    EXPECT_TRUE(Find(11));
    EXPECT_EQ(owned.fragmentList.value().at(0).exp, 1) << "told to clients that have lost the reply";
    EXPECT_EQ(MakeBall(11), EErrorCode::FragmentNotEnough);
    Have([](Equipment& equipment, Wallet&) { equipment.fragments[1].exp = 30; });
    EXPECT_EQ(MakeBall(202), EErrorCode::None);
}

TEST_F(EquipmentTest, AMonthOfShardsBecomesBallsAtOnce) {
    constexpr int kShardsB = 202, kEach = 30, kBalls = 299, kMercury = 12, kForMercury = 40;
    Have([&](Equipment& equipment, Wallet&) {
        equipment.fragments = {{"202", kShardsB, kBalls * kEach + 7}, {"12", kMercury, 3 * kForMercury + 1}};
    });
    const auto make = [&](const char* uuid) {
        return Ask<FragmentCompoundResponse>(client, "FragmentCompoundStage",
                                             FragmentCompoundRquest{.fragmentUuid = uuid})
            .data.value();
    };
    const auto made = make("202");
    EXPECT_EQ(made.fragment->exp, -kBalls * kEach);
    std::set<int> kinds;
    int balls = 0;
    for (const RewardItem& reward : made.balls) {
        const auto& row = RowOf<EquipmentData>(servers->store.tables, reward.itemId);
        EXPECT_EQ(row.equipQuality, EquipQuality::B);
        kinds.insert(row.id);
        balls += reward.type == ERewardItemType::Equip ? reward.num : reward.num / row.ballWorth;
    }
    EXPECT_EQ(balls, kBalls);
    EXPECT_GT(kinds.size(), 2u) << "any ball of the class";
    EXPECT_LE(made.balls.size(), 2 * kinds.size()) << "each is named once, and its coins";

    EXPECT_EQ(make("12").balls.at(0).num, 3);
    EXPECT_EQ(ItemOf(kMercury).exp, 2) << "of the same ball";
    EXPECT_THAT(*owned.fragmentList,
                ElementsAre(Field(&FragmentSingleItem::exp, 7), Field(&FragmentSingleItem::exp, 1)));
}

TEST_F(EquipmentTest, AnotherBallAtTheTopLevelBecomesCoins) {
    Have([](Equipment& equipment, Wallet& wallet) {
        PebbleOf(equipment).level = 5;
        equipment.fragments = {{std::to_string(kPebble), kPebble, 10}};
        wallet.coin = 0;
    });
    EXPECT_EQ(MakeBall(kPebble), EErrorCode::None);
    EXPECT_EQ(Owned(client).coin, 200);
    Visit visit(servers->store, {IdOf(client), client.token});
    const auto reward = Give(visit, EItemType::Equip, kPebble, 2);
    EXPECT_EQ(reward->type, ERewardItemType::Coin);
    EXPECT_EQ(reward->num, 400);
    EXPECT_EQ(visit.Mine<Wallet>().coin, 600);
}

TEST_F(EquipmentTest, MaterialsArePaidByTheNumber) {
    const auto buy = [&](int offer, int number) {
        return Try<BuyShopMaterialResponse>("ShopBuyMaterial",
                                            BuyShopMaterialRequest{.shopConfigId = offer, .num = number});
    };
    Have([](Equipment&, Wallet& wallet) { wallet = {.coin = 900, .cash = 16}; });
    for (auto [offer, number] : {std::pair(31, 0), {31, -1}, {1, 1}, {99, 1}})
        EXPECT_EQ(buy(offer, number), EErrorCode::ProductNotFound) << offer;
    EXPECT_EQ(buy(31, 4), EErrorCode::CoinNotEnough);
    EXPECT_EQ(buy(31, 14'316'558), EErrorCode::CoinNotEnough) << "more than 32 bits hold";
    EXPECT_EQ(buy(31, 3), EErrorCode::None);
    EXPECT_EQ(buy(33, 2), EErrorCode::None);
    EXPECT_EQ(Owned(client).coin, 0);
    EXPECT_EQ(Owned(client).cash, 0);
    EXPECT_EQ(Owned(client).materialList[0].num, 3);
}

TEST_F(EquipmentTest, PinsForATimeRunOut) {
    const std::string own = Owned(client).equipPinUuid;
    Have([](Equipment&, Wallet& wallet) { wallet = {.coin = 8000, .cash = 59}; });
    EXPECT_EQ(BuyTime(kSailorPins, 2), EErrorCode::CashNotEnough);
    for (int offer : {-1, 3}) EXPECT_EQ(BuyTime(kSailorPins, offer), EErrorCode::ProductNotFound);
    EXPECT_EQ(BuyTime(kPebble, 0), EErrorCode::ProductNotFound);
    EXPECT_EQ(BuyTime(30, 0), EErrorCode::ProductNotFound) << "not for sale";
    EXPECT_EQ(BuyTime(kSailorPins, 0), EErrorCode::None);
    now += kOneHour;
    const auto more = Ask<BuyPinDurationResponse>(client, "EquipmentAddPinDuration",
                                                  BuyPinDurationRequest{.pinId = kSailorPins});
    EXPECT_EQ(more.data->equipItem->remainDuration, 47 * kOneHour) << "clients replace what they have by it";
    EXPECT_EQ(ItemOf(kSailorPins).remainDuration, 47 * kOneHour);
    EXPECT_EQ(BuyTime(kSailorPins, 0), EErrorCode::CoinNotEnough);

    const std::string sailor = std::to_string(kSailorPins);
    Ask<EquipItemResponse>(client, "EquipmentApplyPin", EquipItemRequest{.equipUuid = sailor});
    now += 47 * kOneHour - 1;
    EXPECT_EQ(Owned(client).equipPinUuid, sailor);
    now += 1;
    EXPECT_FALSE(Find(kSailorPins));
    EXPECT_EQ(owned.equipPinUuid, own);
}

TEST_F(EquipmentTest, PinsForATimeOutlastWrongClocksAndServersThatAreOff) {
    Have([](Equipment&, Wallet& wallet) { wallet = {.coin = 8000, .cash = 1000}; });
    BuyTime(kSailorPins, 0);
    now += 365 * kDay;
    EXPECT_FALSE(Find(kSailorPins));
    now -= 365 * kDay;
    EXPECT_EQ(ItemOf(kSailorPins).remainDuration, kDay);

    LetOthersIn();
    servers->game.Step();
    now += 10 * kDay;
    servers->game.Step();
    EXPECT_EQ(ItemOf(kSailorPins).remainDuration, kDay);
    for (int minutes = 0; minutes < 60; minutes += 5, now += 300) servers->game.Step();
    EXPECT_EQ(ItemOf(kSailorPins).remainDuration, kDay - kOneHour);
}

TEST_F(EquipmentTest, PinsThatAreTheirsForGoodNeedNoTime) {
    Have([](Equipment& equipment, Wallet& wallet) {
        equipment.owned.push_back({.uuid = "sailor", .id = kSailorPins, .remainDuration = -1});
        wallet = {.coin = 8000, .cash = 1000};
    });
    EXPECT_EQ(BuyTime(kSailorPins, 0), EErrorCode::ProductNotFound);
    EXPECT_EQ(Owned(client).coin, 8000);
}

TEST_F(EquipmentTest, WhatTheTablesNoLongerHaveIsReplaced) {
    constexpr int kGone = 9999;
    const std::string gone = std::to_string(kGone);
    Have([&](Equipment& equipment, Wallet&) {
        equipment.owned.push_back({.uuid = gone, .id = kGone, .remainDuration = -1});
        equipment.ballsInUse[2] = equipment.pinInUse = gone;
    });
    const LoginResponse back = SignIn(client).data.value();
    std::vector<std::string> lineUp = back.equipBallUuids;
    std::swap(lineUp[0], lineUp[1]);
    EXPECT_EQ(Try<EquipItemResponse>("EquipmentApplyBall", EquipBallRequest{{}, lineUp}), EErrorCode::None);
    EXPECT_EQ(Try<EquipItemResponse>("EquipmentApplyPin", EquipItemRequest{{}, back.equipPinUuid}),
              EErrorCode::None);
    EXPECT_TRUE(Find(kGone)) << "it may come back";
}

}

}
