// What the leaders of a club do, also two at once.
#include "tests/game/social/ClubsTabTest.h"

#include "engine/platform/Input.h"

using namespace engine;
using testing::HasSubstr;

namespace game {

TEST_F(ClubsTabTest, LeadersAnswerRequests) {
    Me().position = EClubPosition::Manager;
    mine.conditionVerify = true;
    mine.applyList = {{"9", "Cleo", "<i>Hi", 800}};
    OpenAsMember();
    TapAndWait("manage");
    FindText("<i>Hi");
    // The reply is built from mine as it stands here, so the list is emptied first. It brings an
    // error and the club's new state together, and the window has to use both: the tip from one,
    // the empty list from the other.
    mine.applyList.clear();
    ReplyTo("ClubOperation", ClubOperationResponse{mine}, EErrorCode::ClubNoApplyData);
    TapAndWait("accept");
    EXPECT_EQ(Tip(), "This request is no longer open.");
    EXPECT_EQ(TextOf("empty"), "No requests");
    TapAndWait("back");
    EXPECT_TRUE(IsSeen("memberCount"));
}

// Somebody waits for an answer throughout this test. That stops a save which would let everybody
// in, but not one that changes other conditions.
TEST_F(ClubsTabTest, AreOpenedOnceNobodyWaits) {
    LeadAlone();
    mine.conditionVerify = true;
    mine.applyList = {{"9", "Cleo", "", 800}};
    OpenAsMember();
    OpenEditor();
    TapAndWait("save");
    EXPECT_FALSE(IsOpen(EWindow::ClubManagerWnd)) << "nothing to save";
    OpenEditor();
    TapAndWait("open/switch");
    TapAndWait("save");
    TapAndWait("ok");
    // The refused change is taken back, as the next save would be refused for it too. The count of
    // 0 shows that the popup's ok has sent nothing.
    Tap("open/switch");
    Write("notice", "Hello");
    EXPECT_EQ(TimesAsked("EditClub"), 0);
    ReplyTo("EditClub", EditClubResponse{0, mine});
    Run(1);
    TapAndWait("save");
    EXPECT_EQ(TimesAsked("EditClub"), 1);
    EXPECT_FALSE(IsOpen(EWindow::ClubManagerWnd));
    OpenEditor();
    TapAndWait("rating/switch");
    TapAndWait("save");
    EXPECT_EQ(TimesAsked("EditClub"), 2) << "who waits can't keep a club from asking for more";
}

TEST_F(ClubsTabTest, HaveTheirNewNameAsTheServerHasMadeIt) {
    LeadAlone();
    OpenAsMember();
    Player().UpdateCurrencies(0, 500); // a new name has its price
    OpenEditor();
    InputField& name = Find("name").Need<InputField>();
    name.Set("");
    Type("name", "Rude owls");
    // The server changes the name that was typed. The field must take over this answer, or the
    // editor would still differ from the club and the save below would have something to send.
    mine.clubName = "**** owls";
    ReplyTo("EditClub", EditClubResponse{0, mine});
    TapAndWait("rename");
    EXPECT_EQ(name.Value(), "**** owls");
    TapAndWait("save");
    EXPECT_FALSE(IsOpen(EWindow::ClubManagerWnd)) << "nothing is left to save";
}

TEST_F(ClubsTabTest, AreEditedByTwoLeadersAtOnce) {
    Me().position = EClubPosition::Manager;
    mine.conditionVerify = true;
    OpenAsMember();
    OpenEditor();
    Write("notice", "Hello");
    // Another leader changes the club while this editor is open. The request must carry the notice
    // written here together with the other's name, icon and rating. Sending the values from when
    // the window opened would undo them.
    mine.clubName = "Herons";
    mine.clubIcon = 5;
    mine.clubAnnouncement = "Bye";
    mine.conditionEloScore = 800;
    HearOfChanges();
    ReplyTo("EditClub", EditClubResponse{0, mine});
    TapAndWait("save");
    EXPECT_THAT(LastSent("EditClub"),
                testing::AllOf(HasSubstr("Hello"), HasSubstr("Herons"), HasSubstr("\"clubIcon\":5"),
                               HasSubstr("\"conditionEloScore\":800")));
}

TEST_F(ClubsTabTest, KeepWhatWasNotSavedWhenAMatchOrANewSignInBegins) {
    LeadAlone();
    OpenAsMember();
    // Opens the editor anew and reads its field, so it tells what was kept outside the window.
    const auto notice = [&] {
        OpenEditor();
        return Written("notice");
    };
    ASSERT_EQ(notice(), "");
    Type("notice", "Hello");
    ui->ClearStage();
    Run(1);
    EXPECT_EQ(notice(), "Hello");
    ui->ClearAll();
    Run(1);
    mine.clubIntroduce = "We hoot"; // says another leader
    // The other leader's text arrives while the draft is kept. The field that was edited keeps the
    // draft, and the one that wasn't shows the new text.
    Module<ClubManager>::Instance()->RefreshClubInfo(mine);
    EXPECT_EQ(notice(), "Hello");
    EXPECT_EQ(Written("introduction"), "We hoot");
    Back();
    TapAndWait("no"); // it isn't to be saved
    EXPECT_EQ(notice(), "");
}

TEST_F(ClubsTabTest, GetAnotherNameForAPrice) {
    LeadAlone();
    OpenAsMember();
    OpenEditor();
    Tap("editName");
    Write("name", "");
    Input::Type("Night Herons");
    Run(0);
    // A copy, so that mine keeps the old name. The new one can then come from the answer to the
    // edit alone, as can the 30 cash that are left.
    ClubDetail renamed = mine;
    renamed.clubName = "Night Herons";
    ReplyTo("EditClub", EditClubResponse{30, renamed});
    TapAndWait("rename");
    EXPECT_THAT(received.back().json, HasSubstr("Night Herons"));
    EXPECT_EQ(Player().cash, 30);
    TapAndWait("close");
    FindText("Night Herons");
}

TEST_F(ClubsTabTest, RemoveWhomTheirLeadersWantOut) {
    LeadAlone();
    OpenAsMember();
    PressBeside("Ben", "remove");
    // Taken out before the reply is built, so that the answer shows the club without Ben. His id
    // is 6, which the request must name.
    std::erase_if(mine.membersList, [](const ClubMember& member) { return member.name == "Ben"; });
    ReplyTo("ClubOperation", ClubOperationResponse{mine});
    TapAndWait("ok");
    EXPECT_THAT(received.back().json, HasSubstr("\"memberId\":\"6\",\"operation\":5"));
    EXPECT_EQ(Tip(), "Removed from the club.");
    EXPECT_THROW(Row("Ben"), std::runtime_error);
}

TEST_F(ClubsTabTest, AreHandedOverToTheChosenMember) {
    LeadAlone();
    OpenAsMember();
    Open(EWindow::ClubTransferWnd);
    Run(1);
    TapAndWait(Row("Ben"));
    TapAndWait("transfer");
    // Prepared before the ok, since the tap on transfer only brings up the question.
    ReplyTo("ClubOperation", ClubOperationResponse{mine});
    TapAndWait("ok");
    EXPECT_THAT(received.back().json, HasSubstr("\"memberId\":\"6\",\"operation\":4"));
    EXPECT_EQ(Tip(), "The club has a new president.");
}

TEST_F(ClubsTabTest, AreHandedOverToNobodyElseThanWasAsked) {
    LeadAlone();
    OpenAsMember();
    Open(EWindow::ClubTransferWnd);
    Run(1);
    TapAndWait(Row("Ben"));
    TapAndWait("transfer");
    // Ben was chosen and the question is open when he leaves. The request must still name his id,
    // 6, and not whoever has moved to his place in the list. The server then refuses it.
    mine.membersList.pop_back(); // Ben
    HearOfChanges();
    ReplyTo("ClubOperation", EErrorCode::ClubPlayerExit);
    TapAndWait("ok");
    EXPECT_THAT(LastSent("ClubOperation"), HasSubstr("\"memberId\":\"6\""));
}

TEST_F(ClubsTabTest, LeadersWhoAreNoneAnyMoreLeaveTheirWindows) {
    LeadAlone();
    OpenAsMember();
    // One row for each window. A null field means that there is nothing to write and that a
    // question follows the button, which needs an ok.
    const struct {
        EWindow window;
        const char *field, *button, *route;
        EErrorCode code;
    } cases[] = {
        {EWindow::ClubTransferWnd, nullptr, "transfer", "ClubOperation", EErrorCode::ClubPlayerNoLeader},
        {EWindow::ClubManagerWnd, "notice", "save", "EditClub", EErrorCode::ClubNoPermission}};
    // Changes the server's side alone: in the first round the player's own view still has the old
    // rank until the refusal.
    Me().position = EClubPosition::None;
    for (const auto& [window, field, button, route, code] : cases) {
        SCOPED_TRACE(route);
        Open(window,
             window == EWindow::ClubManagerWnd ? ShowOption::Data(EClubEditUIType::Edit) : ShowOption());
        Run(1);
        // Without a change the save would just close the window, and no request would meet the
        // refusal.
        if (field) Find(field).Need<InputField>().Set("Hello");
        ReplyTo(route, code);
        TapAndWait(button);
        if (!field) Tap("ok");
        ReplyTo("ClubDashboard", ClubDashboardResponse{mine});
        Run(1);
        EXPECT_FALSE(IsOpen(window));
        EXPECT_FALSE(IsSeen("manage"));
    }
}

}
