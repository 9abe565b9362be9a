/*
 * Checks the subscription from its remaining time to buying, upgrading and restoring it, and the
 * free pack of the day. What the player holds lives in the one PerttyManager, which tests change
 * directly through RefreshSubscriptionData or by an answer from the server. The window is opened
 * after that state is set, and then shows or hides its offers accordingly. Answers are queued
 * before the step that asks for them, and a later one for the same request takes over from the
 * earlier.
 */
#include "common/records/PurchaseRecords.h"
#include "common/records/WheelRecords.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/managers/PerttyManager.h"
#include "game/makers/services/TestStore.h"
#include "game/ui/openings/ShopWindowData.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace game;

namespace {

constexpr int kFreePack = 1, kDay = 24 * 3600;

class SubscriptionTest : public GameWindowTest {
protected:
    // Members are initialised before this body runs, so manager can be used here although it is
    // declared below.
    SubscriptionTest() {
        TestStore::Use();
        manager.SubscriptionSwitch = true;
        manager.Time = Countdown(kDay);
    }
    PerttyManager& manager = *Module<PerttyManager>::Instance();
    UserInfoKeeper& player = Player();
};

using enum ESubsriptionType;

}

TEST_F(SubscriptionTest, TellsHowLongItGoesOn) {
    // No subscription data at all gives an empty text, unlike data of type None, which gives the
    // words for those who don't subscribe.
    manager.RefreshSubscriptionData({});
    EXPECT_EQ(manager.SetSubscriptionTime(), "");
    const struct {
        ESubsriptionType type;
        int left;
        std::string text;
    } cases[] = {{None, 0, "For subscribers only."},
                 {Basic, 10 * kDay - 5, "Subscribed · 10 days left"},
                 {Basic, kDay + 5, "Subscribed · 1 day left"},
                 {Basic, kDay - 1, "Subscribed · 23:59:59"},
                 {Premium, 3661, "Subscribed · 01:01:01"}};
    for (auto& [type, left, text] : cases) {
        manager.RefreshSubscriptionData(Subscription{.type = type, .leftDay = left});
        EXPECT_EQ(manager.SetSubscriptionTime(), text);
        EXPECT_EQ(manager.IsCanNotUseSpecialEmoji(15), type == None);
        EXPECT_EQ(manager.IsCanNotUseSpecialAvatar(50), type == None);
        EXPECT_FALSE(manager.IsCanNotUseSpecialEmoji(13)) << "one of the club's";
    }
}

TEST_F(SubscriptionTest, AsksWhetherItGoesOnUntilSomebodyAnswers) {
    player.ChangeAvatar(50);
    manager.RefreshSubscriptionData(Subscription{.type = Basic});
    ReplyTo("RefreshSubscription", EErrorCode::ServerInnerError);
    // Update is called by hand once for each second that passes.
    const auto wait = [&](int seconds) {
        for (int i = 0; i < seconds; i++) {
            manager.Update();
            Run(1);
        }
    };
    // A failed request is not repeated within these 5 seconds. The next one comes during the 10
    // that follow, and its success ends the asking, so the count stops at 2.
    wait(5);
    EXPECT_EQ(TimesAsked("RefreshSubscription"), 1);
    ReplyTo("RefreshSubscription", RefreshSubscriptionResponse{Subscription{.type = None, .avatarId = 7}});
    wait(10);
    EXPECT_EQ(TimesAsked("RefreshSubscription"), 2);
    EXPECT_FALSE(manager.IsSubscription());
    EXPECT_EQ(player.avatarId, 7) << "the other one was lent";
}

TEST_F(SubscriptionTest, IsBoughtAndThenMadeBetter) {
    for (ESubsriptionType held : {Basic, Premium}) {
        // Repeats what the manager already holds, so that the query doesn't undo the first
        // purchase before the second.
        ReplyTo("QuerySubscription", QuerySubscriptionResponse{manager.Subscription});
        ReplyTo("ShopOrderVerify",
                PurchaseVerifyResponse{.subscription = Subscription{.type = held, .leftDay = 7 * kDay}});
        Open(EWindow::PettyWnd);
        TapAndWait(held == Basic ? "basic" : "premium");
        EXPECT_EQ(manager.Subscription->type, held);
        EXPECT_FALSE(IsSeen("basic"));
        EXPECT_EQ(IsSeen("premium"), held == Basic);
    }
    // Whoever holds Basic buys the step up to Premium, which is a product of its own.
    EXPECT_THAT(LastSent("ShopOrderVerify"), testing::HasSubstr(R"("productId":"Upgrade")"));
}

TEST_F(SubscriptionTest, FreeDaysAreOfferedOnce) {
    for (const bool hadThem : {false, true}) {
        // Nothing but hadFreeDays differs between the two rounds, so it alone decides on the
        // offer.
        manager.RefreshSubscriptionData(Subscription{.hadFreeDays = hadThem});
        Open(EWindow::PettyWnd);
        EXPECT_EQ(IsSeen("basic/freeDays"), !hadThem);
    }
}

TEST_F(SubscriptionTest, IsRestoredFromTheStore) {
    const Subscription paid{.type = Premium, .leftDay = 7 * kDay};
    ReplyTo("QuerySubscription", QuerySubscriptionResponse{});
    ReplyTo("ShopOrderVerify", PurchaseVerifyResponse{.subscription = paid});
    Open(EWindow::PettyWnd);
    TapAndWait("premium", 5);
    manager.RefreshSubscriptionData(Subscription{}); // as on another device
    Open(EWindow::PettyWnd);
    // Queued only after the window has opened, so that it is the restore button that brings the
    // subscription back, not the opening.
    ReplyTo("QuerySubscription", QuerySubscriptionResponse{paid});
    TapAndWait("restore");
    EXPECT_EQ(Tip(), "Purchases restored.");
    EXPECT_EQ(manager.Subscription->type, Premium);
    EXPECT_FALSE(IsSeen("premium"));
}

TEST_F(SubscriptionTest, AFreePackCanBeTakenOnceADay) {
    Open(EWindow::PettyWnd);
    TapAndWait(FindText("Daily packs"));
    ASSERT_EQ(TextOf("PackRow/first/buy/price/cost"), "Free");
    ReplyTo("LimitFreeGiftBag", EErrorCode::ServerInnerError);
    TapAndWait("PackRow/first/buy");
    // Replaces the error after the first tap has met it, so the retry behind ok succeeds. The pack
    // counts as taken once, although it was asked for twice.
    ReplyTo("LimitFreeGiftBag", GiftBagRewardResponse{.datas = {{.type = ERewardItemType::Cash, .num = 5}}});
    ExpectError("error_popup ServerInnerError");
    const std::int64_t before = player.cash;
    Tap("ok"); // tries again
    Run(5);
    EXPECT_EQ(player.cash, before + 5);
    EXPECT_EQ(manager.TakenOf(kFreePack), 1);
    EXPECT_FALSE(IsSeen("PackRow/first/buy"));
    EXPECT_EQ(TextOf("PackRow/first/soldOut"), "Back tomorrow");
    EXPECT_EQ(manager.LimitBagDotNumber(), 0);

    Back();
    ReplyTo("SpinInfo", WheelDataResponse{});
    ReplyTo("RewardFreeCoinInfo", BonusInfo{});
    ReplyTo("LimitGiftBag", PrettyResponseData{.time = kDay});
    // The reset is 3 seconds away and Run(5) goes past it. The answers queued above serve the new
    // day, in which the pack is free to take and the dot returns.
    Module<BonusWheelDataKeeper>::Instance()->StoreBonusInfo({.resetTime = 3});
    Run(5);
    EXPECT_EQ(manager.LimitBagDotNumber(), 1) << "midnight has passed";
}
