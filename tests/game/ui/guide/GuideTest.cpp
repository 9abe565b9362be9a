// Guides darken the screen but for one control, say what it is for, and wait until it is touched.
#include "game/ui/guide/Guide.h"

#include "common/records/EquipmentRecords.h"
#include "common/records/FriendRecords.h"
#include "common/records/RankRecords.h"
#include "common/records/ShopRecords.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/platform/Screen.h"
#include "engine/render/Batch.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/FragmentManager.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;

namespace game {

class GuideTest : public GameWindowTest {
protected:
    GuideTest() {
        ReplyTo("FriendList", FriendListResponse{});
        ReplyTo("ShopInfo", ShopInfoResponse{});
        ReplyTo("RankInfo", std::vector{RankData{.type = ERankType::Ladder, .timeRemain = 5000}});
        ReplyTo("ClubDashboard", EErrorCode::ServerInnerError);
        lobby = &Open(EWindow::MainPage);
        GuideManager::Reset();
    }

    Object& Tab(int index) { return *Find("tabs").Children()[std::size_t(index)]; }
    Object& Guide() { return *ui->Owner().Find("guide"); }
    // Whether all but one control is dark.
    bool IsLit() { return Guide().Find("masks")->IsActive(); }
    void ExpectHoleOn(const Object& control) {
        const auto hole = Guide().FindDeep("centre")->rect->WorldCorners();
        const auto wanted = control.rect->WorldCorners();
        for (int i = 0; i < 4; i++) EXPECT_LT((hole[i] - wanted[i]).Length(), 0.001f);
    }
    // Taps what the guide lights. All of the light leads there.
    void FollowGuide() {
        ASSERT_TRUE(IsLit());
        const auto lit = Guide().FindDeep("look")->rect->WorldCorners();
        const auto touched = [&](float part) {
            return CanvasInput::TargetAt(Canvas::Main().ToScreen(Lerp(lit[0], lit[2], part)));
        };
        for (float part : {0.04f, 0.25f, 0.75f, 0.96f}) EXPECT_EQ(touched(part), touched(0.5f)) << part;
        Tap(*Guide().FindDeep("centre"));
        Run(1);
    }
    void ExpectFree() { // the player can go anywhere
        for (auto page : {ELobbyPage::Shop, ELobbyPage::Rank}) {
            Tap(Tab(int(page)));
            Run(1);
            EXPECT_TRUE(Find("pages").Children()[std::size_t(page)]->IsActive());
        }
        Back();
        EXPECT_TRUE(Find("pages").Children()[std::size_t(ELobbyPage::LobbyPlay)]->IsActive());
    }
    void ComeToTheLobby() {
        ui->ShowWindow(EWindow::ChooseLevel);
        Run(1);
        ui->ShowWindow(EWindow::MainPage);
        Run(1);
    }

    WindowBase* lobby = nullptr;
};

TEST_F(GuideTest, AControlCanBeSeenInFrontOfTheMask) {
    Object& shop = Tab(0);
    const auto drawn = [] {
        Batch batch;
        Canvas::Record(batch, {1080, 1920});
        return batch.QuadCount();
    };
    GuideManager::GuideRect(Tab(1).rect);
    Run(1);
    const auto before = drawn();
    shop.SetActive(false);
    const auto its = before - drawn();
    shop.SetActive(true);
    EXPECT_GT(its, 0u);
    const Handle<Object> copy = GuideManager::CopyTransform(*shop.rect);
    EXPECT_LT((copy->Position() - shop.Position()).Length(), 0.001f);
    EXPECT_EQ(drawn() - before, its) << "it looks as the control does";
    Destroy(*copy);
}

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
    GuideManager::MaskCenter();
    Tap(Tab(4));
    EXPECT_EQ(beside, 2) << "it is only shown";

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

TEST_F(GuideTest, WhatLiesUnderItsWordsIsNeverTouched) {
    int clicks = 0;
    const Connection beneath = CanvasInput::clicking.Add(
        [&](const TouchTarget& target) { clicks += target.Owner().GetInParents<WindowBase>() != nullptr; });
    auto beside = SignalMgr::Subscribe<EGameEvent::OnClickGuideMask>([&] { clicks++; });
    for (bool isLit : {true, false}) {
        if (isLit) GuideManager::GuideRect(Tab(1).rect, true);
        GuideManager::SetGuidePop(EFrameType::Down, Tab(1).rect, "guide_match");
        Run(1);
        Tap(*Guide().FindDeep("words"));
        Run(0.3);
        EXPECT_EQ(clicks, 0);
        EXPECT_EQ(Guide().FindDeep("words")->IsActive(), isLit) << "or it would be in the way for ever";
        EXPECT_EQ(CanvasGroup::Of(*Guide().Find("masks")).alpha == 1 && IsLit(), isLit) << "as it shows then";
        GuideManager::HideGuide();
    }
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

TEST_F(GuideTest, SpeaksFromItsPlaceAtOnce) {
    const Object& mascot = *Guide().FindDeep("mascot");
    for (const char* words : {"guide_match", "tutorial_dot"}) {
        GuideManager::SetGuidePop(EFrameType::Up, Tab(1).rect, words);
        while (!mascot.IsActive()) Run(0.02);
        const Vec3 first = mascot.Position();
        Run(0.5);
        EXPECT_LT((mascot.Position() - first).Length(), 0.001f) << words;
    }
}

TEST_F(GuideTest, MakesWayForWhatOpensAboveIt) {
    GuideManager::GuideRect(Tab(1).rect);
    Run(1);
    for (bool byKey : {false, true}) {
        ui->ShowCommonPopupOK("", "The connection was lost", "OK");
        Run(1);
        EXPECT_FALSE(IsLit());
        if (byKey)
            Back();
        else
            Tap("ok");
        Run(1);
        EXPECT_TRUE(IsLit()) << byKey;
    }
    Destroy(Tab(1));
    Run(0.1);
    EXPECT_FALSE(IsLit()) << "nothing is left to be touched";
    Run(2);
    EXPECT_FALSE(GuideManager::guiding());
}

TEST_F(GuideTest, LetsGoOnceItsBallHasBeenSeen) {
    UserInfoKeeper& player = *Module<UserInfoKeeper>::Instance();
    EquipDataKeeper& equipment = *Module<EquipDataKeeper>::Instance();
    ReplyTo("UserFinishTutorial", EErrorCode::None);
    for (EquipItem ball : std::vector(equipment.GetOwnedBallList())) {
        ball.exp = ball.id == 42 ? 1000 : 0;
        equipment.UpdateItem(ball);
    }
    player.guideEquip = true;
    ComeToTheLobby();
    FollowGuide(); // to the equipment
    FollowGuide(); // to the ball
    ASSERT_EQ(ui->Front()->WindowId(), EWindow::EquipBallPopup);
    Back();
    EXPECT_FALSE(IsLit());
    EXPECT_FALSE(player.guideEquip);
    ExpectFree();
}

TEST_F(GuideTest, GoesOnWhereItsTabIsChosenAlready) {
    UserInfoKeeper& player = *Module<UserInfoKeeper>::Instance();
    ReplyTo("UserFinishTutorial", EErrorCode::None);
    ReplyTo("FragmentCompoundStage", EErrorCode::FragmentNotEnough);
    Tap(Tab(int(ELobbyPage::Equip)));
    Run(1);
    Tap(*Find("pageTabs").Children()[3]);
    Run(1);
    Tap(Tab(int(ELobbyPage::LobbyPlay)));
    Run(1);
    player.guideFragmentCompound = true;
    ComeToTheLobby();
    FollowGuide(); // to the equipment
    EXPECT_FALSE(player.guideFragmentCompound);
    FollowGuide(); // to the shards
    EXPECT_EQ(received.back().route, "FragmentCompoundStage");
    ExpectFree();
}

TEST_F(GuideTest, GivesUpWhatCannotBeTouched) {
    Object& control = Tab(int(ELobbyPage::Equip));
    const std::pair<const char*, std::function<void()>> ways[] = {
        {"it takes no touches", [&] { CanvasGroup::Of(control).interactable = false; }},
        {"it is hidden", [&] { control.SetActive(false); }},
        {"it lies outside the screen", [&] { control.SetLocalPosition({100, -5000, 0}); }}};
    for (const auto& [way, spoil] : ways) {
        SCOPED_TRACE(way);
        GuideManager::GuideRect(control.rect);
        GuideManager::SetGuidePop(EFrameType::Up, control.rect, "guide_match");
        Run(2);
        EXPECT_TRUE(IsLit());
        const Vec3 place = control.LocalPosition();
        spoil();
        Run(2);
        EXPECT_FALSE(IsLit());
        ExpectFree();
        CanvasGroup::Of(control).interactable = true;
        control.SetActive(true);
        control.SetLocalPosition(place);
    }
}

}
