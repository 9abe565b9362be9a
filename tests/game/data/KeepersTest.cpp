// The shop, friends, clubs, mail, rewards, cups and subscriptions, as the game knows them from the server.
#include "tests/game/data/KeepersTest.h"
#include "common/records/FriendRecords.h"
#include "common/records/InviteRecords.h"
#include "engine/base/MainThread.h"
#include "game/api/FriendRoutes.h"
#include "game/api/InviteRoutes.h"
#include "game/api/MailRoutes.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/MailDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/makers/services/TestStore.h"
#include "game/makers/services/TestVideos.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::SizeIs;

namespace game {
namespace {

// Both modules have to exist before a test calls these, as the pointer is followed at once.
MailDataKeeper& Mails() { return *Module<MailDataKeeper>::Instance(); }
WheelDataKeeper& Wheels() { return *Module<WheelDataKeeper>::Instance(); }

// ---- the shop

TEST_F(KeepersTest, FewNewPackagesOpenByThemselves) {
    const struct {
        std::vector<int> orders;          // how important each of the packages is
        // Only packages with the highest number open, and at most two of them, the first in the
        // list: of 3, 5, 5, 5 these are places 1 and 2.
        std::vector<std::string> opening; // the places of those that open
    } cases[] = {{{5, 5, 3}, {"0", "1"}}, {{4, 7}, {"1"}}, {{3, 5, 5, 5}, {"1", "2"}}, {{}, {}}};
    for (const auto& [orders, opening] : cases) {
        // A new keeper for each case, as it remembers which packages were seen.
        ShopDataKeeper shop;
        std::vector<ShopPackage> packages;
        for (int order : orders)
            packages.push_back({.uuid = std::to_string(packages.size()), .id = order, .isShopShow = true});
        shop.StoreShopPackage(packages);
        // Storing marks the packages that shouldn't open as checked, so those left unchecked are
        // the ones that will.
        std::vector<std::string> unchecked;
        for (auto& package : shop.shopPackageList)
            if (!shop.IsPackageChecked(package.uuid)) unchecked.push_back(package.uuid);
        EXPECT_EQ(unchecked, opening);
        shop.MarkAllPackageViewed();
        // The same packages come again, as with every answer of the server. They are known by
        // their uuid and must not open a second time.
        shop.StoreShopPackage(packages);
        EXPECT_FALSE(shop.ExistUncheckedPackage()) << "the player has seen them in the shop";
        EXPECT_EQ(shop.UnviewedPackageCount(), 0);
    }
}

TEST_F(KeepersTest, OfSeveralNewPackagesTheMoreImportantOpens) {
    Shop().StoreShopPackage(
        {{.uuid = "a", .id = 5, .timeRemain = 9}, {.uuid = "b", .id = 3, .timeRemain = 9}});
    EXPECT_EQ(Shop().UnCheckedPackageCount(), 1);
    // Checking "a" leaves none, so "a" was the one waiting and "b", with the lower id, never was.
    Shop().MarkPackageChecked("a");
    EXPECT_FALSE(Shop().ExistUncheckedPackage());
}

TEST_F(KeepersTest, PackagesAndChestsRunDown) {
    TestStore::Use(); // which offers them
    // A timeRemain of -1 never runs out. Box 1 has to wait 30 seconds for its video and is there
    // for 500.
    Shop().StoreShopData({.packageInfo = {{.uuid = "short", .id = 3, .timeRemain = 10, .isShopShow = true},
                                          {.uuid = "long", .id = 3, .timeRemain = 99, .isShopShow = true},
                                          {.uuid = "endless", .id = 3, .timeRemain = -1, .isShopShow = true}},
                          .boxInfo = {{1, 30, 2, 500}, {2, 0, 2, 500}}});
    EXPECT_EQ(Shop().WatchAdGetChestCount(), 0);
    EXPECT_EQ(Shop().UnviewedPackageCount(), 3);
    engine::Clock::Advance(30);
    // "short" had 10 seconds and no longer counts after 30.
    EXPECT_EQ(Shop().UnviewedPackageCount(), 2);
    EXPECT_EQ(Shop().WatchAdGetChestCount(), 1);
    // 500 - 30 = 470. An unknown box gives -1, which can't be mistaken for one whose time is up.
    EXPECT_EQ(Shop().GetShopBoxRemainTime(1), 470);
    EXPECT_EQ(Shop().GetShopBoxRemainTime(9), -1);
    Shop().UpdateBoxAdRemainTime(1, 60, 0, 400);
    EXPECT_EQ(Shop().GetShopBoxCD(1), 60);
    Shop().CheckPackageRemainDuration();
    // After the check the list holds only "long" and "endless".
    EXPECT_THAT(Shop().shopPackageList, SizeIs(2));
}

TEST_F(KeepersTest, AGiftBagThatWasTakenGoes) {
    Bags().SetNoviceBagData({{.uuid = "a", .timeRemain = -1}, {.uuid = "b", .timeRemain = -1}});
    Bags().RemoveGiftBagData("a");
    ASSERT_THAT(Bags().GiftBagList, SizeIs(1));
    EXPECT_EQ(Bags().GiftBagList[0].item.uuid, "b");
}

// ---- friends and clubs

TEST_F(KeepersTest, OutsideTheLobbyChallengesAreRefused) {
    OfferOnly({"Heartbeat", "Challenge"});
    Reply(HeartbeatResponse{.challengeFriend =
                                std::vector<ChallengerInfo>{{{.userId = "a"}}, {{.userId = "b"}}}});
    engine::Handle<IRequest> heartbeat(NetworkManager::Heartbeat({}));
    Run();
    EXPECT_THAT(Friends().challengeFriendList, IsEmpty());
    // One request for each of the two challengers, so that neither is left waiting for an answer.
    EXPECT_THAT(TakeRoutes(), ElementsAre("Heartbeat", "Challenge", "Challenge")) << "refused at once";

    Reply(EErrorCode::None);
    // Put into the list directly, since those that come with a heartbeat are refused outside the
    // lobby.
    Friends().challengeFriendList = {{{.userId = "a"}}, {{.userId = "b"}}, {{.userId = "c"}}};
    Friends().SetChallengeInfo({.matchUuid = "m", .playerInfo = PlayerInfo{.userId = "b"}},
                               ChallengeType::Friend);
    Run();
    EXPECT_THAT(Friends().challengeFriendList, IsEmpty());
    // The match is with "b", so the two requests are the refusals for "a" and "c". The list is
    // emptied all the same.
    EXPECT_THAT(TakeRoutes(), ElementsAre("Challenge", "Challenge"));
    ASSERT_TRUE(heartbeat);
    // The heartbeat is still going on after its first answer, so it has to be stopped before the
    // test ends.
    heartbeat->Abort();
}

TEST_F(KeepersTest, AnAnswerWithoutAListLeavesTheFormerOne) {
    OfferOnly({"FriendList"});
    Friends().SetFriendList({{.userId = "a"}}, {{.userId = "b"}}, 50);
    const auto hear = [&](const FriendListResponse& reply) {
        Reply(reply);
        NetworkManager::FriendListRequest({});
        Run();
        return std::pair(Friends().IsFriend("a"), Friends().IsRequestPlayer("b"));
    };
    // A list missing from the answer means no news, so both stay. An empty list is news: it clears
    // the requests, while the friends, missing again, stay.
    EXPECT_EQ(hear({.maxFriendNum = 50}), std::pair(true, true));
    EXPECT_EQ(hear({.requestFriendList = std::vector<PlayerInfo>()}), std::pair(true, false));
}

TEST_F(KeepersTest, AClubHasTheScoreOfAllItsMembers) {
    // -1 tells a player without a club from a club whose members have no points yet.
    EXPECT_EQ(Clubs().GetClubTotalScore(), -1) << "there is no club";
    ClubDetail club;
    club.membersList = {{.integral = 30}, {.integral = 12}};
    Clubs().RefreshClubInfo(club);
    EXPECT_EQ(Clubs().GetClubTotalScore(), 42);
}

// ---- mail

TEST_F(KeepersTest, MailIsAskedForEveryThreeMinutes) {
    OfferOnly({"InboxList"});
    // Says whether this check led to a request. Taking the routes also clears them, so each call
    // sees only its own.
    const auto asks = [&] {
        Mails().CheckSyncMailList();
        Run();
        return !TakeRoutes().empty();
    };
    Reply(EErrorCode::ServerInnerError);
    EXPECT_TRUE(asks());
    Reply(std::vector<Mail>{
        {.uuid = "b", .sendTime = 1}, {.uuid = "a", .sendTime = 1}, {.uuid = "c", .sendTime = 2}});
    // After a failure the wait is much shorter than three minutes: 11 seconds are enough to ask
    // again.
    engine::Clock::Advance(11);
    EXPECT_TRUE(asks()) << "the first has failed";
    // Counted from the answer that succeeded: 179 seconds are too few, 181 are enough.
    engine::Clock::Advance(179);
    EXPECT_FALSE(asks());
    engine::Clock::Advance(2);
    EXPECT_TRUE(asks());
    std::string order;
    for (const Mail& one : Mails().GetAllMail()) order += one.uuid;
    // "c" has the latest sendTime. "a" and "b" were sent at the same time, and "a" goes first
    // though it came second in the answer.
    EXPECT_EQ(order, "cab") << "the newest first";
}

TEST_F(KeepersTest, ReadMailStaysSoUntilTheServerKnows) {
    Mails().SetMailData({{.uuid = "a"}, {.uuid = "b"}, {.uuid = "c"}});
    // Reading a letter twice notes it once, so the server isn't told twice.
    for (int i = 0; i < 2; i++) Mails().MarkMailRead("a");
    EXPECT_THAT(Mails().GetCacheReadMails(), ElementsAre("a"));

    ReplyTo("InboxReadEmail", EErrorCode::None);
    NetworkManager::ReadMailRequest(Mails().GetCacheReadMails(), {});
    // Read while the request about "a" is still on its way. The answer may clear only what was
    // sent, or "b" would be forgotten.
    Mails().MarkMailRead("b");
    Run();
    EXPECT_THAT(Mails().GetCacheReadMails(), ElementsAre("b")) << "nobody has told of it yet";
    // The server still lists "b" as unread. The keeper's own note wins, so the letter doesn't turn
    // unread again before the player's eyes.
    Mails().SetMailData({{.uuid = "b"}, {.uuid = "c"}});
    EXPECT_EQ(Mails().GetMail("b")->status, EMailStatus::Read);
    EXPECT_EQ(Mails().GetMail("c")->status, EMailStatus::Unread);
}

TEST_F(KeepersTest, MailIsReadAndItsRewardTaken) {
    Mails().SetMailData(
        {{.uuid = "news"}, {.uuid = "gift", .reward = {{0, EItemType::Coin, 5}}}, {.uuid = "new"}});
    // "lost" is in no list. It is passed over and isn't noted for the server either.
    Mails().MarkMailsRead({"news", "gift", "lost"});
    EXPECT_THAT(Mails().GetCacheReadMails(), ElementsAre("news", "gift"));
    // "new" was the last unread letter, so what still counts after this is the coins enclosed in
    // "gift".
    Mails().DeleteMail({"new"});
    EXPECT_TRUE(Mails().HasUnreadOrReward()) << "the gift";
    Mails().MarkMailsRewarded({"news", "gift"});
    EXPECT_FALSE(Mails().HasUnreadOrReward());
    EXPECT_EQ(Mails().GetMail("news")->status, EMailStatus::Read) << "nothing was enclosed";
    EXPECT_EQ(Mails().GetMail("gift")->status, EMailStatus::Reward);
}

TEST_F(KeepersTest, TheLetterAboutGiftsGoesWithThem) {
    // The inbox is ready to answer with an empty list, as it would once the gifts are taken.
    ReplyTo("InboxList", std::vector<Mail>());
    ReplyTo("InviteGift", SendInviteInfoResponse{.items = {Reward(ERewardItemType::Coin, 5)}});
    // The letter begins unread, so the result would stay true if taking the gifts left the mail
    // alone.
    Mails().SetMailData({{.uuid = "gifts"}});
    NetworkManager::SendInviteInfoRequest(EFrendAwardType::All, "", {});
    Run(1);
    EXPECT_FALSE(Mails().HasUnreadOrReward());
}

// ---- gifts and spins

TEST_F(KeepersTest, CountsTheGiftsThatCanBeTaken) {
    EXPECT_EQ(Bonus().GetFreeRewardDotCount(), 0);
    // Gift 1 can be taken in 60 seconds and joins the count then, which makes 2 of 1.
    Bonus().StoreBonusInfo({.freeRewardList = {{1, 60}, {2, 0}, {9, 0}}, .watchedVideoNum = 3});
    EXPECT_EQ(Bonus().GetFreeRewardDotCount(), 1)
        << "no video is needed for it, and unknown ones don't count";
    engine::Clock::Advance(60);
    EXPECT_EQ(Bonus().GetFreeRewardDotCount(), 2);
    for (int i = 0; i < 6; i++) SignalMgr::Raise<EGameEvent::WatchAdSuccess>();
    // 3 videos were watched already and 6 more follow, but the number stops at 5 instead of
    // reaching 9.
    EXPECT_EQ(Bonus().watchedVideoNum(), 5);
    Player().BindFacebookId("f");
    // The videos and the bound account together have opened two more gifts since the last count.
    EXPECT_EQ(Bonus().GetFreeRewardDotCount(), 4);
}

TEST_F(KeepersTest, AGiftIsThereOnceItsTimeHasCome) {
    Bonus().StoreBonusInfo({.freeRewardList = {{1, 60}, {2, 0}}});
    EXPECT_FALSE(Bonus().IsFreeRewardAvailable()) << "one later, one for a video";
    // Replaces the entry of gift 1 alone. Its wait is now 0, so it can be taken without a video.
    Bonus().UpdateFreeRewardInfo({1, 0});
    EXPECT_TRUE(Bonus().IsFreeRewardAvailable());
}

TEST_F(KeepersTest, CountsTheSpinsThatCostNothing) {
    Module<MoPubAdManager>::Create();
    TestVideos::Use();
    // Runs what was posted to the main thread so far, so that the videos are set up before the
    // first case.
    engine::MainThread::RunPosted();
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
        // The number of videos left is given by a bool: one if true, none if false.
        MoPubAdManager::SetWatchAdRemainCount(hasVideo);
        Wheels().UpdateWheelData(free);
        EXPECT_EQ(Wheels().GetWheelDotCount(), dots);
    }
    // The manager was made for this test alone and would otherwise stay for the next ones.
    Module<MoPubAdManager>::Destroy();
}

TEST_F(KeepersTest, SubscribersHaveAFreeSpinOfTheSuperWheel) {
    // The two wheels are kept apart by wheelType. This one costs cash and adds nothing, so the 1
    // below is the super wheel's.
    Wheels().UpdateWheelData({.spinType = EWheelSpinType::Cash});
    Wheels().UpdateWheelData({.wheelType = EWheelType::SuperWheel});
    Perks().RefreshSubscriptionData(Subscription{.type = ESubsriptionType::Basic});
    EXPECT_EQ(Wheels().GetWheelDotCount(), 1);
}

// ---- cups and other ways to play

TEST_F(KeepersTest, ATournamentGoesOnWithEachMatch) {
    EXPECT_EQ(Cups().GetTournamentFreeEnterTime(), -1);
    // A result without a known tournament must do no harm, as the match may end before the server
    // has told of one.
    Cups().UpdateTournamentMatchResult(true);
    Cups().SetTournamentInfo({.stage = EStage::Third, .freeEnterRemainTime = 50});
    // One lost match ends the tournament at whatever stage it is, here the third.
    Cups().UpdateTournamentMatchResult(false);
    EXPECT_TRUE(Cups().tournamentInfo.value().IsFinish());
    Cups().UpdateTournamentMatchResult(true);
    EXPECT_FALSE(Cups().tournamentInfo.value().win) << "it was over";
}

TEST_F(KeepersTest, ACupCanBeginAnew) {
    Cups().SetTournamentInfo({.stage = EStage::Third});
    Cups().ClearTournament();
    // Clearing leaves an entry at NotEnter instead of nothing, so the stage can be read right
    // away.
    EXPECT_EQ(Cups().tournamentInfo.value().stage, EStage::NotEnter);
}

TEST_F(KeepersTest, FunModesAreOpenUntilTheServerSaysOtherwise) {
    // Zero or less means open, which is also the answer as long as nothing is known.
    EXPECT_LE(FunPlays().GetFunPlayOpenCountdown(), 0);
    FunPlays().SetFunPlayInfos({.openCountdown = 60});
    engine::Clock::Advance(20);
    EXPECT_NEAR(FunPlays().GetFunPlayOpenCountdown(), 40, 0.1);
}

// ---- subscribers, and what no server should send

TEST_F(KeepersTest, SomePicturesAndStampsAreForSubscribers) {
    // Stamps are locked only while there is a store in which to subscribe, so it has to come
    // first.
    TestStore::Use();
    const auto isLocked = [&](int stamp) { return Perks().IsCanNotClubUseSpecialEmoji(stamp); };
    // The stamps on either side of both borders: 8 and 13 are the first and last special ones, 7
    // and 14 are free to all.
    for (const auto& [stamp, isSpecial] : {std::pair(7, false), {8, true}, {13, true}, {14, false}})
        EXPECT_EQ(isLocked(stamp), isSpecial) << stamp;
    Perks().RefreshSubscriptionData(Subscription{.type = ESubsriptionType::Basic});
    EXPECT_FALSE(isLocked(8));
    // The subscription ends before the store does. Otherwise stamp 8 would be open because of it,
    // and the next check would prove nothing.
    Perks().RefreshSubscriptionData(Subscription{});
    TestStore::End();
    EXPECT_FALSE(isLocked(8)) << "nobody can subscribe";
    for (const auto& [avatar, isSpecial] : {std::pair(-1, false), {12, false}, {49, true}, {51, true}}) {
        Player().avatarId = avatar;
        // Mind the sense of the result: for a player without a subscription it is true for the
        // ordinary pictures and false for 49 and 51.
        EXPECT_EQ(PerttyManager::IsExclusiveAvatar(), !isSpecial) << avatar;
    }
}

TEST_F(KeepersTest, HoldNothingThatThereCannotBe) {
    // A number outside the enum can arrive in an answer. The entry that has it is dropped, and its
    // neighbour is kept.
    Achievements().StoreAchievementData({{{.id = 1, .status = EAchievementStatus(9)}, {.id = 2}}});
    EXPECT_FALSE(Achievements().GetAchievementItem(1));
    EXPECT_TRUE(Achievements().GetAchievementItem(2));
    Wheels().UpdateWheelData({.spinType = EWheelSpinType(7)});
    // An unknown kind of spin leaves no wheel at all, rather than one that might pass for free.
    EXPECT_FALSE(Wheels().freeWheelInfo);
    Cups().SetTournamentInfo({.stage = EStage(9)});
    // A stage that is too high isn't dropped but set to the last one, as the tournament itself is
    // real.
    EXPECT_EQ(Cups().tournamentInfo.value().stage, EStage::Fourth);
    Equipment().UpdateEquipmentList({{.uuid = "a", .id = 1}});
    // The uuid is owned but the new id is not taken over, so the ball stays what it was.
    Equipment().UpdateItem(EquipItem{.uuid = "a", .id = 999});
    EXPECT_EQ(Owned("a").id, 1);
}

}
}
