/*
 * Plays the bonus window, the popup for lacking coins and the offer of a double reward against
 * scripted server replies. A test sets a reply, opens a window, taps objects by their path and
 * lets seconds pass, then compares the purse, the keeper's state and the last request sent. The
 * fixture holds an untouched copy of the sample info, which tests change and store again to return
 * to a known state. A reply has to be set before the tap that asks for it.
 */
#include "common/records/RewardRecords.h"
#include "common/tables/RewardTables.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/makers/services/TestVideos.h"
#include "game/ui/openings/BonusWindowData.h"
#include "game/ui/openings/SevenRewardWindowData.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;
using namespace game;

namespace {

class BonusTest : public GameWindowTest {
protected:
    // The sample is filled first, because the next line dereferences the keeper's info. The copy
    // also becomes the answer to a request for the info, so asking again brings the same state.
    BonusTest() {
        Windows::FillSample(EWindow::Bonus);
        bonus = *keeper.bonusInfo;
        ReplyTo("RewardFreeCoinInfo", bonus);
    }

    void OpenPage(EBonusPage page) { Open(EWindow::Bonus, ShowOption::Data(BonusWindowData{page})); }
    // Runs a second after the call, so that the popup is there when a test looks for its buttons.
    void LackCoins() {
        ui->ShowLackCoinPopup();
        Run(1);
    }
    // What the server gives from now on: a gift, which then rests for some seconds, or today's reward.
    void GiveFree(int gift, int secondsOfRest, int coins) {
        ReplyTo("RewardReceiveFreeCoin",
                GetFreeRewardResponse{FreeRewardInfo{gift, secondsOfRest},
                                      RewardItem{.type = ERewardItemType::Coin, .num = coins}});
    }
    void GiveDay() {
        // Works on a copy of the week, so `bonus` still says that the day can be taken. Storing
        // `bonus` again therefore undoes the claim.
        SevenDayInfo days = bonus.sevenDayInfo;
        days.canReward = false;
        ReplyTo("RewardReceiveDailyReward",
                GetSevenDayRewardResponse{{{.type = ERewardItemType::Coin, .num = 1500}}, days});
    }

    // Bound before the constructor's body runs, which already reads through it.
    BonusWheelDataKeeper& keeper = *Module<BonusWheelDataKeeper>::Instance();
    UserInfoKeeper& player = Player();
    BonusInfo bonus;
};

}

// One gift goes through its whole cycle: waiting, taken, resting, waiting again. The dot count
// must follow by exactly one in both directions.
TEST_F(BonusTest, AFreeGiftIsTakenOnceAndItsDotGoes) {
    OpenPage(EBonusPage::FreeReward);
    const auto& gifts = Find("gifts").Children();
    // A child without a "reward" object gives null and isn't counted, so the row may hold other
    // things than gifts.
    const auto waiting = std::ranges::count_if(gifts, [](auto& gift) {
        const Object* reward = gift->Find("reward");
        return reward && reward->IsActive();
    });
    EXPECT_GT(waiting, 1) << "also those that cost a video elsewhere";
    EXPECT_EQ(keeper.GetFreeRewardDotCount(), waiting);
    const std::int64_t before = player.coin;
    GiveFree(1, 10, 300);
    Tap("gifts/FreeReward/reward");
    CloseReward();
    EXPECT_EQ(player.coin, before + 300);
    EXPECT_EQ(keeper.GetFreeRewardDotCount(), waiting - 1);
    EXPECT_FALSE(NeedChild(Find("gifts/FreeReward"), "reward").IsActive());
    // The gift rests for 10 seconds by the reply above, so 11 seconds bring it back without
    // another request.
    Run(11);
    EXPECT_EQ(keeper.GetFreeRewardDotCount(), waiting);
    EXPECT_TRUE(IsSeen("gifts/FreeReward/reward"));
}

// No test videos are set up here, so the gift at place 1 must offer its plain button instead of
// the one for watching.
TEST_F(BonusTest, WithoutVideosTheirGiftsAreFree) {
    OpenPage(EBonusPage::FreeReward);
    GiveFree(2, 1800, 800);
    Object& gift = *Find("gifts").Children().at(1);
    EXPECT_FALSE(NeedChild(gift, "watch").IsActive());
    Tap(NeedChild(gift, "reward"));
    CloseReward();
    // The gift at place 1, counted from zero, is asked for by its number 2, the same that the
    // reply carries.
    EXPECT_THAT(LastSent("RewardReceiveFreeCoin"), testing::HasSubstr(":2"));
    EXPECT_FALSE(IsSeen("videoChest"));
}

// The same day is claimed twice, first without videos and then with one. What differs in the
// request is the flag isAdGet, and that is what both halves compare.
TEST_F(BonusTest, ADayIsTakenWithoutAVideoOrForOne) {
    GiveDay();
    OpenPage(EBonusPage::SevenDayReward);
    EXPECT_FALSE(IsSeen("video")) << "there is none";
    Tap("reward");
    CloseReward();
    EXPECT_THAT(LastSent("RewardReceiveDailyReward"), testing::HasSubstr(R"("isAdGet":false)"));
    EXPECT_FALSE(keeper.IsSevenDayRewardAvailable());
    // The index counts from zero and comes from the copy made before the claim, so it still points
    // at the day that was just taken.
    const Object& today = *Find("days").Children().at(std::size_t(bonus.sevenDayInfo.currentIndex));
    EXPECT_TRUE(NeedDeep(today, "taken").IsActive());

    // Makes the day claimable again. The reply set by GiveDay still holds, so it serves the second
    // claim too.
    keeper.StoreBonusInfo(bonus);
    TestVideos::Use();
    // Set on what the keeper holds after the store, since the toggle has to be on when the button
    // is tapped.
    keeper.bonusInfo->doubleSevenRewardToggle = true;
    // Leaves time for a video to be fetched; without one the tap would claim the day instead of
    // opening the offer.
    Run(10);
    TapAndWait("reward");
    ASSERT_EQ(Front(), EWindow::SevenRewardPopup);
    Tap("watch");
    CloseReward();
    EXPECT_THAT(LastSent("RewardReceiveDailyReward"), testing::HasSubstr(R"("isAdGet":true)"));
}

// Begins with a keeper that knows nothing, where no video may be promised, and then gives it the
// info and loses the first answer on the way.
TEST_F(BonusTest, WhoLacksCoinsGetsThoseOfAWatchedVideo) {
    TestVideos::Use();
    keeper.bonusInfo.reset();
    LackCoins();
    EXPECT_FALSE(IsSeen("video")) << "it may have been watched already";
    Back(2);

    keeper.StoreBonusInfo(bonus);
    const std::int64_t before = player.coin;
    GiveFree(2, 1800, 800);
    // Spoils just the next answer on this route. The one after it arrives whole, which is how the
    // coins still come.
    transport.SpoilNext("RewardReceiveFreeCoin", engine::Spoil::Cut);
    LackCoins();
    Tap("video");
    Run(3); // asked for again as soon as the server is heard
    errors.clear();
    CloseReward();
    // The gift was asked for twice, but its 800 coins must be added once.
    EXPECT_EQ(player.coin, before + 800);
}

// The video button stays visible when no video can be had, and a tap answers with words instead of
// doing nothing.
TEST_F(BonusTest, AButtonThatRestsForWantOfAVideoSaysSo) {
    TestVideos::Use({EVideoEnd::Missing});
    keeper.StoreBonusInfo(bonus);
    LackCoins();
    Tap("video");
    EXPECT_EQ(Tip(), "No video is ready. Try again soon.");
}

// Without videos the same button leads to the bonus window, as long as a gift waits there. Once
// they all rest, it has nowhere to lead and must be gone.
TEST_F(BonusTest, WhoLacksCoinsIsLedToTheGiftsThatWait) {
    keeper.StoreBonusInfo(bonus);
    LackCoins();
    TapAndWait("video");
    ASSERT_EQ(Front(), EWindow::Bonus);
    EXPECT_TRUE(IsSeen("reward"));
    ui->CloseAllPopupWindow();
    // Changes the fixture's copy by reference. A rest of 100 seconds outlasts the few seconds that
    // the test still runs.
    for (FreeRewardInfo& gift : bonus.freeRewardList) gift.rewardCD = 100;
    keeper.StoreBonusInfo(bonus);
    Run(1);
    LackCoins();
    EXPECT_FALSE(IsSeen("video"));
}

TEST_F(BonusTest, WhoLacksCoinsAndCashIsNotSentToTheShop) {
    // With no gift waiting, the popup can't point to one and has to choose by the player's cash.
    for (FreeRewardInfo& gift : bonus.freeRewardList) gift.rewardCD = 100;
    keeper.StoreBonusInfo(bonus);
    // The border lies at 10 cash: with 10 the button leads to the shop, with 9 to the bonus
    // window. The first entry names std::tuple so that the list's type can be deduced, and the
    // second is converted to it.
    for (const auto& [cash, words, way] :
         {std::tuple(10, "Not enough coins.", "To the shop"),
          {9, "Not enough coins. The wheel and “Bonus” bring more.", "Bonus"}}) {
        player.cash = cash;
        LackCoins();
        EXPECT_EQ(TextOf("content"), words);
        EXPECT_EQ(TextOf("ok"), way);
        TapAndWait("ok");
        EXPECT_EQ(Front() == EWindow::Bonus, cash < 10);
        ClosePopups();
    }
}

// Begins without any info, as if the answer after the sign-in had been lost. Opening the page must
// ask for it, and the day must then be claimable as usual.
TEST_F(BonusTest, AsksAgainForWhatGotLostAfterTheSignIn) {
    keeper.bonusInfo.reset();
    ReplyTo("RewardFreeCoinInfo", bonus);
    OpenPage(EBonusPage::SevenDayReward);
    Run(2);
    // An assertion that ends the test, because the page has no day to claim while the info is
    // missing.
    ASSERT_TRUE(keeper.bonusInfo);
    GiveDay();
    Tap("reward");
    CloseReward();
    EXPECT_FALSE(keeper.IsSevenDayRewardAvailable());
}

TEST_F(BonusTest, TheBackKeyWaitsForARewardOnItsWay) {
    GiveDay();
    OpenPage(EBonusPage::SevenDayReward);
    transport.SpoilNext("RewardReceiveDailyReward", engine::Spoil::Delay, 3);
    Tap("reward");
    // The key is pressed while the answer is still 3 seconds away, and the 6 seconds let it
    // arrive. The window must have stayed, with the gains shown over it; a second press after they
    // are closed does close it.
    Back(6);
    EXPECT_EQ(Front(), EWindow::Bonus);
    EXPECT_TRUE(Gains().IsActive());
    CloseReward();
    Back();
    EXPECT_FALSE(IsOpen(EWindow::Bonus));
}

// Leaving the offer with the back key must not lose the reward: it is claimed as if no video had
// been offered. The second half checks the same for an achievement, which goes to another route
// under another flag.
TEST_F(BonusTest, WhoClosesTheOfferTakesTheSingleReward) {
    GiveDay();
    OpenPage(EBonusPage::SevenDayReward);
    Open(EWindow::SevenRewardPopup, ShowOption::Data(SevenRewardWindowData{}));
    Back();
    EXPECT_THAT(LastSent("RewardReceiveDailyReward"), testing::HasSubstr(R"("isAdGet":false)"));
    CloseReward();

    const auto& row = Module<GameDataHub>::Instance()->GetAllData<AchievementData>().front();
    ReplyTo("AchievementReceive", GetSevenDayRewardResponse{});
    Open(EWindow::SevenRewardPopup,
         ShowOption::Data(SevenRewardWindowData{DoubleRewardType::Achievement, &row}));
    Back();
    EXPECT_THAT(LastSent("AchievementReceive"), testing::HasSubstr(R"("watchAdGet":false)"));
}

TEST_F(BonusTest, TheVideoChestIsOpenedAndPaidOnce) {
    bonus.watchedVideoNum = 5;
    keeper.StoreBonusInfo(bonus);
    OpenPage(EBonusPage::FreeReward);
    TapAndWait("videoChest/chest");
    ASSERT_EQ(Front(), EWindow::BonusVideoChestPopup);
    EXPECT_EQ(TextOf("title/label"), "Premiere chest");
    BonusInfo after = bonus;
    // The state after the claim, with the count back at 0 and the chest marked as rewarded. The
    // last line of the test relies on it.
    after.watchedVideoNum = 0;
    after.videoRewarded = true;
    const RewardItem coins{.type = ERewardItemType::Coin, .num = 150};
    const std::int64_t before = player.coin;
    ReplyTo("RewardReceiveTaskReward",
            GetTaskRewardResponse{{coins}, {SubsBoxReward{1, {coins}}, SubsBoxReward{1, {coins}}}, after});
    TapAndWait("get");
    // The reply names 150 coins three times, yet the purse gains 300. It does so at once, before a
    // chest has been opened.
    EXPECT_EQ(player.coin, before + 300);
    ASSERT_EQ(Front(), EWindow::OpenBox);
    for (int chest = 0; chest < 2; chest++) {
        ASSERT_EQ(Front(), EWindow::OpenBox) << chest;
        // Taps until the chest has nothing more to show. The limit of 4 keeps a chest that doesn't
        // finish from looping for ever.
        for (int taps = 0; taps < 4 && IsSeen("tap"); taps++) TapAndWait("tap", 3);
        TapAndWait("all/close");
    }
    EXPECT_EQ(Front(), EWindow::Bonus);
    EXPECT_FALSE(keeper.CanRewardVideoTask());
}

TEST_F(BonusTest, TheChestForLinkingIsForThoseWhoHaveLinked) {
    ReplyTo("RewardReceiveTaskReward",
            GetTaskRewardResponse{{{.type = ERewardItemType::Coin, .num = 150}}, {}, bonus});
    // The unlinked pass has to come first, since the last request sent would otherwise still be
    // that of the linked one. Unlinked, the tap sends nothing and the bonus window stays in front.
    for (const bool isLinked : {false, true}) {
        if (isLinked) player.BindFacebookId("ada");
        OpenPage(EBonusPage::FreeReward);
        TapAndWait("linkChest/get");
        EXPECT_EQ(LastSent("RewardReceiveTaskReward").empty(), !isLinked);
        EXPECT_EQ(Front(), isLinked ? EWindow::OpenBox : EWindow::Bonus);
    }
    // The same popup serves both chests; with `true` it carries the title of the one for linking.
    Open(EWindow::BonusVideoChestPopup, ShowOption::Data(true));
    EXPECT_EQ(TextOf("title/label"), "Welcome chest");
}
