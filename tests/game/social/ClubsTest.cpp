// Finding a club, joining it, and founding one.
#include "tests/game/social/ClubsTabTest.h"

#include "engine/canvas/Canvas.h"
#include "engine/canvas/Toggle.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "game/data/GameResManager.h"
#include "tools/stage/LayoutRules.h"

using namespace engine;
using testing::HasSubstr;

namespace game {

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
    EXPECT_THAT(LastSent("JoinApply"), HasSubstr("\"clubId\":2"));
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
    EXPECT_THAT(received.back().json, HasSubstr("\"Owls\""));
    EXPECT_EQ(TextOf("emptyText"), "No club of that name");
    EXPECT_FALSE(IsSeen("join"));
    ReplyTo("RecommendClub", RecommendClubResponse{});
    Write("search", "");
    Run(1);
    EXPECT_EQ(TextOf("emptyText"), "No clubs yet. Start the first one!") << "nobody has searched for these";
}

TEST_F(ClubsTabTest, AreAskedWithAFewWords) {
    OpenAlone({Club(1, "Gutter Gang", 0, true)});
    TapAndWait("join");
    for (auto [text, answer] : {std::pair("  ", "Please write a few words."),
                                {"123456789012345678901", "20 characters at most."}}) {
        Write("message", text);
        Run(5); // the last notice goes
        TapAndWait("send");
        EXPECT_EQ(Tip(), answer);
    }
    EXPECT_EQ(TimesAsked("JoinApply"), 0);
    Write("message", "12345678901234567890");
    ReplyTo("JoinApply", EErrorCode::ClubLeaderAudit);
    Run(5);
    TapAndWait("send");
    EXPECT_EQ(Tip(), "Your request is waiting for an answer.");
    EXPECT_FALSE(IsOpen(EWindow::ClubVerificationWnd));
}

TEST_F(ClubsTabTest, TheUsualGreetingGoesOutInNoLanguage) {
    OpenAlone({Club(1, "Gutter Gang", 0, true)});
    TapAndWait("join");
    EXPECT_NE(Written("message"), "");
    ReplyTo("JoinApply", EErrorCode::ClubLeaderAudit);
    TapAndWait("send", 0.5);
    EXPECT_THAT(LastSent("JoinApply"), HasSubstr("\"applyMsg\":\"\"")) << "whoever reads it has it in theirs";
}

TEST_F(ClubsTabTest, AreFoundedWithANameAndAnEmblem) {
    OpenAlone({});
    Player().cash = 500;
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
    Back(2); // for now
    EXPECT_FALSE(IsOpen(EWindow::ClubManagerWnd)) << "nobody asks whether to pay for it";
    TapAndWait("create");
    Me().position = EClubPosition::Preside;
    ReplyTo("CreateClub", CreateClubResponse{400, mine});
    TapAndWait("create");
    EXPECT_EQ(Tip(), "Your club is ready!");
    EXPECT_THAT(received.back().json,
                testing::AllOf(HasSubstr("\"clubName\":\"Caf\\u00e9\""), HasSubstr("\"clubIcon\":3"),
                               HasSubstr("\"conditionEloScore\":400")));
    EXPECT_EQ(Player().cash, 400);
    EXPECT_TRUE(IsSeen("memberCount"));
}

TEST_F(ClubsTabTest, AreThereThoughTheAnswerWasLost) {
    Me().position = EClubPosition::Preside;
    OpenAlone({});
    Player().cash = 500;
    TapAndWait("create");
    Type("name", "Gutter Cats");
    ReplyTo("CreateClub", CreateClubResponse{400, mine});
    ReplyTo("ClubDashboard", ClubDashboardResponse{mine});
    transport.SpoilNext("CreateClub", Spoil::Cut);
    TapAndWait("create");
    errors.clear();
    Run(6);
    EXPECT_FALSE(IsOpen(EWindow::ClubManagerWnd));
    EXPECT_TRUE(IsSeen("memberCount"));
}

TEST_F(ClubsTabTest, AreJoinedWhileAnotherOneIsWrittenDown) {
    OpenAlone({});
    TapAndWait("create");
    Type("name", "Gutter Cats");
    HearOfChanges(); // that club has accepted the player
    EXPECT_EQ(Tip(), "Welcome to the club!");
    EXPECT_FALSE(IsOpen(EWindow::ClubManagerWnd));
    Open(EWindow::ClubManagerWnd, ShowOption::Data(EClubEditUIType::Create)); // after leaving it, say
    EXPECT_EQ(Written("name"), "Gutter Cats");
}

TEST_F(ClubsTabTest, ArePaidForWithTheNameThatWasWritten) {
    OpenAlone({});
    Player().UpdateCurrencies(0, 500);
    TapAndWait("create");
    Type("name", ("Lucky " + Module<GameResManager>::Instance()->SentiWords().at(0)));
    TapAndWait("create");
    EXPECT_THAT(Tip(), testing::StartsWith("That name has words that aren't shown here."));
    EXPECT_EQ(TimesAsked("CreateClub"), 0);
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
    TapAndWait("join", 5);
    expectLegible(mine.clubAnnouncement);
    TapAndWait("manage");
    expectLegible(mine.clubAnnouncement);
    expectLegible(mine.applyList[0].vertifyMessage);
}

}
