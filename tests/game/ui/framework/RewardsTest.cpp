// What players have got: rewards that show one after another, prizes that fly to where they belong, and what
// the lobby offers by itself.
#include "WindowTest.h"

#include "engine/canvas/CanvasGroup.h"
#include "game/core/settings/Preferences.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/actions/LobbyOffers.h"
#include "game/ui/cells/RewardPanel.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tools/stage/Hands.h"

using namespace engine;

namespace game {

// Gives the panel tests their words: time counted in tenths of a second, taps, and what the player
// can read. The counts in the tests depend on how long the panel's animations take.
class RewardsTest : public WindowTest {
protected:
    static RewardItem Coins(int num) { return {.type = ERewardItemType::Coin, .num = num}; }
    static RewardItem Ball() { return {.type = ERewardItemType::Equip, .itemId = 1, .num = 1}; }

    static void Tenths(int count) { Frames(count, 0.1f); } // of a second
    void Tap() const { Click("rewards"); }                 // on whatever is shown
    // Six tenths are enough for a tap to count. Plain Tap is for taps that should come too early,
    // or when a flight is already under way.
    void TapOnceSeen() const {                             // before, nothing happens
        Tenths(6);
        Tap();
    }

    Object& Panel() const { return Find("rewards"); }
    bool IsOpen() const { return Panel().IsActiveSelf(); }
    // Checks for an open panel first, so a number left in the label of a closed one doesn't count
    // as shown.
    std::string Shown() const { // "x5", or nothing
        return IsOpen() ? NeedChild(Panel(), "item/count/num").Need<engine::Text>().Shown() : "";
    }
};

// ---- one after another

TEST_F(RewardsTest, RewardsGoOnByThemselvesOrWithATap) {
    // Two counters tell the callbacks apart: done belongs to this one list, left to the window
    // manager, which calls it each time a reward is left.
    int done = 0, left = 0;
    ui->SetRewardLeaveCall([&] { left++; });
    const std::vector<RewardItem> list{Coins(1), Coins(2), Coins(3)};
    ui->ShowReward(list, [&] { done++; });
    EXPECT_EQ(Shown(), "x1");
    Tenths(17);
    EXPECT_EQ(Shown(), "x1");
    // 1.7 seconds weren't enough and 1.9 are, so the change to the next reward lies between them.
    Tenths(2);
    EXPECT_EQ(Shown(), "x2");
    EXPECT_EQ(done, 0);
    Tap();
    EXPECT_EQ(Shown(), "x2") << "nobody has seen it yet";
    TapOnceSeen();
    EXPECT_EQ(Shown(), "x3") << "a tap goes on at once";
    // The list counts as done when its last reward appears, while that one is still open.
    EXPECT_EQ(done, 1);
    Tenths(30);
    EXPECT_EQ(Shown(), "x3") << "the last one waits for a tap";
    // The last reward has been seen for 3 seconds, so this tap counts and closes the panel.
    Tap();
    Tenths(5);
    EXPECT_EQ(Shown(), "");
    EXPECT_EQ(left, 3) << "with each tap and at the end";
}

TEST_F(RewardsTest, NoRewardsAreDoneAtOnce) {
    int done = 0;
    // No frame passes before the checks, so the callback has to run within the call. Whoever waits
    // for it would otherwise wait forever.
    ui->ShowReward(std::vector<RewardItem>(), [&] { done++; });
    EXPECT_EQ(done, 1);
    EXPECT_EQ(Shown(), "");
}

TEST_F(RewardsTest, NoRewardHidesAnother) {
    ui->ShowReward(Coins(1));
    Tenths(5);
    // Both lists come in while x1 is up. The first has to queue behind it, and the empty one must
    // neither close it nor drop the queue.
    ui->ShowReward({Coins(2), Coins(3)}, {});
    ui->ShowReward(std::vector<RewardItem>(), {});
    EXPECT_EQ(Shown(), "x1") << "has its time";
    // x1 has now been there for 2.0 seconds in all, so it has just made way for x2.
    Tenths(15);
    EXPECT_EQ(Shown(), "x2");
    // A batch arrives while x3 waits. The next tap must still bring x3, shown as a single item.
    ui->ShowRewards({Coins(9)});
    TapOnceSeen();
    EXPECT_TRUE(NeedChild(Panel(), "item").IsActiveSelf()) << "the batch gives way to what waits";
    EXPECT_EQ(Shown(), "x3");
}

// ---- those that fly

TEST_F(RewardsTest, MoneyFliesIntoAPurseInSight) {
    UserInfoKeeper& user = Module<UserInfoKeeper>::Create();
    // The keeper is told of the money before it is shown. The purse works backwards from it: 1,500
    // less 200 and 300 is the 1,000 it begins with.
    user.coin = 1500; // with what is shown now
    user.cash = 7;
    const Object& purse = NeedChild(Panel(), "purse");
    const auto& number = NeedChild(purse, "number").Need<engine::Text>();
    // Empty while the purse is hidden, as for the ball at the end of the list, which isn't money.
    const auto purseHolds = [&] { return purse.IsActive() ? number.Shown() : ""; };
    const RewardItem cash{.type = ERewardItemType::Cash, .num = 2};
    ui->ShowReward({Coins(200), cash, Coins(300), Ball()}, {});
    EXPECT_EQ(purseHolds(), "1,000");
    // Each round lasts 1.9 seconds, about the time of one reward: at 1.5 the money is in the
    // purse, and the last 0.4 carry over to the next. Cash comes in between, so the coins must go
    // on from 1,200 afterwards.
    for (const char* after : {"1,200", "7", "1,500", ""}) {
        Tenths(15);
        EXPECT_EQ(purseHolds(), after);
        Tenths(4);
    }
}

// Prizes fly to a place that their opener names.
class FlyingPrizesTest : public RewardsTest {
protected:
    // Counts from the front, and -1 means the last prize.
    Object& PrizeOfBatch(int place) const { return ChildOf(Find("batch"), place); }

    Object& target = Object::Create("target", &ui->Owner());
    // Has to be declared after target, since members are set up in the order of their declaration.
    RectTransform& place = RectTransform::Of(target);
    RewardPanel& panel = Panel().Need<RewardPanel>();
};

TEST_F(FlyingPrizesTest, ABatchGathersAndFlies) {
    target.SetLocalPosition({300, -700, 0});
    ui->ShowRewards({Coins(1), Coins(2)}, &place);
    Tenths(6);
    // Held as a reference from before the tap, so the same object is measured after it has landed
    // and the panel is closed.
    const Object& last = PrizeOfBatch(-1);
    Tap();
    Tenths(17);
    // The prizes gather first; by 1.7 seconds the first is hidden and only the last has to fly on.
    EXPECT_FALSE(PrizeOfBatch(0).IsActiveSelf());
    Tenths(16);
    // Allows for rounding only: the prize must lie on the target at (300, -700), 3.3 seconds after
    // the tap.
    EXPECT_NEAR((last.Position() - target.Position()).Length(), 0, 0.01f);
    EXPECT_FALSE(IsOpen());
}

TEST_F(FlyingPrizesTest, ABatchClosesNoRewardThatFollowsIt) {
    ui->ShowRewards({Coins(1), Coins(2)}, &place);
    TapOnceSeen();
    // Asked for while the batch still flies. 3.5 seconds later the batch has landed, and its end
    // must leave the panel open for this reward.
    ui->ShowReward(Coins(3));
    Tenths(35);
    EXPECT_TRUE(IsOpen());
}

TEST_F(FlyingPrizesTest, ASecondTapEndsAFlight) {
    // One flight of each kind. They share a panel, so each must have closed it before the next
    // round begins.
    const std::function<void()> flights[] = {[&] { ui->ShowReward(Ball(), place); },
                                             [&] { ui->ShowRewards({Coins(1), Coins(2)}, &place); },
                                             [&] { panel.ShowPackageAnim(); }};
    for (const auto& show : flights) {
        show();
        TapOnceSeen();
        // Long enough to be in the air, but too short to land. So it is the second tap that closes
        // the panel within the next half second.
        Tenths(3);
        EXPECT_TRUE(IsOpen());
        Tap();
        Tenths(5);
        EXPECT_FALSE(IsOpen());
    }
}

TEST_F(FlyingPrizesTest, ShrinkOnTheirWayAndLetThePlayerSeeTheirTarget) {
    const struct {
        std::string prize;
        std::function<void()> show;
        // Counted from the tap. The loop adds 10 after its checks, so the first ball has to land
        // between 1.2 and 2.2 seconds.
        int tenths; // until just before its end
    } flights[] = {{"ball", [&] { panel.ShowSevenDayGuideBall(1); }, 12},
                   {"ball", [&] { panel.ShowBall(Ball(), place); }, 34},
                   {"package", [&] { panel.ShowPackageAnim(); }, 9},
                   {"batch", [&] { panel.ShowRewards({Coins(1), Coins(2)}, &place); }, 26}};
    const auto veil = [this] { return Find("veil").Need<CanvasGroup>().alpha; }; // dims what lies behind
    for (const auto& flight : flights) {
        SCOPED_TRACE(flight.prize);
        flight.show();
        Tenths(6);
        // Prizes of a batch are children of their own object, the others are found by name in the
        // panel.
        const Object& prize = flight.prize == "batch" ? PrizeOfBatch(-1) : NeedChild(Panel(), flight.prize);
        // The full size, taken before the tap, because prizes needn't have a scale of 1.
        const float size = prize.LocalScale().x;
        EXPECT_EQ(veil(), 1);
        Tap();
        Tenths(flight.tenths);
        EXPECT_TRUE(prize.IsActive());
        EXPECT_LT(prize.LocalScale().x, size * 0.4f);
        // The veil must clear while the prize is still in the air, or the player wouldn't see
        // where it goes.
        EXPECT_LT(veil(), 0.3f);
        EXPECT_FALSE(NeedChild(Panel(), "guide").IsActive());
        Tenths(10);
        EXPECT_FALSE(IsOpen());
    }
}

TEST_F(FlyingPrizesTest, APackageFliesIntoTheShop) {
    // Stays empty until the signal comes, which lets the test tell when it was sent.
    Handle<RectTransform> flying;
    const auto told = SignalMgr::Subscribe<EGameEvent::PackageAnimation>(
        [&](Handle<RectTransform> package) { flying = package; });
    panel.ShowPackageAnim();
    // No tap is needed here: after 1.0 second the package is only shown, after 1.5 the signal has
    // passed on its rectangle, and after 3.0 the panel is closed.
    Tenths(10);
    const Object& package = NeedChild(Panel(), "package");
    EXPECT_TRUE(package.IsActive());
    EXPECT_FALSE(flying) << "it is looked at first";
    Tenths(5);
    EXPECT_EQ(flying.Get(), package.rect);
    Tenths(15);
    EXPECT_FALSE(IsOpen());
}

// ---- what the lobby offers by itself

class OfferTest : public WindowTest {
protected:
    OfferTest() {
        // Offers open their windows by id, so an empty popup under each of the two ids is enough
        // for the decisions tested here.
        UseFor<AnyPopup>(EWindow::PackagePopup);
        UseFor<AnyPopup>(EWindow::Quest);
    }
    ~OfferTest() override {
        Module<ShopDataKeeper>::Destroy();
        // Global state: left at true, it would make a question due in the next test.
        lobbyState.eloChanged = false;
    }
    struct AnyPopup final : WindowBase {};

    UserInfoKeeper& user = Module<UserInfoKeeper>::Create();
    ShopDataKeeper& shop = Module<ShopDataKeeper>::Create();
};

TEST_F(OfferTest, PackagesThreeTimesADay) {
    Preferences::packageDayIndex = 4;
    Preferences::packagePopupCount = 3;
    // The count of 3 belongs to day 4, so day 5 begins with none used.
    user.loginDay = 5; // another day than that of the three
    EXPECT_FALSE(CheckDisplayPackage(true)) << "there is none";
    shop.MarkPackageChecked("seen");
    // Only "new" qualifies, as "seen" has been checked and "hidden" lacks isShopShow. The same
    // package may be offered again, three times in all.
    shop.StoreShopData({.packageInfo = {{.uuid = "seen", .timeRemain = -1, .isShopShow = true},
                                        {.uuid = "hidden", .timeRemain = -1},
                                        {.uuid = "new", .timeRemain = -1, .isShopShow = true}}});
    for (const bool isOffered : {true, true, true, false}) EXPECT_EQ(CheckDisplayPackage(true), isOffered);
    // Passing false gets past the daily limit and leaves the count at 3.
    EXPECT_TRUE(CheckDisplayPackage(false));
    EXPECT_EQ(Preferences::packagePopupCount, 3);
}

TEST_F(OfferTest, QuestionsWhenTheyAreDue) {
    // Each answered question sets the bit of its number, here 2 | 4 = 6. In -1 all bits are set,
    // so each question looks answered.
    constexpr int kAnswered1And2 = 1 << 1 | 1 << 2, kSwitchedOff = -1;
    EXPECT_FALSE(CheckLobbyDisplayQuest());
    user.matchCount = 2;
    EXPECT_TRUE(CheckLobbyDisplayQuest());
    user.questStatus = kAnswered1And2;
    EXPECT_FALSE(CheckLobbyDisplayQuest());
    // Another question becomes due only with the changed score, since 1 and 2 are answered. The
    // call takes the flag back, so the same change doesn't ask twice.
    user.eloScore = 1400;
    lobbyState.eloChanged = true;
    EXPECT_TRUE(CheckLobbyDisplayQuest());
    EXPECT_FALSE(lobbyState.eloChanged);
    user.questStatus = kSwitchedOff;
    lobbyState.eloChanged = true;
    EXPECT_FALSE(CheckLobbyDisplayQuest());
}

}
