// What members see and do in their club.
#include "tests/game/social/ClubsTabTest.h"

#include "common/records/MatchRecords.h"
#include "engine/canvas/Button.h"
#include "game/makers/services/TestStore.h"
#include "game/match/ChallengeStart.h"
#include "game/ui/framework/widgets/ListView.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "tests/game/match/MatchServerFrames.h"

using namespace engine;
using testing::HasSubstr;

namespace game {

TEST_F(ClubsTabTest, ShowsMembersAsTheyAre) {
    // Taps a member's row and collects the names of the buttons beside it. The tap on memberCount
    // at the end puts them away, so the next call begins afresh.
    const auto choices = [&](const char* member) {
        TapAndWait(Row(member));
        std::vector<std::string> names;
        for (const Button* button : ui->Owner().FindDeep("bubbles")->AllInChildren<Button>(false))
            names.push_back(button->Owner().name);
        TapAndWait("memberCount");
        return names;
    };
    OpenAsMember();
    // The tags are part of the club's name and must be shown as they are, not as bold text.
    FindText("<b>Owls</b>");
    FindText("Offline");
    EXPECT_FALSE(IsSeen("manage"));
    EXPECT_THAT(choices("Me"), testing::ElementsAre("exit"));
    EXPECT_THAT(choices("Ann"), testing::ElementsAre("view"));

    Me().position = EClubPosition::Preside;
    mine.membersList[0].position = EClubPosition::Manager;
    OpenAsMember();
    // Ben has been away for 90000 seconds, a little over the 86400 of a day. Before, as a plain
    // member, the player just saw that he is offline.
    FindText("1d ago");
    EXPECT_THAT(choices("Me"), testing::ElementsAre("transfer"));
    EXPECT_THAT(choices("Ann"), testing::ElementsAre("view", "demote", "remove"));
    EXPECT_THAT(choices("Ben"), testing::ElementsAre("view", "appoint", "remove"));

    // 1234 seconds are 20 whole minutes and 34 seconds, and the rest is dropped.
    mine.membersList.back().outLineTime = 20 * 60 + 34;
    OpenAsMember();
    FindText("20m ago");
}

TEST_F(ClubsTabTest, AsksNowAndThenForTheNextChest) {
    mine.coolDown = 0;
    OpenAsMember();
    const int before = TimesAsked("ClubDashboard");
    // Two or three requests in twelve seconds: the chest is due, so it asks more often than each
    // minute, but not in each frame.
    Run(12);
    EXPECT_GE(TimesAsked("ClubDashboard"), before + 2);
    EXPECT_LE(TimesAsked("ClubDashboard"), before + 3);
}

TEST_F(ClubsTabTest, ShowTheChestThatAMemberShares) {
    OpenAsMember();
    // Set after opening, so the client learns of the chest by asking again. The message that makes
    // it ask isn't the last of its batch, so a look at the last one alone would miss it.
    mine.inviteBoxCount = 1;
    ReplyTo("ClubDashboard", ClubDashboardResponse{mine});
    const PlayerInfo ann{.name = "Ann", .userId = "5"};
    Module<ClubManager>::Instance()->AddMessages(
        {{.chatId = 9, .playerInfo = ann, .type = EChatMsgType::ShareBox},
         {.chatId = 10, .playerInfo = ann}}); // a stamp, which has come with it
    Run(1);
    EXPECT_TRUE(Find("openChest").Need<Button>().IsInteractable());
}

TEST_F(ClubsTabTest, WhoeverWasRemovedSeesOtherClubs) {
    mine.freeBoxCount = 1;
    OpenAsMember();
    // From here the server counts the player as outside, while the window still shows the club and
    // its chest.
    BeOutside({Club(1, "Gutter Gang")});
    ReplyTo("OpenClubFreeBox", EErrorCode::ClubPlayerNoJoin);
    ReplyTo("JoinApply", JoinApplyResponse{mine});
    TapAndWait("openChest");
    EXPECT_EQ(Tip(), "You are not in a club.");
    TapAndWait("join");
    TapAndWait("openChat");
    // BeOutside() still answers this, so the player is out once more with the chat open. Joining
    // again must not bring that chat back.
    NetworkManager::ClubDashboardRequest({});
    Run(1);
    TapAndWait("join");
    EXPECT_FALSE(IsSeen("chat")) << "it was another club's";
}

TEST_F(ClubsTabTest, WhoeverLeavesAfterARemovalHearsOfIt) {
    OpenAsMember();
    PressBeside("Me", "exit");
    // The player was removed before the question was answered. The refusal must lead to the same
    // tip and the list of clubs, as if the chest had been tapped.
    ReplyTo("QuitClub", EErrorCode::ClubPlayerNoJoin);
    BeOutside({Club(1, "Gutter Gang")});
    TapAndWait("ok");
    EXPECT_EQ(Tip(), "You are not in a club.");
    EXPECT_TRUE(IsSeen("join"));
}

TEST_F(ClubsTabTest, SayThatTheyEndWithTheirLastMember) {
    // The braces copy the player before the old list goes. From here on the list has one entry, so
    // Me(), which reads the second, can't be used.
    mine.membersList = {Me()};
    OpenAsMember();
    PressBeside("Me", "exit");
    EXPECT_TRUE(
        FindText("Leave the club? You are its last member, so it ends for good. Starting one costs 100 "
                 "cash. You can join another in 1 hour.")
            .IsActive());
    // Goes straight into the client's club, without a request. The question was about the last
    // member and is no longer true, so it has to close by itself.
    Module<ClubManager>::Instance()->CurClubInfo->membersList.push_back({.userId = "9", .name = "Ann"});
    Run(1);
    EXPECT_FALSE(IsOpen(EWindow::CommonPopup)) << "now it would go on";
}

TEST_F(ClubsTabTest, ShowWhatOthersDoWithinAMinute) {
    Me().position = EClubPosition::Manager;
    mine.conditionVerify = true;
    OpenInLobby();
    EXPECT_FALSE(IsSeen("requests"));
    mine.applyList = {{"301", "Anouk", "", 1910}};
    ReplyTo("ClubDashboard", ClubDashboardResponse{mine});
    // Just over the minute after which the club is asked for again.
    Run(61);
    EXPECT_EQ(TextOf("requests"), "1");

    // The club asks for approval, so a tap on join opens the window for a request instead of
    // joining at once.
    BeOutside({Club(1, "Gutter Gang", 0, true)}); // removed
    Run(61);
    EXPECT_TRUE(Row("Gutter Gang").IsActive());
    TapAndWait("join");
    ASSERT_TRUE(IsOpen(EWindow::ClubVerificationWnd));
    const int recommended = TimesAsked("RecommendClub");
    Run(61);
    EXPECT_EQ(TimesAsked("RecommendClub"), recommended) << "the list stays while somebody chooses";
    ReplyTo("ClubDashboard", ClubDashboardResponse{mine}); // accepted
    Run(61);
    EXPECT_FALSE(IsOpen(EWindow::ClubVerificationWnd));
    EXPECT_TRUE(IsSeen("memberCount"));
}

// Each press undoes one thing: first the chat, then the window for managing, and at last the
// club's page, which gives way to the page for playing.
TEST_F(ClubsTabTest, TheBackKeyClosesTheChatFirst) {
    Me().position = EClubPosition::Manager;
    OpenInLobby();
    TapAndWait("openChat");
    Back();
    EXPECT_FALSE(IsSeen("chat"));
    TapAndWait("manage");
    Back();
    EXPECT_TRUE(IsSeen("memberCount"));
    Back();
    const Object& lobby = ui->GetWindow(EWindow::MainPage)->Owner();
    EXPECT_EQ(lobby.FindDeep("tabs")->Need<TabBar>().Current(), int(ELobbyPage::LobbyPlay));
}

TEST_F(ClubsTabTest, TheChatGoesOnAfterAChallengeThatNobodyCameTo) {
    MatchServerFrames server;
    onFrame = [&](SocketId socket, std::string_view text) { server.Receive(transport, socket, text); };
    // The score stays as it was, since no match took place.
    ReplyTo("BattleLeaveMatch", MatchLeaveResponse{.eloScoreAfter = Player().eloScore}); // it is called off
    OpenAsMember();
    Open(EWindow::ChallengeWait, ShowOption::Data(AcceptedChallenge{}));
    Run(10);
    // Counted while the challenge still waits. The count must have grown ten seconds later, when
    // the challenge has failed and the chat is read again.
    const int read = server.Heard(EMessageType::SyncChatList);
    Run(10);
    EXPECT_EQ(TextOf("content"), "No answer came in time. Please try again.");
    EXPECT_GT(server.Heard(EMessageType::SyncChatList), read);
}

TEST_F(ClubsTabTest, TheChatOpensAtWhatWasSaidLast) {
    // The numbers 10 to 49 have two digits each, so no name is found within another one.
    for (int id = 10; id < 50; id++)
        Module<ClubManager>::Instance()->ChatStack.push_back(
            {.chatId = id,
             .playerInfo = PlayerInfo{.name = Concat("Nr", id)},
             .type = EChatMsgType::ShareBox});
    OpenInLobby();
    TapAndWait("openChat");
    const auto said = [&] {
        std::string all;
        for (const auto* text : Find("chat").AllInChildren<Text>(false)) all += text->Shown();
        return all;
    };
    EXPECT_THAT(said(), testing::AllOf(HasSubstr("Nr49"), testing::Not(HasSubstr("Nr10"))));
    // Scrolled up to the oldest message. The refresh each minute must leave the reader there,
    // while a new message brings the list down to it.
    Find("chat").FindDeep("messages")->Need<ListView>().JumpTo(0);
    const std::string read = said();
    NetworkManager::ClubDashboardRequest({}); // as each minute
    Run(1);
    EXPECT_EQ(said(), read);
    Module<ClubManager>::Instance()->AddMessages(
        {{.chatId = 50, .playerInfo = PlayerInfo{.name = "Nr50"}, .type = EChatMsgType::ShareBox}});
    Run(1);
    EXPECT_THAT(said(), HasSubstr("Nr50"));
}

TEST_F(ClubsTabTest, StampsOfSubscribersAreLockedAtOnce) {
    TestStore::Use();
    OpenInLobby();
    TapAndWait("openChat");
    TapAndWait("send");
    // The ninth picture, as the index counts from 0. The player has bought nothing here, so its
    // lock must show without waiting for an answer of the store.
    EXPECT_TRUE(ui->Owner().FindDeep("pictures")->Children()[8]->Find("lock")->IsActive());
}

}
