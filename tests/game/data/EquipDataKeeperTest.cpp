/*
 * Feeds rewards and server lists into the player's equipment and reads back what is owned, in use
 * or on offer. The lists of pins and balls also depend on the tables, so those tests write their
 * rows first and load them into the hub before they hand over any equipment. Time passes only
 * through engine::Clock, which lets a pin run out without waiting.
 */
#include "game/makers/services/TestStore.h"
#include "tests/game/core/ChangedValue.h"
#include "tests/game/data/KeepersTest.h"

using testing::ElementsAre;
using testing::SizeIs;

namespace game {

using EquipDataKeeperTest = KeepersTest;

TEST_F(EquipDataKeeperTest, ASecondBallIsExperience) {
    const EquipItem ball{.uuid = "a", .id = 1, .level = 4};
    RewardItem reward{.type = ERewardItemType::Equip, .num = 30, .equipItem = ball};
    Player().GetRewardItem(reward);
    EXPECT_TRUE(Equipment().IsNewEquipment("a"));
    EXPECT_EQ(Equipment().GetNewBallCount(), 1);
    Player().GetRewardItem(reward);
    // Two rewards of 30 leave 30 and not 60: the first brings the ball itself, and the second
    // meets a uuid that is already owned, so its num becomes experience.
    EXPECT_EQ(Owned("a").exp, 30);
    // With isChange the reward states the new values instead of adding to them: the experience
    // goes from 30 to 5, not to 35, and the level follows the enclosed item.
    reward.isChange = true;
    reward.num = 5;
    reward.equipItem->level = 5;
    Player().GetRewardItem(reward);
    EXPECT_EQ(Owned("a").exp, 5);
    EXPECT_EQ(Owned("a").level, 5);
    EXPECT_THAT(Equipment().GetOwnedBallList(), SizeIs(1));
}

TEST_F(EquipDataKeeperTest, PinsForATimeGiveWayToThePlayersOwn) {
    OfferOnly({"UserSyncData"});
    const ChangedValue token(Session::token, "signed in");
    // The uuid of the pin in use comes before the list that contains it, so the keeper has to
    // remember it until the pin is there.
    Equipment().UpdateEquipmentInfo({}, "rented");
    Equipment().UpdateEquipmentList({{.uuid = "own", .id = 10, .remainDuration = -1},
                                     {.uuid = "rented", .id = 11, .remainDuration = 100}});
    // Another uuid but the same id 11, so its time is added to the pin already owned: 100 + 50 =
    // 150, of which 1 is left after 149.
    const EquipItem more{.uuid = "other", .id = 11, .remainDuration = 50};
    Player().GetRewardItem(RewardItem{.type = ERewardItemType::Equip, .equipItem = more});
    engine::Clock::Advance(149);
    EXPECT_NEAR(Equipment().GetPinDuration("rented"), 1, 0.01);
    // A remainDuration of -1 means that the pin has no end, and is told as a huge number rather
    // than as -1.
    EXPECT_GT(Equipment().GetPinDuration("own"), 1e30f);
    Equipment().UpdatePinDuration();
    EXPECT_EQ(Equipment().currentPin(), &Owned("rented"));
    engine::Clock::Advance(2);
    // The second call finds the pin already gone. It must not ask the server again, which is why a
    // single UserSyncData is expected below.
    for (int i = 0; i < 2; i++) Equipment().UpdatePinDuration();
    EXPECT_EQ(Equipment().currentPin(), &Owned("own"));
    EXPECT_THAT(Equipment().GetOwnedPinList(), SizeIs(1));
    Run();
    EXPECT_THAT(TakeRoutes(), ElementsAre("UserSyncData")) << "the server may have been off meanwhile";
}

TEST_F(EquipDataKeeperTest, ListsPinsWithTheOnesInUseFirst) {
    Write<EquipmentData>("Equipment",
                         {{.id = 10, .equipType = EquipType::Pin},
                          {.id = 11, .equipType = EquipType::Pin, .equipQuality = EquipQuality::A},
                          {.id = 12, .equipType = EquipType::Pin, .equipQuality = EquipQuality::S},
                          {.id = 13, .equipType = EquipType::Pin, .equipQuality = EquipQuality::C},
                          {.id = 14, .equipType = EquipType::Pin, .equipQuality = EquipQuality::B}});
    Write<SubscriptionData>("Subscription", {{.id = 0, .freeSPin = 12}});
    ASSERT_TRUE(hub.LoadGameData(0));
    Equipment().UpdateEquipmentInfo({}, "a");
    // Pin "a" is in use and comes before "b", though the row of "b" has the higher quality.
    Equipment().UpdateEquipmentList({{.uuid = "a", .id = 10, .remainDuration = -1}, {.uuid = "b", .id = 11}});
    const auto order = [this] { // their own, then the ids of those that they could have
        std::string listed;
        for (const EquipItem& pin : Equipment().ownPinList()) listed += pin.uuid;
        for (const EquipmentData* row : Equipment().unAcquirePinList())
            listed += " " + std::to_string(row->id);
        return listed;
    };
    // The pins still to be had go from the best quality down: 12 is S, 14 is B and 13 is C. Once
    // there is a store, 12 drops out, because the subscription gives it as its freeSPin.
    EXPECT_EQ(order(), "ab 12 14 13");
    TestStore::Use();
    EXPECT_EQ(order(), "ab 14 13") << "those of subscribers aren't for sale";
}

TEST_F(EquipDataKeeperTest, ListsBallsFromPackagesOnceTheyAreOwned) {
    Write<EquipmentData>("Equipment", {{.id = 1, .sortWeight = 2},
                                       {.id = 2, .isPackageBall = true, .sortWeight = 1},
                                       {.id = 3, .isPackageBall = true},
                                       {.id = 4, .ballType = EBallType::Size},
                                       {.id = 5, .sortWeight = -1}});
    ASSERT_TRUE(hub.LoadGameData(0));
    Equipment().UpdateEquipmentList({{.uuid = "a", .id = 2}});
    std::vector<int> ids;
    for (const EquipmentData* row : Equipment().BallConfigList(EBallType::Weight)) ids.push_back(row->id);
    // Sorted by sortWeight from the lowest: -1, 1, 2. Ball 3 is from a package and not owned, and
    // ball 4 is of another type, so both are left out.
    EXPECT_THAT(ids, ElementsAre(5, 2, 1));
}

}
