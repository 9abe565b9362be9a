#include "common/records/ClubRecords.h"
#include "common/records/MatchRecords.h"
#include "common/records/ProfileRecords.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "game/api/ClubRoutes.h"
#include "game/core/service/Module.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/ClubManager.h"
#include "game/makers/services/TestStore.h"
#include "game/match/ChallengeStart.h"
#include "game/social/ClubWindowData.h"
#include "game/ui/framework/widgets/ListView.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tests/game/match/MatchServerFrames.h"
#include "tests/game/ui/framework/GameWindowTest.h"
#include "tools/stage/LayoutRules.h"

using namespace engine;

namespace game {

namespace {

OtherClubDetail Club(int id, const char* name, int rating = 0, bool asks = false) {
    OtherClubDetail club;
    club.clubId = id;
    club.clubName = name;
    club.clubPreside = "Ottilie";
    club.membersCount = 3;
    club.maxMembers = 30;
    club.conditionNone = !rating && !asks;
    club.conditionVerify = asks;
    club.conditionEloScore = rating;
    return club;
}

class ClubsTabTest : public GameWindowTest {
protected:
    ClubsTabTest() {
        mine.clubId = 7;
        mine.clubName = "<b>Owls</b>";
        mine.maxMembers = 30;
        mine.coolDown = 3600;
        mine.membersList = {
            {.userId = "5", .name = "Ann", .eloScore = 700, .position = EClubPosition::Preside},
            {.userId = me, .name = "Me"},
            {.userId = "6", .name = "Ben", .outLineTime = 90000}};
        mine.membersCount = 3;
    }
    ClubMember& Me() { return mine.membersList[1]; }
    void OpenAsMember() {
        ReplyTo("ClubDashboard", ClubDashboardResponse{mine});
        Open(EWindow::Social);
        Run(1);
    }
    void OpenAlone(std::vector<OtherClubDetail> clubs) {
        Module<ClubManager>::Instance()->ClearClubInfo();
        ReplyTo("ClubDashboard", EErrorCode::ClubPlayerNoJoin);
        ReplyTo("RecommendClub", RecommendClubResponse{.createClubCost = 100, .clubList = std::move(clubs)});
        Open(EWindow::Social);
        Run(1);
    }
    Object& Row(const std::string& name) {
        for (const auto& row : Find("list").FindDeep("content")->Children())
            if (row->IsActive() && row->FindDeep("name")->Need<engine::Text>().Shown() == name) return *row;
        throw std::runtime_error("no row of " + name);
    }
    // The buttons beside a member.
    std::vector<std::string> Choices(const char* name) {
        TapAndWait(Row(name));
        std::vector<std::string> choices;
        for (Button* button : ui->Owner().FindDeep("bubbles")->AllInChildren<Button>(false))
            choices.push_back(button->Owner().name);
        TapAndWait("memberCount");
        return choices;
    }

    const std::string me = Module<UserInfoKeeper>::Instance()->userId;
    ClubDetail mine;
};

}

TEST_F(ClubsTabTest, ListsClubsAndJoinsTheChosenOne) {
    OpenAlone({Club(1, "Gutter Gang"), Club(2, "Los Bolos", 9999)});
    ReplyTo("JoinApply", EErrorCode::ClubMemberFull);
    TapAndWait("join");
    EXPECT_EQ(Tip(), "This club is full.");
    TapAndWait(Row("Los Bolos"));
    Tap("join");
    EXPECT_EQ(Tip(), "Your rating is too low for this club.");
    EXPECT_EQ(TimesAsked("JoinApply"), 1);

    TapAndWait(Row("Gutter Gang"));
    ReplyTo("JoinApply", JoinApplyResponse{mine});
    Run(5); // the notice goes
    TapAndWait("join");
    EXPECT_EQ(Tip(), "Welcome to the club!");
    EXPECT_EQ(TextOf("memberCount"), "Members: 3/30");
}

TEST_F(ClubsTabTest, TheChosenOneIsJoinedWhereverTheListHasPutIt) {
    OpenAlone({Club(1, "Gutter Gang"), Club(2, "Los Bolos")});
    Tap(Row("Los Bolos"));
    ReplyTo("RecommendClub", RecommendClubResponse{.clubList = {Club(2, "Los Bolos"), Club(3, "Pin Pals"),
                                                                Club(4, "Strikers")}});
    NetworkManager::RecommendClubRequest({});
    Run(1);
    ReplyTo("JoinApply", EErrorCode::ClubMemberFull);
    TapAndWait("join");
    EXPECT_THAT(LastSent("JoinApply"), testing::HasSubstr("\"clubId\":2"));
}

TEST_F(ClubsTabTest, OthersComeWhenTheListIsPulledDown) {
    OpenAlone({Club(1, "Gutter Gang")});
    ReplyTo("RecommendClub",
            RecommendClubResponse{.createClubCost = 100, .clubList = {Club(2, "Los Bolos")}});
    const Vec2 from = Canvas::Main().ToScreen(Row("Gutter Gang").Position());
    Input::Press(0, from);
    for (int step = 1; step <= 10; step++) {
        Run(0);
        Input::Move(0, from + Vec2{0, -float(Screen::Height()) * 0.05f * float(step)});
    }
    Run(0.2);
    Input::Release(0, from + Vec2{0, -float(Screen::Height()) * 0.5f});
    Run(1);
    Row("Los Bolos");
    EXPECT_THROW(Row("Gutter Gang"), std::runtime_error);
}

TEST_F(ClubsTabTest, SearchesForWhatWasWritten) {
    OpenAlone({Club(1, "Gutter Gang")});
    Type("search", "  ");
    Tap("find");
    EXPECT_EQ(Tip(), "Please enter a name.");
    Type("search", " Owls ");
    ReplyTo("SearchClub", SearchClubResponse{});
    Input::PressKey({.key = Key::Enter});
    Run(1);
    EXPECT_THAT(received.back().json, testing::HasSubstr("\"Owls\""));
    EXPECT_EQ(TextOf("emptyText"), "No club of that name");
    EXPECT_FALSE(IsSeen("join"));
    ReplyTo("RecommendClub", RecommendClubResponse{});
    Find("search").Need<InputField>().Set("");
    Run(1);
    EXPECT_EQ(TextOf("emptyText"), "No clubs yet. Start the first one!") << "nobody has searched for these";
}

TEST_F(ClubsTabTest, ShowsMembersAsTheyAre) {
    OpenAsMember();
    FindText("<b>Owls</b>");
    FindText("Offline");
    EXPECT_FALSE(IsSeen("manage"));
    EXPECT_THAT(Choices("Me"), testing::ElementsAre("exit"));
    EXPECT_THAT(Choices("Ann"), testing::ElementsAre("view"));

    Me().position = EClubPosition::Preside;
    mine.membersList[0].position = EClubPosition::Manager;
    OpenAsMember();
    FindText("1d ago");
    EXPECT_THAT(Choices("Me"), testing::ElementsAre("transfer"));
    EXPECT_THAT(Choices("Ann"), testing::ElementsAre("view", "demote", "remove"));
    EXPECT_THAT(Choices("Ben"), testing::ElementsAre("view", "appoint", "remove"));

    mine.membersList.back().outLineTime = 20 * 60 + 34;
    OpenAsMember();
    FindText("20m ago");
}

TEST_F(ClubsTabTest, AsksNowAndThenForTheNextChest) {
    mine.coolDown = 0;
    OpenAsMember();
    const int before = TimesAsked("ClubDashboard");
    Run(12);
    EXPECT_GE(TimesAsked("ClubDashboard"), before + 2);
    EXPECT_LE(TimesAsked("ClubDashboard"), before + 3);
}

TEST_F(ClubsTabTest, ShowTheChestThatAMemberShares) {
    OpenAsMember();
    mine.inviteBoxCount = 1;
    ReplyTo("ClubDashboard", ClubDashboardResponse{mine});
    const PlayerInfo ann{.name = "Ann", .userId = "5"};
    Module<ClubManager>::Instance()->AddMessages(
        {{.chatId = 9, .playerInfo = ann, .type = EChatMsgType::ShareBox}});
    Run(1);
    EXPECT_TRUE(Find("openChest").Need<Button>().IsInteractable());
}

TEST_F(ClubsTabTest, LeadersAnswerRequests) {
    Me().position = EClubPosition::Manager;
    mine.conditionVerify = true;
    mine.applyList = {{"9", "Cleo", "<i>Hi", 800}};
    OpenAsMember();
    TapAndWait("manage");
    FindText("<i>Hi");
    mine.applyList.clear();
    ReplyTo("ClubOperation", ClubOperationResponse{mine}, EErrorCode::ClubNoApplyData);
    TapAndWait("accept");
    EXPECT_EQ(Tip(), "This request is no longer open.");
    EXPECT_EQ(TextOf("empty"), "No requests");
    TapAndWait("back");
    EXPECT_TRUE(IsSeen("memberCount"));
}

TEST_F(ClubsTabTest, ShowAllThatIsWrittenThereLargeEnough) {
    const auto write = [](int count) {
        std::string text;
        while (count-- > 0) text += "好";
        return text;
    };
    const auto expectLegible = [](const std::string& text) {
        const std::vector<Seen> sight = LookAtScreen();
        EXPECT_TRUE(std::ranges::any_of(
            sight, [&](const Seen& seen) { return seen.text && seen.text->Shown() == text; }));
        EXPECT_THAT(CutOff(sight), testing::IsEmpty());
        EXPECT_THAT(CoveredTexts(sight), testing::IsEmpty());
        EXPECT_THAT(SmallTexts(sight), testing::IsEmpty());
    };
    OtherClubDetail other = Club(1, "Gutter Gang");
    other.clubIntroduce = write(80);
    OpenAlone({other});
    expectLegible(other.clubIntroduce);

    Me().position = EClubPosition::Preside;
    mine.clubAnnouncement = write(120);
    mine.conditionVerify = true;
    mine.applyList = {{.userId = "9", .name = "Cleo", .vertifyMessage = write(20)}};
    ReplyTo("JoinApply", JoinApplyResponse{mine});
    Tap("join");
    Run(5);
    expectLegible(mine.clubAnnouncement);
    TapAndWait("manage");
    expectLegible(mine.clubAnnouncement);
    expectLegible(mine.applyList[0].vertifyMessage);
}

TEST_F(ClubsTabTest, AreAskedWithAFewWords) {
    OpenAlone({Club(1, "Gutter Gang", 0, true)});
    TapAndWait("join");
    for (auto [text, answer] : {std::pair("  ", "Please write a few words."),
                                {"123456789012345678901", "20 characters at most."}}) {
        Find("message").Need<InputField>().Set(text);
        Run(5); // the last notice goes
        TapAndWait("send");
        EXPECT_EQ(Tip(), answer);
    }
    EXPECT_EQ(TimesAsked("JoinApply"), 0);
    Find("message").Need<InputField>().Set("12345678901234567890");
    ReplyTo("JoinApply", EErrorCode::ClubLeaderAudit);
    Run(5);
    TapAndWait("send");
    EXPECT_EQ(Tip(), "Your request is waiting for an answer.");
    EXPECT_FALSE(ui->GetPopupWindow(EWindow::ClubVerificationWnd));
}

TEST_F(ClubsTabTest, AreFoundedWithANameAndAnEmblem) {
    OpenAlone({});
    Module<UserInfoKeeper>::Instance()->cash = 500;
    TapAndWait("create");
    TapAndWait("create");
    EXPECT_EQ(Tip(), "A club needs a name.");
    Type("name", " Caf\u00e9 \U0001F3B3\u2764\uFE0F");
    EXPECT_EQ(TextOf("length"), "4/14");
    TapAndWait("emblem");
    Tap(*Find("emblems").Children()[3]);
    TapAndWait("change");
    TapAndWait("open/switch");
    EXPECT_TRUE(Find("verify").GetInChildren<Toggle>(true)->IsOn()) << "a club has at least one condition";
    TapAndWait("rating/switch");
    Back(); // for now
    Run(1);
    EXPECT_FALSE(ui->GetPopupWindow(EWindow::ClubManagerWnd)) << "nobody asks whether to pay for it";
    TapAndWait("create");
    Me().position = EClubPosition::Preside;
    ReplyTo("CreateClub", CreateClubResponse{400, mine});
    TapAndWait("create");
    EXPECT_EQ(Tip(), "Your club is ready!");
    EXPECT_THAT(received.back().json, testing::AllOf(testing::HasSubstr("\"clubName\":\"Caf\\u00e9\""),
                                                     testing::HasSubstr("\"clubIcon\":3"),
                                                     testing::HasSubstr("\"conditionEloScore\":400")));
    EXPECT_EQ(Module<UserInfoKeeper>::Instance()->cash, 400);
    EXPECT_TRUE(IsSeen("memberCount"));
}

TEST_F(ClubsTabTest, AreThereThoughTheAnswerWasLost) {
    Me().position = EClubPosition::Preside;
    OpenAlone({});
    Module<UserInfoKeeper>::Instance()->cash = 500;
    TapAndWait("create");
    Type("name", "Gutter Cats");
    ReplyTo("CreateClub", CreateClubResponse{400, mine});
    ReplyTo("ClubDashboard", ClubDashboardResponse{mine});
    transport.SpoilNext("CreateClub", Spoil::Cut);
    TapAndWait("create");
    errors.clear();
    Run(6);
    EXPECT_FALSE(ui->GetPopupWindow(EWindow::ClubManagerWnd));
    EXPECT_TRUE(IsSeen("memberCount"));
}

TEST_F(ClubsTabTest, AreJoinedWhileAnotherOneIsWrittenDown) {
    OpenAlone({});
    TapAndWait("create");
    Type("name", "Gutter Cats");
    ReplyTo("ClubDashboard", ClubDashboardResponse{mine}); // which has accepted the player
    NetworkManager::ClubDashboardRequest({});
    Run(1);
    EXPECT_EQ(Tip(), "Welcome to the club!");
    EXPECT_FALSE(ui->GetPopupWindow(EWindow::ClubManagerWnd));
    Open(EWindow::ClubManagerWnd, ShowOption::Data(EClubEditUIType::Create)); // after leaving it, say
    EXPECT_EQ(Find("name").Need<InputField>().Value(), "Gutter Cats");
}

TEST_F(ClubsTabTest, ArePaidForWithTheNameThatWasWritten) {
    OpenAlone({});
    Module<UserInfoKeeper>::Instance()->UpdateCurrencies(0, 500);
    TapAndWait("create");
    Type("name", ("Lucky " + Module<GameResManager>::Instance()->SentiWords().at(0)));
    TapAndWait("create");
    EXPECT_THAT(Tip(), testing::StartsWith("That name has words that aren't shown here."));
    EXPECT_EQ(TimesAsked("CreateClub"), 0);
}

TEST_F(ClubsTabTest, AreOpenedOnceNobodyWaits) {
    Me().position = EClubPosition::Preside;
    mine.conditionVerify = true;
    mine.applyList = {{"9", "Cleo", "", 800}};
    OpenAsMember();
    const auto edit = [&] {
        Open(EWindow::ClubManagerWnd, ShowOption::Data(EClubEditUIType::Edit));
        Run(1);
    };
    edit();
    TapAndWait("save");
    EXPECT_FALSE(ui->GetPopupWindow(EWindow::ClubManagerWnd)) << "nothing to save";
    edit();
    TapAndWait("open/switch");
    TapAndWait("save");
    TapAndWait("ok");
    Tap("open/switch");
    Find("notice").Need<InputField>().Set("Hello");
    EXPECT_EQ(TimesAsked("EditClub"), 0);
    ReplyTo("EditClub", EditClubResponse{0, mine});
    Run(1);
    TapAndWait("save");
    EXPECT_EQ(TimesAsked("EditClub"), 1);
    EXPECT_FALSE(ui->GetPopupWindow(EWindow::ClubManagerWnd));
    edit();
    TapAndWait("rating/switch");
    TapAndWait("save");
    EXPECT_EQ(TimesAsked("EditClub"), 2) << "who waits can't keep a club from asking for more";

    Module<UserInfoKeeper>::Instance()->UpdateCurrencies(0, 500); // a new name has its price
    edit();
    InputField& name = Find("name").Need<InputField>();
    name.Set("");
    Type("name", "Rude owls");
    mine.clubName = "**** owls";
    ReplyTo("EditClub", EditClubResponse{0, mine});
    TapAndWait("rename");
    EXPECT_EQ(name.Value(), "**** owls");
    TapAndWait("save");
    EXPECT_FALSE(ui->GetPopupWindow(EWindow::ClubManagerWnd)) << "nothing is left to save";
}

TEST_F(ClubsTabTest, AreEditedByTwoLeadersAtOnce) {
    Me().position = EClubPosition::Manager;
    mine.conditionVerify = true;
    OpenAsMember();
    Open(EWindow::ClubManagerWnd, ShowOption::Data(EClubEditUIType::Edit));
    Find("notice").Need<InputField>().Set("Hello");
    mine.clubName = "Herons";
    mine.clubIcon = 5;
    mine.clubAnnouncement = "Bye";
    mine.conditionEloScore = 800;
    ReplyTo("ClubDashboard", ClubDashboardResponse{mine});
    NetworkManager::ClubDashboardRequest({});
    Run(1);
    ReplyTo("EditClub", EditClubResponse{0, mine});
    TapAndWait("save");
    EXPECT_THAT(LastSent("EditClub"),
                testing::AllOf(testing::HasSubstr("Hello"), testing::HasSubstr("Herons"),
                               testing::HasSubstr("\"clubIcon\":5"),
                               testing::HasSubstr("\"conditionEloScore\":800")));
}

TEST_F(ClubsTabTest, KeepWhatWasNotSavedWhenAMatchOrANewSignInBegins) {
    Me().position = EClubPosition::Preside;
    OpenAsMember();
    const auto notice = [&] {
        Open(EWindow::ClubManagerWnd, ShowOption::Data(EClubEditUIType::Edit));
        return Find("notice").Need<InputField>().Value();
    };
    ASSERT_EQ(notice(), "");
    Type("notice", "Hello");
    ui->ClearStage();
    Run(1);
    EXPECT_EQ(notice(), "Hello");
    ui->ClearAll();
    Run(1);
    mine.clubIntroduce = "We hoot"; // says another leader
    Module<ClubManager>::Instance()->RefreshClubInfo(mine);
    EXPECT_EQ(notice(), "Hello");
    EXPECT_EQ(Find("introduction").Need<InputField>().Value(), "We hoot");
    Back();
    TapAndWait("no"); // it isn't to be saved
    EXPECT_EQ(notice(), "");
}

TEST_F(ClubsTabTest, GetAnotherNameForAPrice) {
    Me().position = EClubPosition::Preside;
    OpenAsMember();
    Open(EWindow::ClubManagerWnd, ShowOption::Data(EClubEditUIType::Edit));
    Tap("editName");
    Find("name").Need<InputField>().Set("");
    Input::Type("Night Herons");
    Run(0);
    ClubDetail renamed = mine;
    renamed.clubName = "Night Herons";
    ReplyTo("EditClub", EditClubResponse{30, renamed});
    TapAndWait("rename");
    EXPECT_THAT(received.back().json, testing::HasSubstr("Night Herons"));
    EXPECT_EQ(Module<UserInfoKeeper>::Instance()->cash, 30);
    TapAndWait("close");
    FindText("Night Herons");
}

TEST_F(ClubsTabTest, RemoveWhomTheirLeadersWantOut) {
    Me().position = EClubPosition::Preside;
    mine.membersList[0].position = EClubPosition::None;
    OpenAsMember();
    TapAndWait(Row("Ben"));
    TapAndWait(*ui->Owner().FindDeep("bubbles")->FindDeep("remove"));
    std::erase_if(mine.membersList, [](const ClubMember& member) { return member.name == "Ben"; });
    ReplyTo("ClubOperation", ClubOperationResponse{mine});
    TapAndWait("ok");
    EXPECT_THAT(received.back().json, testing::HasSubstr("\"memberId\":\"6\",\"operation\":5"));
    EXPECT_EQ(Tip(), "Removed from the club.");
    EXPECT_THROW(Row("Ben"), std::runtime_error);
}

TEST_F(ClubsTabTest, WhoeverWasRemovedSeesOtherClubs) {
    mine.freeBoxCount = 1;
    OpenAsMember();
    ReplyTo("ClubDashboard", EErrorCode::ClubPlayerNoJoin);
    ReplyTo("RecommendClub", RecommendClubResponse{.clubList = {Club(1, "Gutter Gang")}});
    ReplyTo("OpenClubFreeBox", EErrorCode::ClubPlayerNoJoin);
    ReplyTo("JoinApply", JoinApplyResponse{mine});
    TapAndWait("openChest");
    EXPECT_EQ(Tip(), "You are not in a club.");
    TapAndWait("join");
    TapAndWait("openChat");
    NetworkManager::ClubDashboardRequest({});
    Run(1);
    TapAndWait("join");
    EXPECT_FALSE(IsSeen("chat")) << "it was another club's";
}

TEST_F(ClubsTabTest, WhoeverLeavesAfterARemovalHearsOfIt) {
    OpenAsMember();
    TapAndWait(Row("Me"));
    TapAndWait(*ui->Owner().FindDeep("bubbles")->FindDeep("exit"));
    ReplyTo("QuitClub", EErrorCode::ClubPlayerNoJoin);
    ReplyTo("ClubDashboard", EErrorCode::ClubPlayerNoJoin);
    ReplyTo("RecommendClub", RecommendClubResponse{.clubList = {Club(1, "Gutter Gang")}});
    TapAndWait("ok");
    EXPECT_EQ(Tip(), "You are not in a club.");
    EXPECT_TRUE(IsSeen("join"));
}

TEST_F(ClubsTabTest, SayThatTheyEndWithTheirLastMember) {
    mine.membersList = {Me()};
    OpenAsMember();
    TapAndWait(Row("Me"));
    TapAndWait(*ui->Owner().FindDeep("bubbles")->FindDeep("exit"));
    EXPECT_TRUE(
        FindText("Leave the club? You are its last member, so it ends for good. Starting one costs 100 "
                 "cash. You can join another in 1 hour.")
            .IsActive());
    Module<ClubManager>::Instance()->CurClubInfo->membersList.push_back({.userId = "9", .name = "Ann"});
    Run(1);
    EXPECT_FALSE(ui->GetPopupWindow(EWindow::CommonPopup)) << "now it would go on";
}

TEST_F(ClubsTabTest, LeadersWhoAreNoneAnyMoreLeaveTheirWindows) {
    Me().position = EClubPosition::Preside;
    mine.membersList[0].position = EClubPosition::None;
    OpenAsMember();
    const struct {
        EWindow window;
        const char *field, *button, *route;
        EErrorCode code;
    } cases[] = {
        {EWindow::ClubTransferWnd, nullptr, "transfer", "ClubOperation", EErrorCode::ClubPlayerNoLeader},
        {EWindow::ClubManagerWnd, "notice", "save", "EditClub", EErrorCode::ClubNoPermission}};
    Me().position = EClubPosition::None;
    for (const auto& [window, field, button, route, code] : cases) {
        SCOPED_TRACE(route);
        Open(window,
             window == EWindow::ClubManagerWnd ? ShowOption::Data(EClubEditUIType::Edit) : ShowOption());
        Run(1);
        if (field) Find(field).Need<InputField>().Set("Hello");
        ReplyTo(route, code);
        TapAndWait(button);
        if (!field) Tap("ok");
        ReplyTo("ClubDashboard", ClubDashboardResponse{mine});
        Run(1);
        EXPECT_FALSE(ui->GetPopupWindow(window));
        EXPECT_FALSE(IsSeen("manage"));
    }
}

TEST_F(ClubsTabTest, ShowWhatOthersDoWithinAMinute) {
    Me().position = EClubPosition::Manager;
    mine.conditionVerify = true;
    ReplyTo("ClubDashboard", ClubDashboardResponse{mine});
    Open(EWindow::MainPage, ShowOption::Data(MainLobbyWindowData{.page = ELobbyPage::Social}));
    Run(1);
    EXPECT_FALSE(IsSeen("requests"));
    mine.applyList = {{"301", "Anouk", "", 1910}};
    ReplyTo("ClubDashboard", ClubDashboardResponse{mine});
    Run(61);
    EXPECT_EQ(TextOf("requests"), "1");

    ReplyTo("ClubDashboard", EErrorCode::ClubPlayerNoJoin); // removed
    ReplyTo("RecommendClub", RecommendClubResponse{.clubList = {Club(1, "Gutter Gang", 0, true)}});
    Run(61);
    EXPECT_TRUE(Row("Gutter Gang").IsActive());
    TapAndWait("join");
    ASSERT_TRUE(ui->GetPopupWindow(EWindow::ClubVerificationWnd));
    const int recommended = TimesAsked("RecommendClub");
    Run(61);
    EXPECT_EQ(TimesAsked("RecommendClub"), recommended) << "the list stays while somebody chooses";
    ReplyTo("ClubDashboard", ClubDashboardResponse{mine}); // accepted
    Run(61);
    EXPECT_FALSE(ui->GetPopupWindow(EWindow::ClubVerificationWnd));
    EXPECT_TRUE(IsSeen("memberCount"));
}

TEST_F(ClubsTabTest, TheUsualGreetingGoesOutInNoLanguage) {
    OpenAlone({Club(1, "Gutter Gang", 0, true)});
    TapAndWait("join");
    EXPECT_NE(Find("message").Need<InputField>().Value(), "");
    ReplyTo("JoinApply", EErrorCode::ClubLeaderAudit);
    Tap("send");
    Run(0.5);
    EXPECT_THAT(LastSent("JoinApply"), testing::HasSubstr("\"applyMsg\":\"\""))
        << "whoever reads it has it in theirs";
}

TEST_F(ClubsTabTest, TheBackKeyClosesTheChatFirst) {
    Me().position = EClubPosition::Manager;
    ReplyTo("ClubDashboard", ClubDashboardResponse{mine});
    Open(EWindow::MainPage, ShowOption::Data(MainLobbyWindowData{.page = ELobbyPage::Social}));
    Run(1);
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
    ReplyTo("BattleLeaveMatch", MatchLeaveResponse{.eloScoreAfter = Player().eloScore}); // it is called off
    OpenAsMember();
    Open(EWindow::ChallengeWait, ShowOption::Data(AcceptedChallenge{}));
    Run(10);
    const int read = server.Heard(EMessageType::SyncChatList);
    Run(10);
    EXPECT_EQ(TextOf("content"), "No answer came in time. Please try again.");
    EXPECT_GT(server.Heard(EMessageType::SyncChatList), read);
}

TEST_F(ClubsTabTest, TheChatOpensAtWhatWasSaidLast) {
    for (int id = 10; id < 50; id++)
        Module<ClubManager>::Instance()->ChatStack.push_back(
            {.chatId = id,
             .playerInfo = PlayerInfo{.name = Concat("Nr", id)},
             .type = EChatMsgType::ShareBox});
    ReplyTo("ClubDashboard", ClubDashboardResponse{mine});
    Open(EWindow::MainPage, ShowOption::Data(MainLobbyWindowData{.page = ELobbyPage::Social}));
    Run(1);
    TapAndWait("openChat");
    const auto said = [&] {
        std::string all;
        for (const auto* text : Find("chat").AllInChildren<engine::Text>(false)) all += text->Shown();
        return all;
    };
    EXPECT_THAT(said(), testing::AllOf(testing::HasSubstr("Nr49"), testing::Not(testing::HasSubstr("Nr10"))));
    Find("chat").FindDeep("messages")->Need<ListView>().JumpTo(0);
    const std::string read = said();
    NetworkManager::ClubDashboardRequest({}); // as each minute
    Run(1);
    EXPECT_EQ(said(), read);
    Module<ClubManager>::Instance()->AddMessages(
        {{.chatId = 50, .playerInfo = PlayerInfo{.name = "Nr50"}, .type = EChatMsgType::ShareBox}});
    Run(1);
    EXPECT_THAT(said(), testing::HasSubstr("Nr50"));
}

TEST_F(ClubsTabTest, StampsOfSubscribersAreLockedAtOnce) {
    TestStore::Use();
    ReplyTo("ClubDashboard", ClubDashboardResponse{mine});
    Open(EWindow::MainPage, ShowOption::Data(MainLobbyWindowData{.page = ELobbyPage::Social}));
    Run(1);
    TapAndWait("openChat");
    TapAndWait("send");
    EXPECT_TRUE(ui->Owner().FindDeep("pictures")->Children()[8]->Find("lock")->IsActive());
}

TEST_F(ClubsTabTest, AreHandedOverToTheChosenMember) {
    Me().position = EClubPosition::Preside;
    mine.membersList[0].position = EClubPosition::None;
    OpenAsMember();
    Open(EWindow::ClubTransferWnd);
    Run(1);
    TapAndWait(Row("Ben"));
    TapAndWait("transfer");
    ReplyTo("ClubOperation", ClubOperationResponse{mine});
    TapAndWait("ok");
    EXPECT_THAT(received.back().json, testing::HasSubstr("\"memberId\":\"6\",\"operation\":4"));
    EXPECT_EQ(Tip(), "The club has a new president.");
}

TEST_F(ClubsTabTest, AreHandedOverToNobodyElseThanWasAsked) {
    Me().position = EClubPosition::Preside;
    mine.membersList[0].position = EClubPosition::None;
    OpenAsMember();
    Open(EWindow::ClubTransferWnd);
    Run(1);
    TapAndWait(Row("Ben"));
    TapAndWait("transfer");
    mine.membersList.pop_back(); // Ben
    ReplyTo("ClubDashboard", ClubDashboardResponse{mine});
    NetworkManager::ClubDashboardRequest({});
    Run(1);
    ReplyTo("ClubOperation", EErrorCode::ClubPlayerExit);
    TapAndWait("ok");
    EXPECT_THAT(LastSent("ClubOperation"), testing::HasSubstr("\"memberId\":\"6\""));
}

TEST_F(GameWindowTest, PicturesAreChosenFromTheProfile) {
    UserInfoKeeper& player = *Module<UserInfoKeeper>::Instance();
    TestStore::Use();
    Open(EWindow::ChooseAvatar);
    const auto cells = Find("list").AllInChildren<Button>(false);
    Tap("change");
    TapAndWait(cells[0]->Owner()); // for subscribers
    TapAndWait("change");
    EXPECT_TRUE(received.empty());
    ReplyTo("UserUpdateHeadPic", ChangeAvatarResponse{4});
    TapAndWait(cells[6]->Owner());
    TapAndWait("change");
    EXPECT_EQ(received.size(), 1u);
    EXPECT_EQ(player.avatarId, 4);
    EXPECT_FALSE(Find("change").Need<Button>().IsInteractable());
}

}
