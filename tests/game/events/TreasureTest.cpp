#include "game/core/signal/SignalMgr.h"
#include "game/data/managers/ActivityManager.h"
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
    WindowBase& OpenHunt(FindTreasureRefreshData hunt = Hunt()) {
        manager.RefreshData(ServerActivityData{.findData = std::move(hunt)});
        return Open(EWindow::ActivityWnd);
    }
    void OpenBoard(LuckyTreasureRefreshData board = Board()) {
        manager.RefreshData(ServerActivityData{.luckyData = std::move(board)});
        Open(EWindow::ActivityWnd);
    }
    Object& Chest(std::size_t place) { return *Find("cells").Children().at(place); }
    void Draw(int place) { // in a hunt, whose light runs there
        ReplyTo("ActivityRewrad", ActivityRewardResponse{.type = EActivityType::FindTreasure,
                                                         .items = {*Coins(3).award},
                                                         .findIndex = place,
                                                         .findData = Hunt()});
        Run(0.6); // the button rests after a tap
        TapAndWait("btnOne", 0.3);
    }
};

}

TEST_F(TreasureTest, TheRingComesToRestOnWhatWasWon) {
    OpenHunt();
    Draw(3);
    EXPECT_TRUE(manager.IsFindAwardAnim);
    EXPECT_EQ(Player().coin, 400);
    Tap("btnOne");
    Back(1.3);
    EXPECT_EQ(TimesAsked("ActivityRewrad"), 1) << "one at a time";
    EXPECT_EQ(Front(), EWindow::ActivityWnd);
    const auto& ring = Find("nodes").Children();
    std::size_t light = ring.size(); // where it was last
    for (int frames = 12 * 20; frames > 0 && !Gains().IsActive(); frames--) {
        for (std::size_t place = 0; place < ring.size(); place++)
            if (NeedChild(*ring[place], "select").IsActive()) light = place;
        Run(0);
    }
    EXPECT_EQ(light, 3u);
    EXPECT_FALSE(manager.IsFindAwardAnim);
    EXPECT_TRUE(Gains().IsActive());
}

TEST_F(TreasureTest, AWinThatCantBeShownOnTheRingIsToldAtOnce) {
    WindowBase& window = OpenHunt();
    Draw(77); // there is no such place
    EXPECT_FALSE(manager.IsFindAwardAnim);
    EXPECT_TRUE(Gains().IsActive());
    Gains().SetActive(false);
    Run(2); // whoever taps on is asked
    Draw(3);
    ASSERT_TRUE(manager.IsFindAwardAnim);
    window.WindowLeave();
    Run(0.5);
    EXPECT_FALSE(manager.IsFindAwardAnim);
    EXPECT_TRUE(Gains().IsActive());
}

TEST_F(TreasureTest, MuchCashIsSpentOnlyAfterAQuestion) {
    OpenHunt();
    ReplyTo("ActivityRewrad",
            ActivityRewardResponse{.type = EActivityType::FindTreasure, .items = {*Coins(3).award}});
    for (const char* answer : {"no", "ok"}) {
        Run(2); // whoever taps on doesn't mean it
        TapAndWait("btnTen");
        EXPECT_THAT(TextOf("content"),
                    testing::MatchesRegex("Your luck resets in .+\\.\nSpend 540 cash on this\\?"));
        EXPECT_EQ(TimesAsked("ActivityRewrad"), 0);
        TapAndWait(answer, 0.5);
    }
    EXPECT_EQ(TimesAsked("ActivityRewrad"), 1);
}

TEST_F(TreasureTest, NoYesIsForTheNextTreasure) {
    Player().UpdateCurrencies(0, 100); // so that each price is asked about
    const struct {
        std::function<void()> spend;
        bool isHunt; // else a board of chests
    } ways[] = {
        {[&] { Tap(Chest(1)); }, false}, {[&] { Tap("refresh"); }, false}, {[&] { Tap("btnOne"); }, true}};
    for (const auto& [spend, isHunt] : ways) {
        LuckyTreasureRefreshData board = Board();
        board.refreshCost = 90;
        board.items = {Coins(0)};
        FindTreasureRefreshData hunt = Hunt();
        hunt.basicCost = 90;
        board.timer = hunt.timer = 10;
        if (isHunt)
            OpenHunt(hunt);
        else
            OpenBoard(board);
        Run(5);
        spend();
        Run(1);
        ASSERT_EQ(Front(), EWindow::CommonPopup);
        Run(5);
        EXPECT_EQ(Front(), EWindow::ActivityWnd) << "it is no longer asked";
        ClosePopups();
    }
    EXPECT_EQ(TimesAsked("ActivityRewrad"), 0);
}

TEST_F(TreasureTest, AFingerOnItsWayOpensNothingOfTheNextTreasure) {
    LuckyTreasureRefreshData board = Board();
    OpenBoard(board);
    Run(2);
    board.type = EActivityType::GhostTreasure;
    manager.RefreshData(ServerActivityData{.luckyData = board});
    SignalMgr::Raise<EGameEvent::ActivityRefresh>();
    ReplyTo("ActivityRewrad", ActivityRewardResponse{.items = {*Coins(0).award}, .luckData = board});
    const auto opened = [&] {
        TapAndWait(Chest(0), 0.1);
        return TimesAsked("ActivityRewrad");
    };
    Run(0.1);
    EXPECT_EQ(opened(), 0);
    Run(1);
    EXPECT_EQ(opened(), 1);
}

TEST_F(TreasureTest, AChestIsOpenedOnce) {
    OpenBoard();
    LuckyTreasureRefreshData after = Board();
    after.items = {Coins(0)};
    ReplyTo("ActivityRewrad", ActivityRewardResponse{.items = {*Coins(0).award}, .luckData = after});
    Object& chest = Chest(0);
    TapAndWait(chest, 2);
    EXPECT_EQ(Player().cash, 910);
    EXPECT_TRUE(NeedDeep(chest, "claimed").IsActive());
    EXPECT_TRUE(Gains().IsActive());

    Gains().SetActive(false);
    after.items.push_back(Coins(1));
    ReplyTo("ActivityRewrad", ActivityRewardResponse{.items = {*Coins(1).award}, .luckData = after});
    TapAndWait(Chest(1), 0.1);
    ASSERT_FALSE(Gains().IsActive());
    Back(1.5);
    EXPECT_TRUE(Gains().IsActive()) << "what was won is seen, though the window has left";
}

TEST_F(TreasureTest, PromisesNothingThatIsFound) {
    LuckyTreasureRefreshData board = Board();
    board.items = {{.id = 3, .quality = int(EquipQuality::S), .award = Coins(3).award}};
    OpenBoard(board);
    EXPECT_EQ(TextOf("txtDesc"), "You've found the best prize! The other chests hold smaller ones.");
}

TEST_F(TreasureTest, OtherPrizesCountOnceTheServerAgrees) {
    OpenBoard();
    const auto choose = [&] {
        TapAndWait("change", 0.5);
        TapAndWait(FindText("Volcano"), 0.3);
    };
    choose();
    Back(1.5); // without a word
    EXPECT_EQ(manager.luckyData->balls, Board().balls);
    choose();
    ReplyTo("LuckyTreasureChange", LuckyTreasureChangeResponse{true});
    TapAndWait("confirm", 0.5);
    EXPECT_EQ(manager.luckyData->balls, (std::vector{44, 13, 20, 27}));
    EXPECT_EQ(TimesAsked("LuckyTreasureChange"), 1);
}

TEST_F(TreasureTest, AsksWhatComesNextOnceItsTimeIsOver) {
    FindTreasureRefreshData hunt = Hunt();
    hunt.timer = 2;
    const WindowBase& window = OpenHunt(hunt);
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
