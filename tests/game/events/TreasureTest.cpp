#include "engine/canvas/Text.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ActivityManager.h"
#include "game/events/FindTreasureView.h"
#include "game/ui/cells/RewardPanel.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;

namespace game {

namespace {

class TreasureTest : public GameWindowTest {
protected:
    ActivityManager& manager = *Module<ActivityManager>::Instance();

    TreasureTest() { Player().UpdateCurrencies(0, 1'000); }

    static TreasureItem Coins(int place) {
        return {.id = place, .award = RewardItem{.type = ERewardItemType::Coin, .num = 100 * (place + 1)}};
    }
    static FindTreasureRefreshData Hunt() {
        FindTreasureRefreshData hunt;
        hunt.type = EActivityType::FindTreasure;
        hunt.timer = 3600;
        for (int place = 0; place < 10; place++) hunt.items.push_back(Coins(place));
        hunt.basicCost = 60;
        hunt.premimCost = 540;
        return hunt;
    }
    static LuckyTreasureRefreshData Board() {
        LuckyTreasureRefreshData board;
        board.timer = 3600;
        board.balls = {70, 13, 20, 27};
        board.lotteryCost = 90;
        board.refreshCost = 30;
        return board;
    }
    void Draw(int place) {
        ReplyTo("ActivityRewrad", ActivityRewardResponse{.type = EActivityType::FindTreasure,
                                                         .items = {*Coins(3).award},
                                                         .findIndex = place,
                                                         .findData = Hunt()});
        Run(0.6); // the button rests after a tap
        Tap("btnOne");
        Run(0.3);
    }
    std::int64_t CoinsNow() { return Player().coin; }
    Object& Reward() { return ui->Owner().GetInChildren<RewardPanel>(true)->Owner(); }
};

}

TEST_F(TreasureTest, TheRingComesToRestOnWhatWasWon) {
    manager.RefreshData(ServerActivityData{.findData = Hunt()});
    WindowBase& window = Open(EWindow::ActivityWnd);
    Draw(3);
    EXPECT_TRUE(manager.IsFindAwardAnim);
    EXPECT_EQ(CoinsNow(), 400);
    Tap("btnOne");
    Back();
    Run(0.3);
    EXPECT_EQ(TimesAsked("ActivityRewrad"), 1) << "one at a time";
    EXPECT_EQ(Front(), EWindow::ActivityWnd);
    const auto& ring = Find("nodes").Children();
    std::size_t light = ring.size(); // where it was last
    for (int frames = 12 * 20; frames > 0 && !Reward().IsActive(); frames--) {
        for (std::size_t place = 0; place < ring.size(); place++)
            if (ring[place]->Find("select")->IsActive()) light = place;
        Run(0);
    }
    EXPECT_EQ(light, 3u);
    EXPECT_FALSE(manager.IsFindAwardAnim);
    EXPECT_TRUE(Reward().IsActive());

    // What can't be shown ends at once.
    Reward().SetActive(false);
    Draw(77); // there is no such place
    EXPECT_FALSE(manager.IsFindAwardAnim);
    EXPECT_TRUE(Reward().IsActive());
    Reward().SetActive(false);
    Run(2); // whoever taps on is asked
    Draw(3);
    ASSERT_TRUE(manager.IsFindAwardAnim);
    window.WindowLeave();
    Run(0.5);
    EXPECT_FALSE(manager.IsFindAwardAnim);
    EXPECT_TRUE(Reward().IsActive());
}

TEST_F(TreasureTest, MuchCashIsSpentOnlyAfterAQuestion) {
    manager.RefreshData(ServerActivityData{.findData = Hunt()});
    Open(EWindow::ActivityWnd);
    ReplyTo("ActivityRewrad",
            ActivityRewardResponse{.type = EActivityType::FindTreasure, .items = {*Coins(3).award}});
    for (const char* answer : {"no", "ok"}) {
        Run(2); // whoever taps on doesn't mean it
        TapAndWait("btnTen");
        EXPECT_THAT(TextOf("content"),
                    testing::MatchesRegex("Your luck resets in .+\\.\nSpend 540 cash on this\\?"));
        EXPECT_EQ(TimesAsked("ActivityRewrad"), 0);
        Tap(answer);
        Run(0.5);
    }
    EXPECT_EQ(TimesAsked("ActivityRewrad"), 1);
}

TEST_F(TreasureTest, NoYesIsForTheNextTreasure) {
    Player().UpdateCurrencies(0, 100); // so that each price is asked about
    const struct {
        std::function<void()> spend;
        bool isHunt; // else a board of chests
    } ways[] = {{[&] { Tap(*Find("cells").Children()[1]); }, false},
                {[&] { Tap("refresh"); }, false},
                {[&] { Tap("btnOne"); }, true}};
    for (const auto& [spend, isHunt] : ways) {
        LuckyTreasureRefreshData board = Board();
        board.refreshCost = 90;
        board.items = {Coins(0)};
        FindTreasureRefreshData hunt = Hunt();
        hunt.basicCost = 90;
        board.timer = hunt.timer = 10;
        const ServerActivityData data =
            isHunt ? ServerActivityData{.findData = hunt} : ServerActivityData{.luckyData = board};
        manager.RefreshData(data);
        Open(EWindow::ActivityWnd);
        Run(5);
        spend();
        Run(1);
        ASSERT_EQ(Front(), EWindow::CommonPopup);
        Run(5);
        EXPECT_EQ(Front(), EWindow::ActivityWnd) << "it is no longer asked";
        ui->CloseAllPopupWindow();
        Run(1);
    }
    EXPECT_EQ(TimesAsked("ActivityRewrad"), 0);
}

TEST_F(TreasureTest, AFingerOnItsWayOpensNothingOfTheNextTreasure) {
    LuckyTreasureRefreshData board = Board();
    manager.RefreshData(ServerActivityData{.luckyData = board});
    Open(EWindow::ActivityWnd);
    Run(2);
    board.type = EActivityType::GhostTreasure;
    manager.RefreshData(ServerActivityData{.luckyData = board});
    SignalMgr::Raise<EGameEvent::ActivityRefresh>();
    ReplyTo("ActivityRewrad", ActivityRewardResponse{.items = {*Coins(0).award}, .luckData = board});
    const auto opened = [&] {
        Tap(*Find("cells").Children()[0]);
        Run(0.1);
        return TimesAsked("ActivityRewrad");
    };
    Run(0.1);
    EXPECT_EQ(opened(), 0);
    Run(1);
    EXPECT_EQ(opened(), 1);
}

TEST_F(TreasureTest, AChestIsOpenedOnce) {
    manager.RefreshData(ServerActivityData{.luckyData = Board()});
    Open(EWindow::ActivityWnd);
    LuckyTreasureRefreshData after = Board();
    after.items = {Coins(0)};
    ReplyTo("ActivityRewrad", ActivityRewardResponse{.items = {*Coins(0).award}, .luckData = after});
    Object& chest = *Find("cells").Children()[0];
    Tap(chest);
    Run(2);
    EXPECT_EQ(Player().cash, 910);
    EXPECT_TRUE(chest.FindDeep("claimed")->IsActive());
    EXPECT_TRUE(Reward().IsActive());

    Reward().SetActive(false);
    after.items.push_back(Coins(1));
    ReplyTo("ActivityRewrad", ActivityRewardResponse{.items = {*Coins(1).award}, .luckData = after});
    Tap(*Find("cells").Children()[1]);
    Run(0.1);
    ASSERT_FALSE(Reward().IsActive());
    Back();
    Run(0.5);
    EXPECT_TRUE(Reward().IsActive()) << "what was won is seen, though the window has left";
}

TEST_F(TreasureTest, PromisesNothingThatIsFound) {
    LuckyTreasureRefreshData board = Board();
    board.items = {{.id = 3, .quality = int(EquipQuality::S), .award = Coins(3).award}};
    manager.RefreshData(ServerActivityData{.luckyData = board});
    Open(EWindow::ActivityWnd);
    EXPECT_EQ(TextOf("txtDesc"), "You've found the best prize! The other chests hold smaller ones.");
}

TEST_F(TreasureTest, OtherPrizesCountOnceTheServerAgrees) {
    manager.RefreshData(ServerActivityData{.luckyData = Board()});
    Open(EWindow::ActivityWnd);
    const auto choose = [&] {
        Tap("change");
        Run(0.5);
        Tap(FindText("Volcano"));
        Run(0.3);
    };
    choose();
    Back(); // without a word
    Run(0.5);
    EXPECT_EQ(manager.luckyData->balls, Board().balls);
    choose();
    ReplyTo("LuckyTreasureChange", LuckyTreasureChangeResponse{true});
    Tap("confirm");
    Run(0.5);
    EXPECT_EQ(manager.luckyData->balls, (std::vector{44, 13, 20, 27}));
    EXPECT_EQ(TimesAsked("LuckyTreasureChange"), 1);
}

TEST_F(TreasureTest, AsksWhatComesNextOnceItsTimeIsOver) {
    FindTreasureRefreshData hunt = Hunt();
    hunt.timer = 2;
    manager.RefreshData(ServerActivityData{.findData = hunt});
    const WindowBase& window = Open(EWindow::ActivityWnd);
    ActivityResponse none;
    none.datas = ServerActivityData{.findData = Hunt()};
    none.datas->findData->state = EActivityStateType::Close;
    ReplyTo("ActivityRefresh", none);
    for (int i = 0; i < 80; i++) {
        Run(0.05);
        manager.Update();
    }
    EXPECT_EQ(TimesAsked("ActivityRefresh"), 1);
    EXPECT_FALSE(window.IsShown()) << "it is over";
}

}
