#include "game/ui/guide/Guide.h"

#include "common/records/FriendRecords.h"
#include "common/records/ShopRecords.h"
#include "engine/platform/Screen.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;

namespace game {

class GuideTest : public GameWindowTest {
protected:
    GuideTest() {
        ReplyTo("FriendList", FriendListResponse{});
        ReplyTo("ShopInfo", ShopInfoResponse{});
        ReplyTo("ClubDashboard", EErrorCode::ServerInnerError);
        lobby = &Open(EWindow::MainPage);
        GuideManager::Reset();
    }

    Object& Tab(int index) { return *Find("tabs").Children()[std::size_t(index)]; }
    Object& Guide() { return *ui->Owner().Find("guide"); }
    bool IsLit() { return Guide().Find("masks")->IsActive(); }
    void ExpectHoleOn(const Object& control) {
        const auto hole = Guide().FindDeep("centre")->rect->WorldCorners();
        const auto wanted = control.rect->WorldCorners();
        for (int i = 0; i < 4; i++) EXPECT_LT((hole[i] - wanted[i]).Length(), 0.001f);
    }

    WindowBase* lobby = nullptr;
};

TEST_F(GuideTest, OnlyTheControlTakesTouches) {
    GuideProxyManager::IsGuideSocialFriend = true;
    GuideProxyManager::SetGuide(*lobby, 0);
    Run(1);
    EXPECT_TRUE(GuideManager::guiding());
    ExpectHoleOn(Tab(4));
    int beside = 0;
    auto mask = SignalMgr::Subscribe<EGameEvent::OnClickGuideMask>([&] { beside++; });
    Tap(Tab(0));
    EXPECT_EQ(beside, 1);
    Tap(Tab(4));
    EXPECT_EQ(beside, 1);

    GuideManager::SetGuidePopToggle(false);
    GuideProxyManager::SetGuide(*lobby, 0);
    Run(1);
    EXPECT_FALSE(IsLit()) << "it was shown before";

    GuideManager::Reset(); // as a new sign-in does
    GuideProxyManager::IsGuideSocialFriend = true;
    GuideProxyManager::SetGuide(*lobby, 0);
    Run(1);
    EXPECT_TRUE(IsLit()) << "or it would never end";
}

TEST_F(GuideTest, TheHoleStaysOnItsControl) {
    GuideManager::GuideRect(Tab(1).rect);
    Run(1);
    for (auto [width, height] : {std::pair{1920, 1080}, {1080, 1920}}) {
        Screen::SetSize(width, height);
        Run(0.1);
        ExpectHoleOn(Tab(1));
    }
    Tab(1).SetLocalPosition({100, 300, 0});
    Run(0.1);
    ExpectHoleOn(Tab(1));
}

TEST_F(GuideTest, MakesWayForWhatOpensAboveIt) {
    GuideManager::GuideRect(Tab(1).rect);
    Run(1);
    ui->ShowCommonPopupOK("", "The connection was lost", "OK");
    Run(1);
    EXPECT_FALSE(IsLit());
    Tap("ok");
    Run(1);
    EXPECT_TRUE(IsLit());
    Destroy(Tab(1));
    Run(0.1);
    EXPECT_FALSE(IsLit()) << "nothing is left to be touched";
}

}
