/*
 * Checks the panel that shows rewards, and the decisions about what the lobby offers unasked. The
 * panel tests open rewards through the window manager or the panel itself, let time pass in frames
 * of a tenth of a second, tap, and then read texts, sizes and visibility. Their frame counts lie
 * just before or just after a change, so they move with the lengths of the animations. The offer
 * tests set player and shop data by hand and call the deciding functions directly. Some of that
 * state is global, so tests put it back when they end.
 */
#include "WindowTest.h"

#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Text.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/QuitRecord.h"
#include "game/ui/actions/LobbyOffers.h"
#include "game/ui/cells/RewardPanel.h"
#include "game/ui/openings/MainLobbyWindowData.h"

using namespace engine;

namespace game {

namespace {
RewardItem Coins(int num) { return {.type = ERewardItemType::Coin, .num = num}; }
}

// Pins down the time line of a list: a reward goes on by itself after between 1.7 and 1.9 seconds,
// except the last, and a tap goes on sooner once the reward has been there for a moment.
TEST_F(WindowTest, RewardsShowOneAfterAnother) {
    // Gives an empty text for a closed panel, so one comparison covers both the number and whether
    // anything is open.
    auto shown = [&]() -> std::string {
        Object* panel = Find("rewards");
        return panel->IsActiveSelf() ? panel->Find("item/count/num")->Need<engine::Text>().Shown() : "";
    };
    int done = 0, left = 0;
    ui->SetRewardLeaveCall([&] { left++; });
    const std::vector<RewardItem> list{Coins(1), Coins(2), Coins(3)};
    ui->ShowReward(list, [&] { done++; });
    EXPECT_EQ(shown(), "x1");
    Frames(17, 0.1f);
    EXPECT_EQ(shown(), "x1");
    Frames(2, 0.1f);
    EXPECT_EQ(shown(), "x2");
    EXPECT_EQ(done, 0);
    // Comes right after the change to x2, so it is ignored. After six more frames the same tap
    // works.
    Click("rewards");
    EXPECT_EQ(shown(), "x2") << "nobody has seen it yet";
    Frames(6, 0.1f);
    Click("rewards");
    EXPECT_EQ(shown(), "x3") << "a tap goes on at once";
    // The callback runs as soon as the last reward appears, not when it is closed: it was still 0
    // at x2.
    EXPECT_EQ(done, 1);
    Frames(30, 0.1f);
    EXPECT_EQ(shown(), "x3") << "the last one waits for a tap";
    Click("rewards");
    Frames(5, 0.1f);
    EXPECT_EQ(shown(), "");
    // Two taps that took effect and the closing make 3; the early tap adds none.
    EXPECT_EQ(left, 3) << "with each tap and at the end";
    // An empty list is done within the call itself and opens nothing.
    ui->ShowReward(std::vector<RewardItem>(), [&] { done++; });
    EXPECT_EQ(done, 2);
    EXPECT_EQ(shown(), "");
}

// Rewards that arrive while another is shown wait their turn, in the order in which they came.
TEST_F(WindowTest, NoRewardHidesAnother) {
    auto shown = [&] { return Find("rewards")->Find("item/count/num")->Need<engine::Text>().Shown(); };
    ui->ShowReward(Coins(1));
    Frames(5, 0.1f);
    ui->ShowReward({Coins(2), Coins(3)}, {});
    ui->ShowReward(std::vector<RewardItem>(), {});
    EXPECT_EQ(shown(), "x1") << "has its time";
    // Together with the five frames before, x1 has had 2.0 seconds, a little more than a reward
    // stays.
    Frames(15, 0.1f);
    EXPECT_EQ(shown(), "x2");
    // Arrives while x2 is shown and x3 still waits. The tap has to bring x3 as a single item, not
    // the 9 of the batch.
    ui->ShowRewards({Coins(9)});
    Frames(6, 0.1f);
    Click("rewards");
    EXPECT_TRUE(Find("rewards")->Find("item")->IsActiveSelf()) << "the batch gives way to what waits";
    EXPECT_EQ(shown(), "x3");
}

TEST_F(WindowTest, MoneyFliesIntoAPurseInSight) {
    UserInfoKeeper& user = Module<UserInfoKeeper>::Create();
    // The keeper already holds the sums after the rewards: 1,500 coins include the 200 and 300
    // below. The purse must therefore begin at 1,500 - 500 = 1,000.
    user.coin = 1500; // with what is shown now
    user.cash = 7;
    Object& purse = *Find("rewards")->Find("purse");
    const auto holds = [&] {
        return purse.IsActive() ? purse.Find("number")->Need<engine::Text>().Shown() : "";
    };
    const RewardItem cash{.type = ERewardItemType::Cash, .num = 2},
        ball{.type = ERewardItemType::Equip, .itemId = 1, .num = 1};
    ui->ShowReward({Coins(200), cash, Coins(300), ball}, {});
    EXPECT_EQ(holds(), "1,000");
    // Each round takes 1.9 seconds: after 1.5 the money has arrived, and the other 0.4 lead to the
    // next reward. The purse changes to cash for the second and back to coins for the third, and
    // is hidden for the ball, which is no money.
    for (const char* after : {"1,200", "7", "1,500", ""}) {
        Frames(15, 0.1f);
        EXPECT_EQ(holds(), after);
        Frames(4, 0.1f);
    }
    // The module is global and would otherwise reach into the next test.
    Module<UserInfoKeeper>::Destroy();
}

TEST_F(WindowTest, ABatchGathersAndFlies) {
    Object& target = Object::Create("target", &ui->Owner());
    target.SetLocalPosition({300, -700, 0});
    ui->ShowRewards({Coins(1), Coins(2)}, &RectTransform::Of(target));
    Frames(6, 0.1f);
    // Picked before the tap, while all prizes are in place, and kept to be measured at the end of
    // the flight.
    Object* last = Find("batch")->Children().back().get();
    Click("rewards");
    Frames(17, 0.1f);
    // After 1.7 seconds the prizes have gathered, and the first one is hidden while the last flies
    // on.
    EXPECT_FALSE(Find("batch")->Children().front()->IsActiveSelf());
    Frames(12, 0.1f);
    Frames(4, 0.1f);
    // Measured after the panel has closed: the prize keeps the place where it landed.
    EXPECT_NEAR((last->Position() - target.Position()).Length(), 0, 0.01f);
    EXPECT_FALSE(Find("rewards")->IsActiveSelf());

    ui->ShowRewards({Coins(1), Coins(2)}, &RectTransform::Of(target));
    Frames(6, 0.1f);
    Click("rewards");
    // Comes in the middle of the flight. The 3.5 seconds after it outlast the batch, whose end
    // must not close the panel over the new reward.
    ui->ShowReward(Coins(3));
    Frames(35, 0.1f);
    EXPECT_TRUE(Find("rewards")->IsActiveSelf()) << "the next reward isn't closed by the one before";
}

TEST_F(WindowTest, ASecondTapEndsAFlight) {
    Object& target = Object::Create("target", &ui->Owner());
    RectTransform& place = RectTransform::Of(target);
    const RewardItem ball{.type = ERewardItemType::Equip, .itemId = 1, .num = 1};
    // Three ways to start a flight: a single ball, a batch and a package. The lambdas refer to the
    // locals above, so they are only good within this test.
    const std::function<void()> flights[] = {[&] { ui->ShowReward(ball, place); },
                                             [&] { ui->ShowRewards({Coins(1), Coins(2)}, &place); },
                                             [&] { Find("rewards")->Need<RewardPanel>().ShowPackageAnim(); }};
    for (const auto& show : flights) {
        show();
        Frames(6, 0.1f);
        Click("rewards");
        // The first tap starts the flight, and 0.3 seconds later it is still on its way. The
        // second tap has to close the panel within 0.5 seconds, far sooner than a batch would land
        // by itself.
        Frames(3, 0.1f);
        EXPECT_TRUE(Find("rewards")->IsActiveSelf());
        Click("rewards");
        Frames(5, 0.1f);
        EXPECT_FALSE(Find("rewards")->IsActiveSelf());
    }
}

TEST_F(WindowTest, PrizesFlyAwaySmallAndOverWhatTheyFlyTo) {
    RewardPanel& panel = Find("rewards")->Need<RewardPanel>();
    Object& target = Object::Create("target", &ui->Owner());
    RectTransform& place = RectTransform::Of(target);
    const RewardItem ball{.type = ERewardItemType::Equip, .itemId = 1, .num = 1};
    struct Flight {
        std::function<void()> show;
        const char* prize;
        int frames; // until just before its end
    };
    // The frames count from the tap. The batch must still fly after 2.6 seconds and be gone after
    // 3.6, as ten more frames follow the checks.
    const Flight flights[] = {{[&] { panel.ShowSevenDayGuideBall(1); }, "ball", 12},
                              {[&] { panel.ShowBall(ball, place); }, "ball", 34},
                              {[&] { panel.ShowPackageAnim(); }, "package", 9},
                              {[&] { panel.ShowRewards({Coins(1), Coins(2)}, &place); }, "batch", 26}};
    for (const Flight& flight : flights) {
        SCOPED_TRACE(flight.prize);
        flight.show();
        Frames(6, 0.1f);
        // Making one side a std::string compares the letters; two plain pointers would compare
        // addresses.
        Object& prize = flight.prize == std::string("batch") ? *Find("batch")->Children().back()
                                                             : *Find("rewards")->Find(flight.prize);
        // Taken before the tap, at full size, as the measure for the shrinking below.
        const float size = prize.LocalScale().x;
        EXPECT_EQ(Find("veil")->Need<CanvasGroup>().alpha, 1);
        Click("rewards");
        Frames(flight.frames, 0.1f);
        EXPECT_TRUE(prize.IsActive());
        EXPECT_LT(prize.LocalScale().x, size * 0.4f);
        // The veil starts at 1 and has mostly cleared before the prize lands.
        EXPECT_LT(Find("veil")->Need<CanvasGroup>().alpha, 0.3f);
        EXPECT_FALSE(Find("rewards")->Find("guide")->IsActive());
        Frames(10, 0.1f);
        EXPECT_FALSE(Find("rewards")->IsActiveSelf());
    }
}

// What the lobby offers by itself.
class OfferTest : public WindowTest {
protected:
    OfferTest() {
        // Both ids get the simple kind that kA has, so an offer can open its window without the
        // real one. What Register returns is kept under the same id.
        for (EWindow id : {EWindow::PackagePopup, EWindow::Quest})
            former[id] = Windows::Register(id, Windows::KindOf(kA));
    }
    ~OfferTest() override {
        Module<UserInfoKeeper>::Destroy();
        Module<ShopDataKeeper>::Destroy();
        // A flag left standing would make a question due in a later test.
        LobbyState::eloChanged = false;
    }
    UserInfoKeeper& user = Module<UserInfoKeeper>::Create();
    ShopDataKeeper& shop = Module<ShopDataKeeper>::Create();
};

TEST_F(OfferTest, PackagesThreeTimesADay) {
    // The three offers counted belong to day 4, but the player is on day 5, so the count must
    // begin anew.
    Preferences::packageDayIndex = 4;
    Preferences::packagePopupCount = 3;
    user.loginDay = 5;
    EXPECT_FALSE(CheckDisplayPackage(true)) << "there is none";
    shop.StoreShopData({.packageInfo = {{.uuid = "seen", .timeRemain = -1, .isShopShow = true},
                                        {.uuid = "hidden", .timeRemain = -1},
                                        {.uuid = "new", .timeRemain = -1, .isShopShow = true}}});
    // Leaves only "new" to offer: "seen" has been looked at, and "hidden" isn't shown in the shop.
    shop.checkedPackages = {"seen"};
    for (bool offered : {true, true, true, false}) EXPECT_EQ(CheckDisplayPackage(true), offered);
    // With false the daily limit doesn't apply, and the call doesn't add to the count.
    EXPECT_TRUE(CheckDisplayPackage(false));
    EXPECT_EQ(Preferences::packagePopupCount, 3);
}

TEST_F(OfferTest, QuestionsWhenTheyAreDue) {
    auto answered = [](std::initializer_list<int> ids) {
        // One bit for each question id: ids 1 and 2 give 2 | 4 = 6.
        int bits = 0;
        for (int id : ids) bits |= 1 << id;
        return bits;
    };
    EXPECT_FALSE(CheckLobbyDisplayQuest());
    user.matchCount = 2;
    EXPECT_TRUE(CheckLobbyDisplayQuest());
    user.questStatus = answered({1, 2});
    EXPECT_FALSE(CheckLobbyDisplayQuest());
    // With the first two questions answered, a new score makes another one due. Asking uses up the
    // flag, so one change of score asks only once.
    user.eloScore = 1400;
    LobbyState::eloChanged = true;
    EXPECT_TRUE(CheckLobbyDisplayQuest());
    EXPECT_FALSE(LobbyState::eloChanged);
    // In -1 all bits are set, so no question is left to ask even though the score has changed
    // again.
    user.questStatus = -1;
    LobbyState::eloChanged = true;
    EXPECT_FALSE(CheckLobbyDisplayQuest()) << "switched off";
}

TEST_F(WindowTest, RemembersWhatPlayersQuitOn) {
    // A record that can't be read must not get in the way: once the player is signed in, a fresh
    // list takes its place.
    Settings::SetString("QUITUI", "damaged");
    auto record = [&] {
        ui->QuitGameUILog();
        return Settings::GetString("QUITUI");
    };
    ui->ShowWindow(kA);
    QuitRecord::player = "7";
    EXPECT_EQ(record(), "damaged") << "not signed in";
    GameFramework::IsLoginSuccess = true;
    std::string first = record();
    EXPECT_EQ(first, R"([{"userId":"7","ui":"Login \u767b\u5f55\u754c\u9762","num":1}])");
    ui->ShowWindow(kB);
    EXPECT_EQ(record(), first) << "the first one stays";
    // The popup lies over the window and is recorded with 100 instead of 1.
    ui->ShowPopupWindow(EWindow::CommonPopup);
    EXPECT_THAT(record(), testing::HasSubstr(R"("num":100)"));
    GameFramework::IsLoginSuccess = false;
}

TEST_F(WindowTest, APackageFliesIntoTheShop) {
    const Object& panel = *Find("rewards");
    Handle<RectTransform> flying;
    // Nobody taps in this test. The package is looked at for more than 1.0 second, by 1.5 the
    // signal has handed out its rectangle, and by 3.0 the panel has closed by itself.
    const auto told = SignalMgr::Subscribe<EGameEvent::PackageAnimation>(
        [&](Handle<RectTransform> package) { flying = package; });
    panel.Need<RewardPanel>().ShowPackageAnim();
    Frames(10, 0.1f);
    EXPECT_TRUE(panel.Find("package")->IsActive());
    EXPECT_FALSE(flying) << "it is looked at first";
    Frames(5, 0.1f);
    EXPECT_EQ(flying.Get(), panel.Find("package")->rect);
    Frames(15, 0.1f);
    EXPECT_FALSE(panel.IsActiveSelf());
}

}
