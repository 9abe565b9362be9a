// The player's own record: balances, rating, and what a sign-in or a sync tells.
#include "common/records/EquipmentRecords.h"
#include "common/records/LoginRecords.h"
#include "game/api/EquipmentRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/data/Sync.h"
#include "tests/game/core/ChangedValue.h"
#include "tests/game/data/KeepersTest.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace game {

using UserInfoKeeperTest = KeepersTest;

TEST_F(UserInfoKeeperTest, BalancesNeverFallBelowZero) {
    using enum ERewardItemType;
    // Rewards are taken one by one, each with its own floor: 0 - 30 stays 0, then 100 is added.
    // Summed up first, they would give 70.
    Player().GetRewardItem(std::vector{Reward(Coin, -30), Reward(Coin, 100)});
    EXPECT_EQ(Player().coin, 100);
    Player().ConsumeCoin(500);
    EXPECT_EQ(Player().coin, 0);
    Player().UpdateCurrency(CurrencyType::Cash, 4);
    Player().AddCash(-10);
    EXPECT_EQ(Player().cash, 0);
}

TEST_F(UserInfoKeeperTest, MaterialsAndShardsAddUpWithinBounds) {
    using enum ERewardItemType;
    constexpr int kMaterial = 8;
    Player().GetRewardItem(std::vector{Reward(Material, 3, kMaterial), Reward(Material, -5, kMaterial)});
    EXPECT_EQ(Player().GetMaterialItemNum(kMaterial), 0);
    // Five times 500,000,000 is 2,500,000,000, above the 2,147,483,647 that an int can hold. A sum
    // that wrapped round would be negative and fail the check below.
    Player().GetRewardItem(std::vector(5, Reward(Material, 500'000'000, kMaterial)));
    EXPECT_GE(Player().GetMaterialItemNum(kMaterial), 500'000'000) << "more than an int holds";
    // Two rewards of the same shard become one entry, and its exp holds the number of shards.
    Player().GetRewardItem(std::vector{Reward(Fragment, 2, 7), Reward(Fragment, 3, 7)});
    EXPECT_EQ(Shards().Fragments().at(7).exp, 5);
}

TEST_F(UserInfoKeeperTest, AHigherBandIsToBeShown) {
    Player().tag = 1;
    // The second band begins at 100. 90 stays below it, and 20 more make 110, which enters it.
    Player().AddEloScore(90);
    EXPECT_FALSE(Player().eloChanged);
    Player().AddEloScore(20);
    EXPECT_TRUE(Player().eloChanged);
    EXPECT_EQ(Player().userEloLevel, 2);
    Player().eloChanged = false;
    // The score stops at 0 rather than -390, yet the band stays where it was. The next 105 points
    // therefore bring no new band, and maxEloScore still holds the peak of 110.
    Player().AddEloScore(-500);
    EXPECT_EQ(Player().userEloLevel, 2) << "it isn't far below";
    EXPECT_EQ(Player().eloScore, 0);
    Player().AddEloScore(105);
    EXPECT_FALSE(Player().eloChanged) << "they were in it all along";
    EXPECT_EQ(Player().maxEloScore, 110);
}

TEST_F(UserInfoKeeperTest, AnotherLeagueHasAnotherCup) {
    OfferOnly({"MatchGetTournamentInfo"});
    {
        const ChangedValue isSignedIn(GameFramework::IsLoginSuccess, true);
        // The scores run 90, 95, 115 and 85, so the line at 100 is crossed upwards and then
        // downwards. One request must come of it, not one for each change.
        for (int won : {90, 5, 20, -30}) Player().AddEloScore(won);
    }
    Run();
    EXPECT_THAT(TakeRoutes(), ElementsAre("MatchGetTournamentInfo"));
}

TEST_F(UserInfoKeeperTest, TheLobbyBeginsInTheLastOpenHall) {
    // Halls 0 and 1 are open and 2 is not, so the lobby takes 1, the last open one, and not the
    // last in the list.
    Player().ParseData({.tag = 1, .eloSceneList = {{0, 0, true}, {1, 0, true}, {2, 0, false}}});
    EXPECT_EQ(Player().LadderSceneId(), 1);
}

TEST_F(UserInfoKeeperTest, TheSignInIsKnownToAllRequests) {
    // The reply below brings 9 for this with a questStatus of -1, and then the value from before
    // has to stay.
    Player().drunkPlay = 4;
    LoginResponse reply{.userId = "new", .coin = -5, .equipPinUuid = "p", .questStatus = -1, .drunkPlay = 9};
    reply.guideChest = true;
    reply.configVersion = "v2";
    reply.novicePackage = {{.uuid = "b", .id = 2, .timeRemain = -1}, {.uuid = "a", .id = 1, .timeRemain = 9}};
    Player().ParseData(reply);
    EXPECT_EQ(Player().coin, 0);
    EXPECT_EQ(Player().drunkPlay, 4) << "there are no questions";
    EXPECT_EQ(Player().playerIdInfo().userId, "new");
    EXPECT_EQ(Player().playerIdInfo().configVersion, "v2");
    EXPECT_TRUE(Equipment().IsItemEquiped("p"));
    ASSERT_THAT(Bags().GiftBagList, SizeIs(2));
    // The reply names "b" first, but the list begins with "a": the bags are put in an order of
    // their own.
    EXPECT_EQ(Bags().GiftBagList[0].item.uuid, "a");
    Player().FinishTutorial(ETutorialType::Chest);
    EXPECT_FALSE(Player().guideChest);
}

TEST_F(UserInfoKeeperTest, TheRestOfTheSignInFollowsTheTables) {
    OfferOnly({"Heartbeat", "RewardFreeCoinInfo"});
    Player().ParseData({.ownedEquipList = {{.uuid = "a", .id = 1}},
                        .fragmentList = {{.uuid = "f", .id = 4, .exp = 2}},
                        .loginDayIndex = 3,
                        .equipBallUuids = {"a"},
                        .shopInfo = ShopInfoResponse{.packageInfo = {{.uuid = "s"}}},
                        .tokenInfo = TokenInfo{.tokenSeasonTime = 60}});
    // ParseData holds the equipment back. It reaches the other keepers only with LoginSuccess,
    // which this check must therefore come before.
    EXPECT_THAT(Equipment().GetOwnedBallList(), IsEmpty());
    // A count left over from an earlier day, which the signal has to clear.
    Preferences::FunCount = 2;
    SignalMgr::Raise<EGameEvent::LoginSuccess>();
    EXPECT_THAT(Equipment().useEquipBallList, SizeIs(1));
    EXPECT_THAT(Shop().shopPackageList, SizeIs(1));
    EXPECT_THAT(Shards().Fragments(), SizeIs(1));
    EXPECT_NEAR(Pass().SeasonTime.Left(), 60, 0.1);
    EXPECT_EQ(Preferences::FunCount, 0) << "a new day";
    Run();
    // Both requests follow from the signal; which goes first doesn't matter.
    EXPECT_THAT(TakeRoutes(), testing::UnorderedElementsAre("Heartbeat", "RewardFreeCoinInfo"));
}

TEST_F(UserInfoKeeperTest, ASyncReplacesWhatThePlayerOwns) {
    // Each listener adds its letter, so the text shows the order of the signals as well as their
    // number.
    std::string told;
    auto synced = SignalMgr::Subscribe<EGameEvent::OnSyncData>([&] { told += 's'; });
    auto coin = SignalMgr::Subscribe<EGameEvent::CoinChanged>([&](bool) { told += 'c'; });
    auto equipped = SignalMgr::Subscribe<EGameEvent::EquipmentUpdate>([&] { told += 'e'; });
    Player().SyncData(
        {.coin = 7,
         .ownedEquipList = {{.uuid = "a", .id = 1}, {.uuid = "p", .id = 10, .remainDuration = -1}},
         .equipBallUuid = {"a", "gone"},
         .equipPinUuid = "p",
         .fragmentList = {{{"11", 11, 5}}},
         .matchCount = 3});
    EXPECT_EQ(Shards().Count(11), 5);
    EXPECT_EQ(told, "cesc") << "coins, equipment, then all; and the new balance at once, too";
    EXPECT_EQ(Player().coin, 7);
    // The server also names "gone", which the player doesn't own, so one ball is left in use.
    EXPECT_THAT(Equipment().useEquipBallList, SizeIs(1));
    // Compares addresses: the current pin is the very item in the player's list, not a copy of it.
    EXPECT_EQ(Equipment().currentPin(), &Owned("p"));
    // An answer without a matchCount leaves the old one alone, instead of setting it to zero.
    Player().SyncData({});
    EXPECT_EQ(Player().matchCount, 3) << "it wasn't told";
}

// The player changes something while the answer to a sync is on its way.
class LateSyncTest : public KeepersTest {
protected:
    LateSyncTest() {
        Player().SyncData(known);
        // The token is shared by the whole program, so the destructor has to clear it for the
        // tests that follow.
        Session::token = "token";
    }
    ~LateSyncTest() override { Session::token.clear(); }

    // Call this before the change. The answer under way then tells the old state, and the test
    // gives the transport a newer one for syncs that are asked for later. Run sends the request,
    // but the answer is still a second away when this returns.
    void SyncLate() { // tells what is known by now, a second later
        ReplyTo("UserSyncData", known);
        transport.SpoilNext("UserSyncData", engine::Spoil::Delay, 1);
        Sync::Ask();
        Run();
    }
    SyncDataResponse known{.ownedEquipList = {{.uuid = "a", .id = 1}, {.uuid = "b", .id = 2}},
                           .equipBallUuid = {"a", "b"},
                           .fragmentList = {{{"4", 4, 5}}}};
};

TEST_F(LateSyncTest, TakesNoRewardAway) {
    SyncLate();
    // Copied before the exp is raised, since the reward names the ball and brings its 30 exp
    // separately, as num.
    const EquipItem ball = known.ownedEquipList.at(0);
    known.ownedEquipList[0].exp = 30;
    ReplyTo("UserSyncData", known);
    Player().GetRewardItem(RewardItem{.type = ERewardItemType::Equip, .num = 30, .equipItem = ball});
    // Longer than the delay of one second, so the old answer has come in before the check.
    Run(2);
    EXPECT_EQ(Owned("a").exp, 30);
}

TEST_F(LateSyncTest, LeavesTheLineUpAsThePlayerHasChangedIt) {
    SyncLate();
    known.equipBallUuid = {"b", "a"};
    ReplyTo("UserSyncData", known);
    ReplyTo("EquipmentApplyBall", EquipItemResponse{.equipBallUuid = known.equipBallUuid});
    // The old answer still has the order a, b. If it were taken as it is, the player's new order
    // would be undone.
    NetworkManager::EquipBall(known.equipBallUuid, {});
    Run(2);
    EXPECT_THAT(Equipment().equipBallUuids(), ElementsAre("b", "a"));
}

TEST_F(LateSyncTest, LeavesABallLocked) {
    SyncLate();
    known.ownedEquipList.at(0).locked = true;
    ReplyTo("UserSyncData", known);
    // The server confirms the lock while the old answer, in which the ball isn't locked, is still
    // on its way.
    ReplyTo("EquipmentLock", LockEquipResponse{.equipUuid = "a", .locked = true});
    NetworkManager::LockEquipRequest("a", true, {});
    Run(2);
    EXPECT_TRUE(Owned("a").locked);
}

TEST_F(LateSyncTest, BringsNoShardsBackThatBecameABall) {
    SyncLate();
    known.fragmentList = {{{"4", 4, 1}}};
    ReplyTo("UserSyncData", known);
    // The reply to compounding tells a change, not a balance: 5 shards less 4 leave 1, as the
    // newer sync says, too. The old answer would bring the 5 back.
    ReplyTo("FragmentCompoundStage", FragmentCompoundResponse{.fragment = FragmentSingleItem{"4", 4, -4}});
    NetworkManager::FragmentCompound("4", {});
    Run(2);
    EXPECT_EQ(Shards().Count(4), 1);
}

}
