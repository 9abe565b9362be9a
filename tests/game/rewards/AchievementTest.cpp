#include "engine/canvas/Text.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/AchievementDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/UserFeatureManager.h"
#include "game/makers/services/TestVideos.h"
#include "game/ui/cells/AchievementPopupView.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;
using namespace testing;

namespace game {

namespace {

using enum EAchievementStatus;

class AchievementTest : public GameWindowTest {
protected:
    std::vector<std::string> Names(std::size_t count) {
        std::map<float, std::string, std::greater<>> byHeight;
        for (RectTransform* each : Find("list").AllInChildren<RectTransform>(false))
            if (each->Owner().name == "Achievement")
                byHeight[each->Owner().Position().y] = each->Owner().FindDeep("name")->Need<Text>().Shown();
        std::vector<std::string> names;
        for (const auto& [height, name] : byHeight) names.push_back(name);
        names.resize(std::min(names.size(), count));
        return names;
    }
    int Sent() const { return int(std::ranges::count(received, "AchievementReceive", &Received::route)); }

    AchievementDataKeeper& keeper = *Module<AchievementDataKeeper>::Instance();
};

TEST_F(AchievementTest, ThoseWithARewardComeFirst) {
    keeper.achievements = {{1, 10, Finish}, {2, 3, Doing}, {5, 200, Reward}, {4, 10, Reward}};
    Open(EWindow::Achievement);
    EXPECT_THAT(Names(3), ElementsAre("Second chance", "Clean-up crew", "Strike force"));

    ReplyTo("AchievementReceive",
            GetAchievementRewardResponse{{{.type = ERewardItemType::Coin, .num = 500}}});
    Tap("get");
    Run(0.2);
    EXPECT_EQ(Sent(), 1);
    EXPECT_EQ(keeper.GetAchievementItem(4)->status, Finish);
    EXPECT_THAT(Names(2), ElementsAre("Clean-up crew", "Strike force"));
}

// Also when another device was faster.
TEST_F(AchievementTest, AVideoMayDoubleThem) {
    TestVideos::Use();
    keeper.doubleRewardToggle = true;
    for (const EErrorCode answer : {EErrorCode::None, EErrorCode::RepeatGetReward}) {
        keeper.achievements = {{1, 10, Reward}};
        ReplyTo("AchievementReceive", GetAchievementRewardResponse{}, answer);
        ReplyTo("AchievementList", AchievementInfoResponse{{{1, 10, Finish}}});
        Open(EWindow::Achievement);
        Tap("get");
        Run(1);
        ASSERT_EQ(ui->Front()->WindowId(), EWindow::SevenRewardPopup);
        answer == EErrorCode::None ? Tap("watch") : Back();
        Run(1);
        EXPECT_FALSE(ui->GetPopupWindow(EWindow::SevenRewardPopup));
        EXPECT_EQ(keeper.AchievementRewardNum(), 0);
        const auto sent = std::ranges::find(received, "AchievementReceive", &Received::route);
        ASSERT_NE(sent, received.end());
        EXPECT_EQ(sent->json.find("\"watchAdGet\":true") != std::string::npos, answer == EErrorCode::None);
        received.clear();
        ui->CloseAllPopupWindow();
        Run(1);
    }
    errors.clear();
    TestVideos::End();
}

// One that lies out of sight too.
TEST_F(AchievementTest, TheNoticeLeadsToTheFirstReward) {
    keeper.achievements = {{25, 100'000, Reward}};
    ReplyTo("AchievementReceive", EErrorCode::RepeatGetReward);
    ReplyTo("AchievementList", AchievementInfoResponse{{{25, 100'000, Finish}}});
    Open(EWindow::Achievement, ShowOption::Data(1));
    Run(0.2);
    EXPECT_EQ(Sent(), 1);
    EXPECT_THAT(received.back().json, Not(HasSubstr("\"watchAdGet\":true")));
    EXPECT_EQ(keeper.AchievementRewardNum(), 0) << "what was shown wrongly is asked again";
}

TEST_F(AchievementTest, TheNoticeDoublesTheFirstRewardOverAnOpenListToo) {
    TestVideos::Use();
    keeper.achievements = {{1, 10, Reward}};
    ReplyTo("AchievementReceive", GetAchievementRewardResponse{});
    Open(EWindow::Achievement);
    ui->CheckShowAccomplishedAchievements();
    Run(1);
    Tap(*ui->Owner().FindDeep("achievements")->FindDeep("video"));
    Run(2);
    ASSERT_EQ(Sent(), 1);
    EXPECT_THAT(std::ranges::find(received, "AchievementReceive", &Received::route)->json,
                HasSubstr("\"watchAdGet\":true"));
    EXPECT_EQ(ui->Front()->WindowId(), EWindow::Achievement);
    EXPECT_TRUE(ui->Front()->IsInteractable());
    EXPECT_EQ(Names(1), std::vector<std::string>{"Strike force"}) << "the one that was taken goes to the end";
    TestVideos::End();
}

TEST_F(AchievementTest, TheNoticeLeavesPopupsTheirCloseButton) {
    keeper.achievements = {{1, 10, Reward}};
    ReplyTo("AchievementReceive", GetAchievementRewardResponse{});
    Open(EWindow::MainPage);
    ui->CheckShowAccomplishedAchievements();
    Run(1);
    Open(EWindow::Setting);
    Run(8);
    Tap(*ui->Front()->Owner().FindDeep("close"));
    Run(1);
    EXPECT_EQ(ui->Front()->WindowId(), EWindow::MainPage);
    Tap(*ui->Owner().GetInChildren<AchievementPopupView>()->Owner().FindDeep("view"));
    Run(1);
    EXPECT_EQ(ui->Front()->WindowId(), EWindow::Achievement) << "it has waited";
}

TEST_F(AchievementTest, TheirDotComesWithTheFirstMatch) {
    UserInfoKeeper& user = *Module<UserInfoKeeper>::Instance();
    user.unlcokedInfo.clear();
    UserFeatureManager::Instance().ResetOnLogin();
    user.loginDay = 1;
    keeper.achievements = {{1, 10, Reward}, {4, 10, Reward}, {5, 3, Doing}};
    Open(EWindow::MainPage);
    for (int matches : {0, 1}) {
        user.matchCount = matches;
        SignalMgr::Raise<EGameEvent::UpdateAchievement>();
        EXPECT_EQ(IsSeen("entrance/dot"), matches > 0);
    }
    EXPECT_EQ(TextOf("entrance/dot"), "2");
}

// The server knows what else has been reached.
TEST_F(AchievementTest, TheirDotFollowsWhatThePlayerDoes) {
    Open(EWindow::MainPage);
    ReplyTo("AchievementList", AchievementInfoResponse{{{19, 10, Reward}}});
    SignalMgr::Raise<EGameEvent::OnCloseOpenBox>();
    Run(2);
    EXPECT_EQ(TextOf("entrance/dot"), "1");
}

TEST_F(AchievementTest, NothingIsToldDuringAPlay) {
    keeper.achievements = {{1, 10, Reward}};
    const Object& notice = *ui->Owner().FindDeep("achievements");
    ui->LoadUserOperationUI();
    ui->CheckShowAccomplishedAchievements();
    EXPECT_FALSE(notice.IsActiveSelf());
    ui->DestroyUserOperationUI();
    Run(0.1);
    ui->CheckShowAccomplishedAchievements();
    EXPECT_TRUE(notice.IsActiveSelf()) << "afterwards";
    ui->LoadUserOperationUI();
    Run(0.5);
    EXPECT_FALSE(notice.IsActiveSelf());
}

}

}
