#include "common/records/FriendRecords.h"
#include "common/records/RankRecords.h"
#include "common/records/ShopRecords.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/ui/cells/TopBar.h"
#include "game/ui/framework/StackPage.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;
using namespace game;

namespace {

class MainLobbyTest : public GameWindowTest {
protected:
    MainLobbyTest() {
        ReplyTo("FriendList", FriendListResponse{});
        ReplyTo("ShopInfo", ShopInfoResponse{});
        ReplyTo("RankInfo", std::vector{RankData{.type = ERankType::Ladder, .timeRemain = 5000}});
        ReplyTo("ClubDashboard", EErrorCode::ServerInnerError);
        Player().questStatus = -1; // no questions in between
        Open(EWindow::MainPage);
    }
    Object& Tab(ELobbyPage page) { return *Find("tabs").Children().at(std::size_t(page)); }
    Object& PageOf(ELobbyPage page) { return *Find("pages").Children().at(std::size_t(page)); }
    ELobbyPage Page() { // the only one that is seen
        int shown = -1;
        for (int i = 0; i < int(std::size(kLobbyTabs)); i++) {
            if (!PageOf(ELobbyPage(i)).IsActive()) continue;
            EXPECT_EQ(shown, -1) << "two pages at once";
            shown = i;
        }
        return ELobbyPage(shown);
    }
};

}

TEST_F(MainLobbyTest, EachTabHasItsPage) {
    EXPECT_EQ(Page(), ELobbyPage::LobbyPlay);
    for (auto page : {ELobbyPage::Shop, ELobbyPage::Equip, ELobbyPage::Rank, ELobbyPage::Social}) {
        TapAndWait(Tab(page));
        EXPECT_EQ(Page(), page);
    }
    Back();
    EXPECT_EQ(Page(), ELobbyPage::LobbyPlay);
    Back();
    EXPECT_TRUE(IsOpen(EWindow::CommonPopup)) << "asks whether to leave the game";
    Back();
}

TEST_F(MainLobbyTest, PagesComeFromWhereTheirTabsAre) {
    for (auto [page, side] :
         {std::pair{ELobbyPage::Shop, -1}, {ELobbyPage::Social, 1}, {ELobbyPage::Equip, -1}}) {
        Tap(Tab(page));
        float way = 0;
        for (const auto& each : Find("pages").Children())
            if (each->IsActive()) way += each->rect->AnchoredPosition().x;
        EXPECT_GT(way * float(side), 0) << int(page);
        Run(1);
    }
}

TEST_F(MainLobbyTest, TheSceneIsDarkWhereItShowsBetweenPanels) {
    const Color& scene = Find("background").Need<Image>().color;
    for (auto page : {ELobbyPage::Shop, ELobbyPage::Equip, ELobbyPage::Rank, ELobbyPage::Social}) {
        TapAndWait(Tab(page));
        EXPECT_LT(scene.g, 0.5f);
    }
    TapAndWait(Tab(ELobbyPage::LobbyPlay));
    EXPECT_EQ(scene, Color());
}

TEST_F(MainLobbyTest, TabsMayBeTappedFasterThanPagesMove) {
    for (int i = 0; i < 20; i++) Tap(Tab(ELobbyPage(i * 3 % 5)));
    Run(1);
    EXPECT_EQ(Page(), ELobbyPage(19 * 3 % 5));
    TapAndWait(Tab(ELobbyPage::LobbyPlay));
    auto* top = PageOf(ELobbyPage::LobbyPlay).Need<StackPage>().windowController().GetTop();
    ASSERT_TRUE(top);
    EXPECT_TRUE(top->IsInteractable());
    EXPECT_EQ(CanvasGroup::Of(top->Owner()).alpha, 1) << "it faded when it left";
}

TEST_F(MainLobbyTest, ComesBackOnThePageThatWasLeft) {
    TapAndWait(Tab(ELobbyPage::Rank));
    Open(EWindow::ChooseLevel);
    Back();
    EXPECT_EQ(Shown(), EWindow::MainPage);
    EXPECT_EQ(Page(), ELobbyPage::Rank);
    ui->GotoCoinShop();
    Run(1);
    EXPECT_EQ(Page(), ELobbyPage::Shop);
}

TEST_F(MainLobbyTest, TheBackKeyWaitsForAChestThatFlies) {
    SignalMgr::Raise<EGameEvent::GuideShopChest>();
    Run(1);
    Back();
    EXPECT_EQ(ui->InFront(), EFront::Page);
    Run(3);
    Back();
    EXPECT_EQ(ui->InFront(), EFront::Popup) << "whether to quit";
}

TEST_F(MainLobbyTest, FriendsOpenWithTheFirstOfTheirFeatures) {
    Player().unlcokedInfo.clear();
    UserFeatureManager::Instance().ResetOnLogin();
    TapAndWait(Tab(ELobbyPage::Social));
    EXPECT_EQ(Page(), ELobbyPage::LobbyPlay);
    EXPECT_EQ(Tip(), "Play 2 more matches against others to unlock");
    Player().unlcokedInfo = {int(Features::Club)};
    TapAndWait(Tab(ELobbyPage::Social));
    EXPECT_EQ(Page(), ELobbyPage::Social);
}

TEST_F(MainLobbyTest, AmountsCountToTheirNewValueInTwoSeconds) {
    const auto coins = [&] { return ParseNumber<int>(ReplaceAll(TextOf("coin/value"), ",", "")).value(); };
    EXPECT_EQ(coins(), 48250);
    const auto change = [&](int amount, bool instant) {
        Player().coin = amount;
        SignalMgr::Raise<EGameEvent::CoinChanged>(instant);
    };
    change(50250, false);
    Run(1);
    EXPECT_NEAR(coins(), 49250, 60);
    change(51250, false); // on from what is shown
    Run(1);
    EXPECT_NEAR(coins(), 50250, 100);
    Run(1.2);
    EXPECT_EQ(coins(), 51250);
    change(250, false);
    Run(2.2);
    EXPECT_EQ(coins(), 250);
    change(5, true);
    EXPECT_EQ(coins(), 5);
}

TEST_F(MainLobbyTest, TheTopBarSlidesOutOfTheScreenAndBack) {
    auto& top = NeedInside<TopBar>(ui->Owner());
    const float shown = Find("avatar").Position().y;
    top.HideTop();
    Run(1);
    EXPECT_GT(Find("avatar").Position().y, shown + 1);
    top.ShowTop();
    Run(1);
    EXPECT_FLOAT_EQ(Find("avatar").Position().y, shown);
}

TEST_F(MainLobbyTest, TheMenuOpensAndClosesWithItsButton) {
    const auto isOpen = [&] { return NeedDeep(ui->Owner(), "bubble").IsActive(); };
    for (bool open : {true, false, true}) {
        TapAndWait("entrance");
        EXPECT_EQ(isOpen(), open);
    }
    TapAndWait(FindText("Settings"));
    EXPECT_EQ(Front(), EWindow::Setting);
    EXPECT_FALSE(isOpen());
}
