// Guides darken the screen but for one control, say what it is for, and wait until it is touched.
#include "game/ui/guide/Guide.h"

#include "common/records/FriendRecords.h"
#include "common/records/RankRecords.h"
#include "common/records/ShopRecords.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/platform/Screen.h"
#include "engine/render/Batch.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/openings/LobbyTabs.h"
#include "tests/game/ui/framework/GameWindowTest.h"
#include "tools/stage/Hands.h"

using namespace engine;

namespace game {

// The replies are in place before the lobby opens; Reset comes last, so that no guide counts as
// shown when the test begins.
class GuideTest : public GameWindowTest {
protected:
    using enum ELobbyPage;

    GuideTest() {
        ReplyTo("FriendList", FriendListResponse{});
        ReplyTo("ShopInfo", ShopInfoResponse{});
        ReplyTo("RankInfo", std::vector{RankData{.type = ERankType::Ladder, .timeRemain = 5000}});
        ReplyTo("ClubDashboard", EErrorCode::ServerInnerError);
        lobby = &Open(EWindow::MainPage);
        GuideManager::Reset();
    }

    // The value of the page is the index of its child, so tabs and pages in the layout must keep
    // the order of ELobbyPage.
    Object& Tab(ELobbyPage page) { return ChildOf(Find("tabs"), int(page)); }
    bool IsShown(ELobbyPage page) { return ChildOf(Find("pages"), int(page)).IsActive(); }
    Object& Part(std::string_view name) { return NeedDeep(NeedChild(ui->Owner(), "guide"), name); }
    // Whether all but one control is dark.
    bool IsLit() { return Part("masks").IsActive(); }
    void ExpectHoleOn(const Object& control) {
        const auto hole = Part("centre").rect->WorldCorners();
        const auto wanted = control.rect->WorldCorners();
        for (std::size_t i = 0; i < hole.size(); i++) EXPECT_LT((hole[i] - wanted[i]).Length(), 0.001f);
    }
    // Taps what the guide lights. All of the light leads there.
    void FollowGuide() {
        // A failed ASSERT leaves only this function; the test that called it goes on.
        ASSERT_TRUE(IsLit());
        const auto lit = Part("look").rect->WorldCorners();
        const auto touched = [&](float part) {
            return CanvasInput::TargetAt(Canvas::Main().ToScreen(Lerp(lit[0], lit[2], part)));
        };
        // The points lie on the diagonal of the light, just inside its corners and around its
        // middle. With corners (0, 0) and (100, 50) they are (4, 2), (25, 12.5), (75, 37.5) and
        // (96, 48), and each must hit what the middle hits.
        for (float part : {0.04f, 0.25f, 0.75f, 0.96f}) EXPECT_EQ(touched(part), touched(0.5f)) << part;
        TapAndWait(Part("centre"));
    }
    void ExpectFree() { // the player can go anywhere
        for (auto page : {Shop, Rank}) {
            TapAndWait(Tab(page));
            EXPECT_TRUE(IsShown(page));
        }
        // Leads from Rank straight to LobbyPlay, not to Shop, which leaves the lobby ready for
        // another round.
        Back();
        EXPECT_TRUE(IsShown(LobbyPlay));
    }
    void BeginGuide() { // the first one that is due, if it wasn't shown before
        constexpr int kFirstStep = 0;
        GuideProxyManager::SetGuide(*lobby, kFirstStep);
        Run(1);
    }
    // lobby isn't set again here, so BeginGuide, which uses it, must not follow.
    void ComeToTheLobby() { // from another page, as guides begin then
        Open(EWindow::ChooseLevel);
        Open(EWindow::MainPage);
    }

    WindowBase* lobby = nullptr; // until another page comes
};

TEST_F(GuideTest, AControlCanBeSeenInFrontOfTheMask) {
    Object& shop = Tab(Shop);
    // A new batch for each call, so the counts don't add up. Hiding the tab tells its share: with
    // 120 quads before and 112 without it, it draws 8, and its copy must bring the count to 128.
    const auto drawn = [] { // in quads
        Batch batch;
        Canvas::Record(batch, {1080, 1920});
        return batch.QuadCount();
    };
    GuideManager::GuideRect(Tab(Equip).rect);
    Run(1);
    const auto before = drawn();
    shop.SetActive(false);
    const auto quadsOfShop = before - drawn();
    shop.SetActive(true);
    // With none, a copy that draws nothing would pass as well.
    EXPECT_GT(quadsOfShop, 0u);
    Object& copy = *GuideManager::CopyTransform(*shop.rect); // there is an interface
    EXPECT_LT((copy.Position() - shop.Position()).Length(), 0.001f);
    EXPECT_EQ(drawn() - before, quadsOfShop) << "it looks as the control does";
    Destroy(copy);
}

TEST_F(GuideTest, OnlyTheControlTakesTouches) {
    GuideProxyManager::IsGuideSocialFriend = true; // until the next Reset
    BeginGuide();
    EXPECT_TRUE(GuideManager::guiding());
    ExpectHoleOn(Tab(Social));
    int beside = 0;
    const auto counting = SignalMgr::Subscribe<EGameEvent::OnClickGuideMask>([&] { beside++; });
    Tap(Tab(Shop));
    EXPECT_EQ(beside, 1);
    // From here the control is covered too, so a tap on it counts as one beside: 1 becomes 2.
    GuideManager::MaskCenter();
    Tap(Tab(Social));
    EXPECT_EQ(beside, 2) << "it is only shown";

    GuideManager::SetGuidePopToggle(false);
    BeginGuide();
    EXPECT_FALSE(IsLit()) << "it was shown before";

    GuideManager::Reset(); // as a new sign-in does
    GuideProxyManager::IsGuideSocialFriend = true;
    BeginGuide();
    EXPECT_TRUE(IsLit()) << "or it would never end";
}

TEST_F(GuideTest, WhatLiesUnderItsWordsIsNeverTouched) {
    // Counts both clicks that reach something in a window and clicks on the mask, so 0 rules out
    // either.
    int clicks = 0;
    const Connection beneath = CanvasInput::clicking.Add(
        [&](const TouchTarget& target) { clicks += target.Owner().GetInParents<WindowBase>() != nullptr; });
    const auto beside = SignalMgr::Subscribe<EGameEvent::OnClickGuideMask>([&] { clicks++; });
    for (bool isLit : {true, false}) {
        if (isLit) GuideManager::GuideRect(Tab(Equip).rect, true);
        GuideManager::SetGuidePop(EFrameType::Down, Tab(Equip).rect, "guide_match");
        Run(1);
        Tap(Part("words"));
        Run(0.3);
        EXPECT_EQ(clicks, 0);
        EXPECT_EQ(Part("words").IsActive(), isLit) << "or it would be in the way for ever";
        // With no lit control it is enough that the mask is inactive or not fully opaque.
        EXPECT_EQ(CanvasGroup::Of(Part("masks")).alpha == 1 && IsLit(), isLit)
            << "the mask is seen only around a control that is lit";
        GuideManager::HideGuide();
    }
}

TEST_F(GuideTest, TheHoleStaysOnItsControl) {
    GuideManager::GuideRect(Tab(Equip).rect);
    Run(1);
    for (auto [width, height] : {std::pair{1920, 1080}, {1080, 1920}}) {
        Screen::SetSize(width, height);
        Run(0.1);
        ExpectHoleOn(Tab(Equip));
    }
    // Now the control moves while the screen stays, so following changes of size alone wouldn't
    // do.
    Tab(Equip).SetLocalPosition({100, 300, 0});
    Run(0.1);
    ExpectHoleOn(Tab(Equip));
}

TEST_F(GuideTest, SpeaksFromItsPlaceAtOnce) {
    const Object& mascot = Part("mascot");
    for (const char* words : {"guide_match", "tutorial_dot"}) {
        GuideManager::SetGuidePop(EFrameType::Up, Tab(Equip).rect, words);
        // Stops in the first frame that shows the mascot, so a slide into place would be seen as a
        // difference half a second later. The limit of 1000 makes a mascot that stays away a
        // failure instead of an endless loop.
        for (int frames = 0; frames < 1000 && !mascot.IsActive(); frames++) Run(0);
        ASSERT_TRUE(mascot.IsActive());
        const Vec3 first = mascot.Position();
        Run(0.5);
        EXPECT_LT((mascot.Position() - first).Length(), 0.001f) << words;
    }
}

TEST_F(GuideTest, MakesWayForWhatOpensAboveIt) {
    GuideManager::GuideRect(Tab(Equip).rect);
    Run(1);
    // The light must come back whichever way the popup is closed.
    for (const bool isKeyUsed : {false, true}) {
        ui->ShowCommonPopupOK("", "The connection was lost", "OK");
        Run(1);
        EXPECT_FALSE(IsLit());
        if (isKeyUsed)
            Back();
        else
            Tap("ok");
        Run(1);
        EXPECT_TRUE(IsLit()) << isKeyUsed;
    }
    Destroy(Tab(Equip));
    Run(0.1);
    EXPECT_FALSE(IsLit()) << "nothing is left to be touched";
    // Losing the light is checked at once, the end of the guide only 2 seconds later.
    Run(2);
    EXPECT_FALSE(GuideManager::guiding());
}

TEST_F(GuideTest, LetsGoOnceItsBallHasBeenSeen) {
    ReplyTo("UserFinishTutorial", EErrorCode::None);
    constexpr int kReady = 42; // the only ball that can rise to the next level
    // Goes through a copy, as UpdateItem may change the keeper's list meanwhile. Every ball but 42
    // gets 0, so one ball is left for the guide to lead to.
    for (EquipItem ball : std::vector(Equipment().GetOwnedBallList())) {
        ball.exp = ball.id == kReady ? 1000 : 0;
        Equipment().UpdateItem(ball);
    }
    Player().guideEquip = true;
    ComeToTheLobby();
    FollowGuide(); // to the equipment
    FollowGuide(); // to the ball
    ASSERT_EQ(Front(), EWindow::EquipBallPopup);
    Back();
    EXPECT_FALSE(IsLit());
    EXPECT_FALSE(Player().guideEquip);
    ExpectFree();
}

TEST_F(GuideTest, GoesOnWhereItsTabIsChosenAlready) {
    ReplyTo("UserFinishTutorial", EErrorCode::None);
    ReplyTo("FragmentCompoundStage", EErrorCode::FragmentNotEnough);
    constexpr int kShards = 3; // their tab on the page with the equipment
    // Leaves the shards' tab chosen on the equipment page before the guide begins, so its second
    // step points at a tab that is open already.
    TapAndWait(Tab(Equip));
    TapAndWait(ChildOf(Find("pageTabs"), kShards));
    TapAndWait(Tab(LobbyPlay));
    Player().guideFragmentCompound = true;
    ComeToTheLobby();
    FollowGuide(); // to the equipment
    EXPECT_FALSE(Player().guideFragmentCompound);
    FollowGuide(); // to the shards
    // back() on an empty vector is undefined, so the test ends here when no request came.
    ASSERT_FALSE(received.empty());
    EXPECT_EQ(received.back().route, "FragmentCompoundStage");
    ExpectFree();
}

TEST_F(GuideTest, GivesUpWhatCannotBeTouched) {
    Object& control = Tab(Equip);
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
        // Taken before the control is spoilt. All three changes are undone below whichever was
        // made, so the next way starts from a control that can be touched.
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
