/*
 * Puts achievements straight into the keeper, opens the windows that show them, and checks both
 * what is seen and what is asked of the server. Replies are set before the tap or signal that
 * leads to the request. A reward can be asked for from the list, by a notice on the main page or
 * by opening the list with an option, and the JSON that was sent tells whether it was doubled for
 * a video.
 */
#include "engine/canvas/Canvas.h"
#include "engine/canvas/TouchTarget.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/AchievementDataKeeper.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/makers/services/TestVideos.h"
#include "game/ui/cells/AchievementPopupView.h"
#include "game/ui/framework/widgets/Carousel.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;
using namespace testing;

namespace game {

namespace {

using enum EAchievementStatus;

class AchievementTest : public GameWindowTest {
protected:
    std::vector<std::string> Names(std::size_t count) { // of the first in the list
        // Sorted by place on the screen, highest first, so the result is the order a player sees
        // and not that of the objects. Two at the same height would count as one.
        std::map<float, std::string, std::greater<>> byHeight;
        for (RectTransform* each : Find("list").AllInChildren<RectTransform>(false))
            if (each->Owner().name == "Achievement")
                byHeight[each->Owner().Position().y] = TextOf(each->Owner(), "name");
        std::vector<std::string> names;
        for (const auto& [height, name] : byHeight) names.push_back(name);
        // The smaller of both, as resize would otherwise fill up with empty names.
        names.resize(std::min(names.size(), count));
        return names;
    }
    // Whether the reward that was asked for is the one for a video.
    bool HasSentDoubled() const {
        const std::string sent = LastSent("AchievementReceive");
        // Without this a request that was never sent would pass for a single reward.
        EXPECT_NE(sent, "");
        return sent.find("\"watchAdGet\":true") != sent.npos;
    }
    // Finds the notice while it is hidden too, which the tests need to see that it is not shown.
    Object& FindNotice() {
        return NeedChild(NeedInside<AchievementPopupView>(ui->Owner(), true).Owner(), "notice");
    }
    void ExpectNoticeCoversNoControl() { // of the page; its carousel can be dragged beside the notice too
        for (const TouchTarget* control : ui->GetTop()->Owner().AllInChildren<TouchTarget>(false)) {
            const Object& object = control->Owner();
            const bool isOther =
                !object.GetInParents<AchievementPopupView>() && !object.GetInParents<Carousel>();
            if (!control->IsActive() || !isOther) continue;
            // Asks what a touch in the middle of the control would meet. Nothing at all is fine
            // here; only the notice in front of it is a failure.
            const Object* hit = CanvasInput::ObjectAt(MiddleOf(object));
            EXPECT_FALSE(hit && hit->GetInParents<AchievementPopupView>()) << object.name;
        }
    }

    AchievementDataKeeper& keeper = *Module<AchievementDataKeeper>::Instance();
};

TEST_F(AchievementTest, ThoseWithARewardComeFirst) {
    // Those with a reward, 5 and 4, stand last here and yet have to come out on top, 4 before 5.
    keeper.achievements = {{1, 10, Finish}, {2, 3, Doing}, {5, 200, Reward}, {4, 10, Reward}};
    Open(EWindow::Achievement);
    EXPECT_THAT(Names(3), ElementsAre("Second chance", "Clean-up crew", "Strike force"));

    ReplyTo("AchievementReceive",
            GetAchievementRewardResponse{{{.type = ERewardItemType::Coin, .num = 500}}});
    TapAndWait("get", 0.2);
    EXPECT_EQ(TimesAsked("AchievementReceive"), 1);
    EXPECT_EQ(keeper.GetAchievementItem(4)->status, Finish);
    EXPECT_THAT(Names(2), ElementsAre("Clean-up crew", "Strike force"));
}

// The offer to double it closes, also when another device was faster.
TEST_F(AchievementTest, AVideoMayDoubleThem) {
    TestVideos::Use();
    keeper.doubleRewardToggle = true;
    // The first pass watches the video and gets its reward; in the second the player goes back and
    // the server says that it was taken already. Either way nothing may be left to take.
    for (const EErrorCode answer : {EErrorCode::None, EErrorCode::RepeatGetReward}) {
        keeper.achievements = {{1, 10, Reward}};
        ReplyTo("AchievementReceive", GetAchievementRewardResponse{}, answer);
        ReplyTo("AchievementList", AchievementInfoResponse{{{1, 10, Finish}}});
        Open(EWindow::Achievement);
        TapAndWait("get");
        ASSERT_EQ(Front(), EWindow::SevenRewardPopup);
        const bool isDoubled = answer == EErrorCode::None;
        if (isDoubled)
            Tap("watch");
        else
            Back(); // takes the single reward
        Run(1);
        EXPECT_FALSE(IsOpen(EWindow::SevenRewardPopup));
        EXPECT_EQ(keeper.AchievementRewardNum(), 0);
        EXPECT_EQ(HasSentDoubled(), isDoubled);
        // Otherwise the next pass could find this one's request when it looks for the last one
        // sent.
        received.clear();
        ClosePopups();
    }
    errors.clear();
}

// One that lies out of sight too.
TEST_F(AchievementTest, TheNoticeLeadsToTheFirstReward) {
    keeper.achievements = {{25, 100'000, Reward}};
    ReplyTo("AchievementReceive", EErrorCode::RepeatGetReward);
    ReplyTo("AchievementList", AchievementInfoResponse{{{25, 100'000, Finish}}});
    // No button is tapped in this test: opening the window with this option is what sends the
    // request.
    Open(EWindow::Achievement, ShowOption::Data(1));
    Run(0.2);
    EXPECT_EQ(TimesAsked("AchievementReceive"), 1);
    EXPECT_THAT(received.back().json, Not(HasSubstr("\"watchAdGet\":true")));
    EXPECT_EQ(keeper.AchievementRewardNum(), 0) << "what was shown wrongly is asked again";
}

TEST_F(AchievementTest, ANoticeTellsOfThemOnceWhereItIsInNobodysWay) {
    Player().guideChest = true; // who never opens the shop
    Open(EWindow::MainPage);
    // Comes after the main page has opened, so the reward is news to a page that is already there.
    keeper.achievements = {{1, 10, Reward}, {4, 3, Doing}};
    const auto isSeen = [&] { return FindNotice().IsActive(); };
    Open(EWindow::MainPage, ShowOption::Data(MainLobbyWindowData{.page = ELobbyPage::Equip}));
    Run(2);
    EXPECT_FALSE(isSeen()) << "its page has no room for it";
    Open(EWindow::MainPage, ShowOption::Data(MainLobbyWindowData{.page = ELobbyPage::LobbyPlay}));
    EXPECT_TRUE(isSeen());
    ExpectNoticeCoversNoControl();
    Open(EWindow::Setting);
    // Longer than the 6 seconds after which the notice is gone below, so time spent under another
    // window doesn't count for it.
    Run(8);
    Back();
    EXPECT_TRUE(isSeen()) << "it has waited";
    Run(6);
    EXPECT_FALSE(isSeen());
    // Number 1 still has its reward too, but it has been told of already.
    keeper.achievements[1].status = Reward;
    Run(1);
    EXPECT_EQ(TextOf(FindNotice(), "name"), "Second chance") << "only the new one";
}

TEST_F(AchievementTest, TheNoticeTakesTheFirstReward) {
    TestVideos::Use();
    ReplyTo("AchievementReceive", GetAchievementRewardResponse{});
    for (const auto& [button, isDoubled] : {std::pair("view", false), {"video", true}}) {
        // Each pass needs an achievement of its own, as the notice doesn't tell of the same one
        // twice.
        const int id = isDoubled ? 4 : 1;
        keeper.achievements = {{id, 10, Reward}};
        Open(EWindow::MainPage);
        TapAndWait(NeedDeep(FindNotice(), button), 2);
        EXPECT_EQ(Front(), EWindow::Achievement);
        EXPECT_EQ(HasSentDoubled(), isDoubled);
        received.clear();
        ClosePopups();
    }
}

TEST_F(AchievementTest, TheirDotComesWithTheFirstMatch) {
    Player().unlcokedInfo.clear();
    UserFeatureManager::Instance().ResetOnLogin();
    Player().loginDay = 1;
    keeper.achievements = {{1, 10, Reward}, {4, 10, Reward}, {5, 3, Doing}};
    Open(EWindow::MainPage);
    for (int matches : {0, 1}) {
        Player().matchCount = matches;
        // The count of matches is changed behind the game's back; the signal makes the dot look
        // again.
        SignalMgr::Raise<EGameEvent::UpdateAchievement>();
        EXPECT_EQ(IsSeen("entrance/dot"), matches > 0);
    }
    // Two of the three have a reward; the one still being done isn't counted.
    EXPECT_EQ(TextOf("entrance/dot"), "2");
}

// The server knows what else has been reached.
TEST_F(AchievementTest, TheirDotFollowsWhatThePlayerDoes) {
    Open(EWindow::MainPage);
    // Set only after the page has opened, and the keeper is left alone, so the dot can get its 1
    // only from a list fetched after the signal.
    ReplyTo("AchievementList", AchievementInfoResponse{{{19, 10, Reward}}});
    SignalMgr::Raise<EGameEvent::OnCloseOpenBox>();
    Run(2);
    EXPECT_EQ(TextOf("entrance/dot"), "1");
}

}

}
