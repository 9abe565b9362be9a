// What the keepers make of the server's records: the player, equipment, shop, friends, mail and events.
#include "common/records/AccountRecords.h"
#include "common/records/EquipmentRecords.h"
#include "common/records/FriendRecords.h"
#include "common/records/InviteRecords.h"
#include "common/records/LoginRecords.h"
#include "common/tables/SpareRows.h"
#include "engine/base/MainThread.h"
#include "game/api/EquipmentRoutes.h"
#include "game/api/FriendRoutes.h"
#include "game/api/InviteRoutes.h"
#include "game/api/MailRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/data/Sync.h"
#include "game/data/keepers/KeeperExtras.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/makers/services/TestStore.h"
#include "game/makers/services/TestVideos.h"
#include "tests/game/api/RouteFixture.h"
#include "tests/game/core/ChangedValue.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace game {
namespace {

class KeepersTest : public RouteFixture {
protected:
    KeepersTest() {
        Write<EquipmentData>("Equipment", {{.id = 1, .ballType = EBallType::Speed},
                                           {.id = 2},
                                           {.id = 10, .equipType = EquipType::Pin},
                                           {.id = 11, .equipType = EquipType::Pin}});
        Write<EloData>("Elo", {{.id = 1, .scoreMin = 0}, {.id = 2, .scoreMin = 100}});
        Write<GiftData>("Gift", {{.id = 3, .order = 3}, {.id = 5, .order = 5}, {.id = 7, .order = 7}});
        Write<ShopData>("Shop", {{.id = 1, .adCoolDown = 60}, {.id = 2}});
        Write<FreeRewardData>("FreeReward", {{.id = 1}, {.id = 2, .isWatchAd = true}});
        Write<GlobalConfigData>("GlobalConfig", {{.videoTaskTimes = 5}});
        EXPECT_TRUE(hub.LoadGameData(0));
    }
    // From now on, the game can ask for these only.
    static void OfferOnly(std::initializer_list<const char*> routes) {
        Session::routeDict.clear();
        for (const char* route : routes) Session::routeDict[route] = std::string("http://s/") + route;
    }
    std::vector<std::string> TakeRoutes() { // that were asked for since the last call
        std::vector<std::string> routes;
        for (const Received& request : received) routes.push_back(request.route);
        received.clear();
        return routes;
    }
    template <class T> static T& Keeper() { return *Module<T>::Instance(); }
};

RewardItem Reward(ERewardItemType type, int num, int id = 0) { return {type, id, num}; }

// ---- the player

TEST_F(KeepersTest, BalancesNeverFallBelowZero) {
    using enum ERewardItemType;
    Player().GetRewardItem(std::vector{Reward(Coin, -30), Reward(Coin, 100)});
    EXPECT_EQ(Player().coin, 100);
    Player().ConsumeCoin(500);
    EXPECT_EQ(Player().coin, 0);
    Player().UpdateCurrency(CurrencyType::Cash, 4);
    Player().AddCash(-10);
    EXPECT_EQ(Player().cash, 0);
}

TEST_F(KeepersTest, MaterialsAndShardsAddUpWithinBounds) {
    using enum ERewardItemType;
    constexpr int kMaterial = 8;
    Player().GetRewardItem(std::vector{Reward(Material, 3, kMaterial), Reward(Material, -5, kMaterial)});
    EXPECT_EQ(Player().GetMaterialItemNum(kMaterial), 0);
    Player().GetRewardItem(std::vector(5, Reward(Material, 500'000'000, kMaterial)));
    EXPECT_GE(Player().GetMaterialItemNum(kMaterial), 500'000'000) << "more than an int holds";
    Player().GetRewardItem(std::vector{Reward(Fragment, 2, 7), Reward(Fragment, 3, 7)});
    EXPECT_EQ(Keeper<FragmentManager>().Fragments().at(7).exp, 5);
}

TEST_F(KeepersTest, AHigherBandIsToBeShown) {
    Player().tag = 1;
    Player().AddEloScore(90);
    EXPECT_FALSE(Player().eloChanged);
    Player().AddEloScore(20);
    EXPECT_TRUE(Player().eloChanged);
    EXPECT_EQ(Player().userEloLevel, 2);
    Player().eloChanged = false;
    Player().AddEloScore(-500);
    EXPECT_EQ(Player().userEloLevel, 2) << "it isn't far below";
    EXPECT_EQ(Player().eloScore, 0);
    Player().AddEloScore(105);
    EXPECT_FALSE(Player().eloChanged) << "they were in it all along";
    EXPECT_EQ(Player().maxEloScore, 110);
}

TEST_F(KeepersTest, TheLobbyBeginsInTheLastOpenHall) {
    Player().ParseData({.tag = 1, .eloSceneList = {{0, 0, true}, {1, 0, true}, {2, 0, false}}});
    EXPECT_EQ(Player().LadderSceneId(), 1);
}

TEST_F(KeepersTest, TheSignInIsKnownToAllRequests) {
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
    EXPECT_THAT(Keeper<GiftBagManager>().GiftBagList, SizeIs(2));
    EXPECT_EQ(Keeper<GiftBagManager>().GiftBagList[0].item.uuid, "a");
    Player().FinishTutorial(ETutorialType::Chest);
    EXPECT_FALSE(Player().guideChest);
}

TEST_F(KeepersTest, TheRestOfTheSignInFollowsTheTables) {
    OfferOnly({"Heartbeat", "RewardFreeCoinInfo"});
    Player().ParseData({.ownedEquipList = {{.uuid = "a", .id = 1}},
                        .fragmentList = {{.uuid = "f", .id = 4, .exp = 2}},
                        .loginDayIndex = 3,
                        .equipBallUuids = {"a"},
                        .shopInfo = ShopInfoResponse{.packageInfo = {{.uuid = "s"}}},
                        .tokenInfo = TokenInfo{.tokenSeasonTime = 60}});
    EXPECT_THAT(Equipment().GetOwnedBallList(), IsEmpty());
    Preferences::FunCount = 2;
    SignalMgr::Raise<EGameEvent::LoginSuccess>();
    EXPECT_THAT(Equipment().useEquipBallList, SizeIs(1));
    EXPECT_THAT(Keeper<ShopDataKeeper>().shopPackageList, SizeIs(1));
    EXPECT_THAT(Keeper<FragmentManager>().Fragments(), SizeIs(1));
    EXPECT_NEAR(Keeper<TokenManager>().SeasonTime.Left(), 60, 0.1);
    EXPECT_EQ(Preferences::FunCount, 0) << "a new day";
    Run();
    EXPECT_THAT(TakeRoutes(), testing::UnorderedElementsAre("Heartbeat", "RewardFreeCoinInfo"));
}

TEST_F(KeepersTest, ASyncReplacesWhatThePlayerOwns) {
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
    EXPECT_EQ(Module<FragmentManager>::Instance()->Count(11), 5);
    EXPECT_EQ(told, "cesc") << "coins, equipment, then all; and the new balance at once, too";
    EXPECT_EQ(Player().coin, 7);
    EXPECT_THAT(Equipment().useEquipBallList, SizeIs(1));
    EXPECT_EQ(Equipment().currentPin()->id, 10);
    Player().SyncData({});
    EXPECT_EQ(Player().matchCount, 3) << "it wasn't told";
}

TEST_F(KeepersTest, ASyncThatIsLateTakesNoRewardAway) {
    const EquipItem ball{.uuid = "a", .id = 1};
    Player().SyncData({.ownedEquipList = {ball}});
    const ChangedValue token(Session::token, "token");
    ReplyTo("UserSyncData", SyncDataResponse{.ownedEquipList = {ball}});
    transport.SpoilNext("UserSyncData", engine::Spoil::Delay, 1);
    Sync::Ask();
    Run();
    EquipItem now = ball;
    now.exp = 30;
    ReplyTo("UserSyncData", SyncDataResponse{.ownedEquipList = {now}});
    Player().GetRewardItem(RewardItem{.type = ERewardItemType::Equip, .num = 30, .equipItem = ball});
    Run(2);
    EXPECT_EQ(Equipment().GetEquipItem("a")->exp, 30);
}

// The player changes something while the answer to a sync is on its way.
TEST_F(KeepersTest, ASyncThatIsLateUndoesNoChange) {
    SyncDataResponse known{.ownedEquipList = {{.uuid = "a", .id = 1}, {.uuid = "b", .id = 2}},
                           .equipBallUuid = {"a", "b"},
                           .fragmentList = {{{"4", 4, 5}}}};
    Player().SyncData(known);
    const ChangedValue token(Session::token, "token");
    const auto syncLate = [&] {
        ReplyTo("UserSyncData", known);
        transport.SpoilNext("UserSyncData", engine::Spoil::Delay, 1);
        Sync::Ask();
        Run();
    };

    syncLate(); // the line-up changes
    known.equipBallUuid = {"b", "a"};
    ReplyTo("UserSyncData", known);
    ReplyTo("EquipmentApplyBall", EquipItemResponse{.equipBallUuid = known.equipBallUuid});
    NetworkManager::EquipBall(known.equipBallUuid, {});
    Run(2);
    EXPECT_THAT(Equipment().equipBallUuids(), ElementsAre("b", "a"));

    syncLate(); // a ball is locked
    known.ownedEquipList[0].locked = true;
    ReplyTo("UserSyncData", known);
    ReplyTo("EquipmentLock", LockEquipResponse{.equipUuid = "a", .locked = true});
    NetworkManager::LockEquipRequest("a", true, {});
    Run(2);
    EXPECT_TRUE(Equipment().GetEquipItem("a")->locked);

    syncLate(); // shards become a ball
    known.fragmentList = {{{"4", 4, 1}}};
    ReplyTo("UserSyncData", known);
    ReplyTo("FragmentCompoundStage", FragmentCompoundResponse{.fragment = FragmentSingleItem{"4", 4, -4}});
    NetworkManager::FragmentCompound("4", {});
    Run(2);
    EXPECT_EQ(Keeper<FragmentManager>().Count(4), 1);
}

// ---- equipment

TEST_F(KeepersTest, ASecondBallIsExperience) {
    const EquipItem ball{.uuid = "a", .id = 1, .level = 4};
    RewardItem reward{.type = ERewardItemType::Equip, .num = 30, .equipItem = ball};
    Player().GetRewardItem(reward);
    EXPECT_TRUE(Equipment().IsNewEquipment("a"));
    EXPECT_EQ(Equipment().GetNewBallCount(), 1);
    Player().GetRewardItem(reward);
    EXPECT_EQ(Equipment().GetEquipItem("a")->exp, 30);
    reward.isChange = true;
    reward.num = 5;
    reward.equipItem->level = 5;
    Player().GetRewardItem(reward);
    EXPECT_EQ(Equipment().GetEquipItem("a")->exp, 5);
    EXPECT_EQ(Equipment().GetEquipItem("a")->level, 5);
    EXPECT_THAT(Equipment().GetOwnedBallList(), SizeIs(1));
}

TEST_F(KeepersTest, PinsForATimeGiveWayToThePlayersOwn) {
    OfferOnly({"UserSyncData"});
    const ChangedValue token(Session::token, "signed in");
    Equipment().UpdateEquipmentInfo({}, "rented");
    Equipment().UpdateEquipmentList({{.uuid = "own", .id = 10, .remainDuration = -1},
                                     {.uuid = "rented", .id = 11, .remainDuration = 100}});
    const EquipItem more{.uuid = "other", .id = 11, .remainDuration = 50};
    Player().GetRewardItem(RewardItem{.type = ERewardItemType::Equip, .equipItem = more});
    engine::Clock::Advance(149);
    EXPECT_NEAR(Equipment().GetPinDuration("rented"), 1, 0.01);
    EXPECT_GT(Equipment().GetPinDuration("own"), 1e30f);
    Equipment().UpdatePinDuration();
    EXPECT_EQ(Equipment().currentPin()->uuid, "rented");
    engine::Clock::Advance(2);
    for (int i = 0; i < 2; i++) Equipment().UpdatePinDuration();
    EXPECT_EQ(Equipment().currentPin()->uuid, "own");
    EXPECT_THAT(Equipment().GetOwnedPinList(), SizeIs(1));
    Run();
    EXPECT_THAT(TakeRoutes(), ElementsAre("UserSyncData")) << "the server may have been off meanwhile";
}

TEST_F(KeepersTest, ListsPinsWithTheOnesInUseFirst) {
    Write<EquipmentData>("Equipment",
                         {{.id = 10, .equipType = EquipType::Pin},
                          {.id = 11, .equipType = EquipType::Pin, .equipQuality = EquipQuality::A},
                          {.id = 12, .equipType = EquipType::Pin, .equipQuality = EquipQuality::S},
                          {.id = 13, .equipType = EquipType::Pin, .equipQuality = EquipQuality::C},
                          {.id = 14, .equipType = EquipType::Pin, .equipQuality = EquipQuality::B}});
    Write<SubscriptionData>("Subscription", {{.id = 0, .freeSPin = 12}});
    ASSERT_TRUE(hub.LoadGameData(0));
    Equipment().UpdateEquipmentInfo({}, "a");
    Equipment().UpdateEquipmentList({{.uuid = "a", .id = 10, .remainDuration = -1}, {.uuid = "b", .id = 11}});
    const auto order = [this] { // their own, then the ids of those that they could have
        std::string listed;
        for (const EquipItem& pin : Equipment().ownPinList()) listed += pin.uuid;
        for (const EquipmentData* row : Equipment().unAcquirePinList())
            listed += " " + std::to_string(row->id);
        return listed;
    };
    EXPECT_EQ(order(), "ab 12 14 13");
    TestStore::Use();
    EXPECT_EQ(order(), "ab 14 13") << "those of subscribers aren't for sale";
}

TEST_F(KeepersTest, ListsBallsFromPackagesOnceTheyAreOwned) {
    Write<EquipmentData>("Equipment", {{.id = 1, .sortWeight = 2},
                                       {.id = 2, .isPackageBall = true, .sortWeight = 1},
                                       {.id = 3, .isPackageBall = true},
                                       {.id = 4, .ballType = EBallType::Size},
                                       {.id = 5, .sortWeight = -1}});
    ASSERT_TRUE(hub.LoadGameData(0));
    Equipment().UpdateEquipmentList({{.uuid = "a", .id = 2}});
    std::vector<int> ids;
    for (const EquipmentData* row : Equipment().BallConfigList(EBallType::Weight)) ids.push_back(row->id);
    EXPECT_THAT(ids, ElementsAre(5, 2, 1));
}

// ---- the shop

TEST_F(KeepersTest, FewNewPackagesOpenByThemselves) {
    const struct {
        std::vector<int> orders;          // how important each of the packages is
        std::vector<std::string> opening; // the places of those that open
    } cases[] = {{{5, 5, 3}, {"0", "1"}}, {{4, 7}, {"1"}}, {{3, 5, 5, 5}, {"1", "2"}}, {{}, {}}};
    for (const auto& [orders, opening] : cases) {
        ShopDataKeeper shop;
        std::vector<ShopPackage> packages;
        for (int order : orders)
            packages.push_back({.uuid = std::to_string(packages.size()), .id = order, .isShopShow = true});
        shop.StoreShopPackage(packages);
        std::vector<std::string> unchecked;
        for (auto& package : shop.shopPackageList)
            if (!shop.IsPackageChecked(package.uuid)) unchecked.push_back(package.uuid);
        EXPECT_EQ(unchecked, opening);
        shop.MarkAllPackageViewed();
        shop.StoreShopPackage(packages);
        EXPECT_FALSE(ExistUncheckedPackage(shop)) << "the player has seen them in the shop";
        EXPECT_EQ(shop.UnviewedPackageCount(), 0);
    }
}

TEST_F(KeepersTest, PackagesAndChestsRunDown) {
    auto& shop = Keeper<ShopDataKeeper>();
    TestStore::Use(); // which offers them
    shop.StoreShopData({.packageInfo = {{.uuid = "short", .id = 3, .timeRemain = 10, .isShopShow = true},
                                        {.uuid = "long", .id = 3, .timeRemain = 99, .isShopShow = true},
                                        {.uuid = "endless", .id = 3, .timeRemain = -1, .isShopShow = true}},
                        .boxInfo = {{1, 30, 2, 500}, {2, 0, 2, 500}}});
    EXPECT_EQ(shop.WatchAdGetChestCount(), 0);
    EXPECT_EQ(shop.UnviewedPackageCount(), 3);
    engine::Clock::Advance(30);
    EXPECT_EQ(shop.UnviewedPackageCount(), 2);
    EXPECT_EQ(shop.WatchAdGetChestCount(), 1);
    EXPECT_EQ(shop.GetShopBoxRemainTime(1), 470);
    EXPECT_EQ(shop.GetShopBoxRemainTime(9), -1);
    shop.UpdateBoxAdRemainTime(1, 60, 0, 400);
    EXPECT_EQ(shop.GetShopBoxCD(1), 60);
    shop.CheckPackageRemainDuration();
    EXPECT_THAT(shop.shopPackageList, SizeIs(2));
}

// ---- what else changes with a reward

TEST_F(KeepersTest, AnotherLeagueHasAnotherCup) {
    OfferOnly({"MatchGetTournamentInfo"});
    GameFramework::IsLoginSuccess = true;
    for (int won : {90, 5, 20, -30}) Player().AddEloScore(won);
    GameFramework::IsLoginSuccess = false;
    Run();
    EXPECT_THAT(TakeRoutes(), ElementsAre("MatchGetTournamentInfo"));
}

TEST_F(KeepersTest, TheLetterAboutGiftsGoesWithThem) {
    ReplyTo("InboxList", std::vector<Mail>());
    ReplyTo("InviteGift", SendInviteInfoResponse{.items = {Reward(ERewardItemType::Coin, 5)}});
    Keeper<MailDataKeeper>().SetMailData({{.uuid = "gifts"}});
    NetworkManager::SendInviteInfoRequest(EFrendAwardType::All, "", {});
    Run(1);
    EXPECT_FALSE(Keeper<MailDataKeeper>().HasUnreadOrReward());
}

// ---- friends

TEST_F(KeepersTest, OutsideTheLobbyChallengesAreRefused) {
    auto& friends = Keeper<FriendDataKeeper>();
    OfferOnly({"Heartbeat", "Challenge"});
    Reply(HeartbeatResponse{.challengeFriend =
                                std::vector<ChallengerInfo>{{{.userId = "a"}}, {{.userId = "b"}}}});
    engine::Handle<IRequest> heartbeat(NetworkManager::Heartbeat({}));
    Run();
    EXPECT_THAT(friends.challengeFriendList, IsEmpty());
    EXPECT_THAT(TakeRoutes(), ElementsAre("Heartbeat", "Challenge", "Challenge")) << "refused at once";

    Reply(EErrorCode::None);
    friends.challengeFriendList = {{{.userId = "a"}}, {{.userId = "b"}}, {{.userId = "c"}}};
    friends.SetChallengeInfo({.matchUuid = "m", .playerInfo = PlayerInfo{.userId = "b"}},
                             ChallengeType::Friend);
    Run();
    EXPECT_THAT(friends.challengeFriendList, IsEmpty());
    EXPECT_THAT(TakeRoutes(), ElementsAre("Challenge", "Challenge"));
    heartbeat->Abort();
}

TEST_F(KeepersTest, AnAnswerWithoutAListLeavesTheFormerOne) {
    OfferOnly({"FriendList"});
    auto& friends = Keeper<FriendDataKeeper>();
    friends.SetFriendList({{.userId = "a"}}, {{.userId = "b"}}, 50);
    const auto hear = [&](const FriendListResponse& reply) {
        Reply(reply);
        NetworkManager::FriendListRequest({});
        Run();
        return std::pair(friends.IsFriend("a"), friends.IsRequestPlayer("b"));
    };
    EXPECT_EQ(hear({.maxFriendNum = 50}), std::pair(true, true));
    EXPECT_EQ(hear({.requestFriendList = std::vector<PlayerInfo>()}), std::pair(true, false));
}

// ---- gifts, mail and the rest

TEST_F(KeepersTest, CountsTheGiftsThatCanBeTaken) {
    auto& bonus = Keeper<BonusWheelDataKeeper>();
    EXPECT_EQ(bonus.GetFreeRewardDotCount(), 0);
    bonus.StoreBonusInfo({.freeRewardList = {{1, 60}, {2, 0}, {9, 0}}, .watchedVideoNum = 3});
    EXPECT_EQ(bonus.GetFreeRewardDotCount(), 1) << "no video is needed for it, and unknown ones don't count";
    engine::Clock::Advance(60);
    EXPECT_EQ(bonus.GetFreeRewardDotCount(), 2);
    for (int i = 0; i < 6; i++) SignalMgr::Raise<EGameEvent::WatchAdSuccess>();
    EXPECT_EQ(bonus.watchedVideoNum(), 5);
    Player().BindFacebookId("f");
    EXPECT_EQ(bonus.GetFreeRewardDotCount(), 4);
}

TEST_F(KeepersTest, CountsTheSpinsThatCostNothing) {
    Module<MoPubAdManager>::Create();
    TestVideos::Use();
    engine::MainThread::RunPosted();
    auto& wheels = Keeper<WheelDataKeeper>();
    const struct {
        WheelInfo free;
        bool hasVideo;
        int dots;
    } cases[] = {{{.spinType = EWheelSpinType::Free}, false, 1},
                 {{.spinType = EWheelSpinType::Ad, .adRemainCD = 9, .adRemainCnt = 2}, true, 0},
                 {{.spinType = EWheelSpinType::Ad, .adRemainCnt = 2}, true, 1},
                 {{.spinType = EWheelSpinType::Ad, .adRemainCnt = 2}, false, 0},
                 {{.spinType = EWheelSpinType::Cash, .adRemainCD = 9}, true, 0}};
    for (const auto& [free, hasVideo, dots] : cases) {
        MoPubAdManager::SetWatchAdRemainCount(hasVideo);
        wheels.UpdateWheelData(free);
        EXPECT_EQ(wheels.GetWheelDotCount(), dots);
    }
    Module<MoPubAdManager>::Destroy();
}

TEST_F(KeepersTest, SubscribersHaveAFreeSpinOfTheSuperWheel) {
    auto& wheels = Keeper<WheelDataKeeper>();
    wheels.UpdateWheelData({.spinType = EWheelSpinType::Cash});
    wheels.UpdateWheelData({.wheelType = EWheelType::SuperWheel});
    Keeper<PerttyManager>().RefreshSubscriptionData(Subscription{.type = ESubsriptionType::Basic});
    EXPECT_EQ(wheels.GetWheelDotCount(), 1);
}

TEST_F(KeepersTest, MailIsAskedForEveryThreeMinutes) {
    OfferOnly({"InboxList"});
    auto& mail = Keeper<MailDataKeeper>();
    const auto asks = [&] {
        mail.CheckSyncMailList();
        Run();
        return !TakeRoutes().empty();
    };
    Reply(EErrorCode::ServerInnerError);
    EXPECT_TRUE(asks());
    Reply(std::vector<Mail>{
        {.uuid = "b", .sendTime = 1}, {.uuid = "a", .sendTime = 1}, {.uuid = "c", .sendTime = 2}});
    engine::Clock::Advance(11);
    EXPECT_TRUE(asks()) << "the first has failed";
    engine::Clock::Advance(179);
    EXPECT_FALSE(asks());
    engine::Clock::Advance(2);
    EXPECT_TRUE(asks());
    std::string order;
    for (const Mail& one : mail.GetAllMail()) order += one.uuid;
    EXPECT_EQ(order, "cab");
    for (int i = 0; i < 2; i++) mail.MarkMailRead("a");
    EXPECT_THAT(mail.GetCacheReadMails(), ElementsAre("a"));

    ReplyTo("InboxReadEmail", EErrorCode::None);
    NetworkManager::ReadMailRequest(mail.GetCacheReadMails(), {});
    mail.MarkMailRead("b");
    Run();
    EXPECT_THAT(mail.GetCacheReadMails(), ElementsAre("b")) << "nobody has told of it yet";
    mail.SetMailData({{.uuid = "b"}, {.uuid = "c"}});
    EXPECT_EQ(mail.GetMail("b")->status, EMailStatus::Read);
    EXPECT_EQ(mail.GetMail("c")->status, EMailStatus::Unread);
}

TEST_F(KeepersTest, ATournamentGoesOnWithEachMatch) {
    auto& keeper = Keeper<TournamentDataKeeper>();
    EXPECT_EQ(keeper.GetTournamentFreeEnterTime(), -1);
    keeper.UpdateTournamentMatchResult(true);
    keeper.SetTournamentInfo({.stage = EStage::Third, .freeEnterRemainTime = 50});
    keeper.UpdateTournamentMatchResult(false);
    EXPECT_TRUE(keeper.tournamentInfo->IsFinish());
    keeper.UpdateTournamentMatchResult(true);
    EXPECT_FALSE(keeper.tournamentInfo->win) << "it was over";
}

// ---- what no server should send

TEST_F(KeepersTest, HoldNothingThatThereCannotBe) {
    auto& achievements = Keeper<AchievementDataKeeper>();
    achievements.StoreAchievementData({{{.id = 1, .status = EAchievementStatus(9)}, {.id = 2}}});
    EXPECT_FALSE(achievements.GetAchievementItem(1));
    EXPECT_TRUE(achievements.GetAchievementItem(2));
    Keeper<WheelDataKeeper>().UpdateWheelData({.spinType = EWheelSpinType(7)});
    EXPECT_FALSE(Keeper<WheelDataKeeper>().freeWheelInfo);
    Keeper<TournamentDataKeeper>().SetTournamentInfo({.stage = EStage(9)});
    EXPECT_EQ(Keeper<TournamentDataKeeper>().tournamentInfo.value().stage, EStage::Fourth);
    Equipment().UpdateEquipmentList({{.uuid = "a", .id = 1}});
    Equipment().UpdateItem(EquipItem{.uuid = "a", .id = 999});
    ASSERT_TRUE(Equipment().GetEquipItem("a"));
    EXPECT_EQ(Equipment().GetEquipItem("a")->id, 1);
}

// ---- questions that only some windows ask

TEST_F(KeepersTest, OfSeveralNewPackagesTheMoreImportantOpens) {
    auto& shop = Keeper<ShopDataKeeper>();
    shop.StoreShopPackage({{.uuid = "a", .id = 5, .timeRemain = 9}, {.uuid = "b", .id = 3, .timeRemain = 9}});
    EXPECT_EQ(UnCheckedPackageCount(shop), 1);
    shop.MarkPackageChecked("a");
    EXPECT_FALSE(ExistUncheckedPackage(shop));
}

TEST_F(KeepersTest, AGiftIsThereOnceItsTimeHasCome) {
    auto& bonus = Keeper<BonusWheelDataKeeper>();
    bonus.StoreBonusInfo({.freeRewardList = {{1, 60}, {2, 0}}});
    EXPECT_FALSE(IsFreeRewardAvailable(bonus)) << "one later, one for a video";
    bonus.UpdateFreeRewardInfo({1, 0});
    EXPECT_TRUE(IsFreeRewardAvailable(bonus));
}

TEST_F(KeepersTest, MailIsReadAndItsRewardTaken) {
    auto& mails = Keeper<MailDataKeeper>();
    mails.SetMailData(
        {{.uuid = "news"}, {.uuid = "gift", .reward = {{0, EItemType::Coin, 5}}}, {.uuid = "new"}});
    MarkMailsRead(mails, {"news", "gift", "lost"});
    EXPECT_THAT(mails.GetCacheReadMails(), ElementsAre("news", "gift"));
    mails.DeleteMail({"new"});
    EXPECT_TRUE(mails.HasUnreadOrReward()) << "the gift";
    MarkMailsRewarded(mails, {"news", "gift"});
    EXPECT_FALSE(mails.HasUnreadOrReward());
    EXPECT_EQ(mails.GetMail("news")->status, EMailStatus::Read) << "nothing was enclosed";
    EXPECT_EQ(mails.GetMail("gift")->status, EMailStatus::Reward);
}

TEST_F(KeepersTest, AClubHasTheScoreOfAllItsMembers) {
    auto& clubs = Keeper<ClubManager>();
    EXPECT_EQ(clubs.GetClubTotalScore(), -1) << "there is no club";
    ClubDetail club;
    club.membersList = {{.integral = 30}, {.integral = 12}};
    clubs.RefreshClubInfo(club);
    EXPECT_EQ(clubs.GetClubTotalScore(), 42);
}

TEST_F(KeepersTest, AGiftBagThatWasTakenGoes) {
    auto& bags = Keeper<GiftBagManager>();
    bags.SetNoviceBagData({{.uuid = "a", .timeRemain = -1}, {.uuid = "b", .timeRemain = -1}});
    bags.RemoveGiftBagData("a");
    ASSERT_THAT(bags.GiftBagList, SizeIs(1));
    EXPECT_EQ(bags.GiftBagList[0].item.uuid, "b");
}

TEST_F(KeepersTest, ACupCanBeginAnew) {
    auto& cups = Keeper<TournamentDataKeeper>();
    cups.SetTournamentInfo({.stage = EStage::Third});
    cups.ClearTournament();
    ASSERT_TRUE(cups.tournamentInfo);
    EXPECT_EQ(cups.tournamentInfo->stage, EStage::NotEnter);
}

TEST_F(KeepersTest, FunModesAreOpenUntilTheServerSaysOtherwise) {
    auto& modes = Keeper<FunPlayDataKeeper>();
    EXPECT_LE(modes.GetFunPlayOpenCountdown(), 0);
    modes.SetFunPlayInfos({.openCountdown = 60});
    engine::Clock::Advance(20);
    EXPECT_NEAR(modes.GetFunPlayOpenCountdown(), 40, 0.1);
}

// ---- subscribers

TEST_F(KeepersTest, SomePicturesAndStampsAreForSubscribers) {
    TestStore::Use();
    auto& perks = Keeper<PerttyManager>();
    const auto isLocked = [&](int stamp) { return perks.IsCanNotClubUseSpecialEmoji(stamp); };
    for (const auto& [stamp, isSpecial] : {std::pair(7, false), {8, true}, {13, true}, {14, false}})
        EXPECT_EQ(isLocked(stamp), isSpecial) << stamp;
    perks.RefreshSubscriptionData(Subscription{.type = ESubsriptionType::Basic});
    EXPECT_FALSE(isLocked(8));
    perks.RefreshSubscriptionData(Subscription{});
    TestStore::End();
    EXPECT_FALSE(isLocked(8)) << "nobody can subscribe";
    for (const auto& [avatar, isSpecial] : {std::pair(-1, false), {12, false}, {49, true}, {51, true}}) {
        Player().avatarId = avatar;
        EXPECT_EQ(PerttyManager::IsExclusiveAvatar(), !isSpecial) << avatar;
    }
}

TEST(SpareRows, AreReadLikeAllOthers) {
    LevelConfiguration levels;
    ASSERT_TRUE(
        engine::ReadJson(R"({"version":"2","levelConfigs":[{"levelId":4,"bowlingScene":3}]})", levels));
    EXPECT_EQ(levels.levelConfigs.at(0).round, 1) << "unless it says so";
    DataManager<EloProductionData> bands;
    ASSERT_TRUE(bands.Init(R"([{"id":7,"coinRange":[10,50],"equipQuality":[0,3]}])"));
    EXPECT_EQ(bands.GetData(7)->coinRange.back(), 50);
    EXPECT_EQ(bands.GetData(7)->equipQuality.back(), EquipQuality::A);
    DataManager<ActivityOpenData> days;
    ASSERT_TRUE(days.Init(R"([{"id":1,"day":6,"type":[1,2]}])"));
    EXPECT_EQ(days.GetData(1)->type.back(), FunPlayType::strikeMaster);
}

}
}
