/*
 * Opens the profile and the windows for nation and picture against prepared server replies, then
 * checks what is seen, what was sent and what the player's data holds. Replies are set before the
 * step that asks for them, since a profile opened without data may ask for the career at once. A
 * name goes from the field through a local check to the server, and comes back into the player's
 * data or as a tip. How writing ends decides whether the name is kept, so most naming tests differ
 * in just that step.
 */
#include "common/records/FriendRecords.h"
#include "common/records/ProfileRecords.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/InputField.h"
#include "engine/platform/Input.h"
#include "game/core/settings/Preferences.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/makers/services/TestStore.h"
#include "game/ui/openings/ProfileWindowData.h"
#include "tests/game/ui/framework/GameWindowTest.h"

#include <gmock/gmock.h>

using namespace engine;

namespace game {

namespace {

// What the profile shows of its player.
class ProfileTest : public GameWindowTest {
protected:
    // Used when a test lets the window ask for the career itself. The 2500 and 56.5 come back as
    // "2,500" and "56.50%" in the test of the one minute, so they change together.
    ProfileTest() { ReplyTo("UserCareerInfo", CareerData{.coinCost = 2500, .winRatio = 56.5f}); }
    void Show(const std::string& userId) {
        ViewPlayerInfoResponse player{.playerInfo = PlayerInfo{.name = "Ann", .userId = userId}};
        Open(EWindow::Profile, ShowOption::Data(ProfileWindowData{player}));
    }
};

TEST_F(ProfileTest, OffersWhatFitsThePlayer) {
    // The first list holds who is a friend already, the second who waits for an answer. Ids 5 and
    // 6 in the cases below lean on this.
    Friends().SetFriendList({{.name = "Ann", .userId = "5"}}, {{.name = "Ben", .userId = "6"}}, 50);
    Player().userId = "1";
    // The player is 1, so the ids stand for the player, a friend, someone who waits for an answer,
    // and a stranger in neither list. No row expects more than one of the three controls, and the
    // friend gets none of them.
    const struct {
        const char* player;
        bool chooses, adds, answers;
    } cases[] = {{"1", true, false, false},
                 {"5", false, false, false},
                 {"6", false, false, true},
                 {"9", false, true, false}};
    for (const auto& [player, chooses, adds, answers] : cases) {
        SCOPED_TRACE(player);
        Show(player);
        EXPECT_EQ(IsSeen("chooseAvatar"), chooses);
        EXPECT_EQ(IsSeen("add"), adds);
        EXPECT_EQ(IsSeen("accept"), answers);
    }
    // Show hands over a response, and even the player's own id then sends no request. That
    // response has no career, which is why the wins are a dash and not a zero.
    EXPECT_EQ(TimesAsked("UserCareerInfo"), 0);
    EXPECT_EQ(TextOf("wins/value"), "-");
    ViewPlayerInfoResponse own{.playerInfo = PlayerInfo{.name = "Me", .userId = "1"},
                               .careerData = CareerData{.soloWin = 12}};
    Open(EWindow::Profile, ShowOption::Data(ProfileWindowData{own}));
    EXPECT_EQ(TextOf("wins/value"), "12") << "from the ranking";
}

TEST_F(ProfileTest, ExplainsBalls) {
    Open(EWindow::Profile);
    TapAndWait(FindText("Pebble"));
    EXPECT_TRUE(FindText("Pebble: Heavy balls push on through the pins: more strikes.").IsActive());
}

TEST_F(ProfileTest, AsksForTheOwnCareerOnceAMinute) {
    // The openings come about 0, 1 and 51 seconds after the first, so one answer serves all three.
    // After the last pause 61 seconds are gone and the fourth opening asks anew. Any time that
    // Back takes is added, so the third opening must stay under 60.
    for (double pause : {1., 50., 10.}) {
        Open(EWindow::Profile);
        Run(pause);
        Back();
    }
    EXPECT_EQ(TimesAsked("UserCareerInfo"), 1);
    Open(EWindow::Profile);
    Run(1);
    EXPECT_EQ(TimesAsked("UserCareerInfo"), 2);
    EXPECT_EQ(TextOf("winRate/value"), "56.50%");
    EXPECT_EQ(TextOf("coins/value"), "2,500");
}

// A guest opens their profile, where they may write another name.
class PlayersNameTest : public GameWindowTest {
protected:
    // The name and both replies must be there before Open, because the profile shows the name and
    // asks for the career as it opens.
    PlayersNameTest() {
        Player().guestName = "Guest 4423";
        ReplyTo("UserCareerInfo", CareerData{});
        ReplyTo("UserUpdateName", EmptyResponse{});
        Open(EWindow::Profile);
        Run(0.5);
    }
    // Leaves the field open with the name not yet taken over, so that a test can choose the
    // ending: EndWriting, the Back key, the close button or ClosePopups.
    void BeginToWrite(const std::string& name) {
        Tap("rename");
        Write("nameField", name);
    }
    // Ends the edit on the field itself, without a key, then gives the answer to the renaming half
    // a second to arrive.
    void EndWriting() {
        Find("nameField").Need<InputField>().EndEdit();
        Run(0.5);
    }
};

TEST_F(PlayersNameTest, StaysWhenItIsOnlyLookedAtInAnotherLanguage) {
    // The field offers the guest name in the words of this language. Enter without a change must
    // not store that translation, or a mere look would rename the player.
    Preferences::defaultLanguage = "Chinese";
    Tap("rename");
    EXPECT_EQ(Written("nameField"), "游客4423") << "another name than on the profile";
    Input::PressKey({Key::Enter});
    Run(0.5);
    EXPECT_EQ(Player().guestName, "Guest 4423") << "it was left as it is";
}

TEST_F(PlayersNameTest, IsWhatWasWrittenIfThatIsAllowed) {
    BeginToWrite("Keiko T.");
    EndWriting();
    const std::string hidden = Module<GameResManager>::Instance()->SentiWords().at(0);
    // Two blanks count as no name, and the other one comes from the game's own word list. After
    // either, the profile still has the last name that was accepted.
    for (const auto& [name, why] : {std::pair<std::string, const char*>{"  ", "Please enter a name."},
                                    {hidden, "That name has words that aren't shown here."}}) {
        BeginToWrite(name);
        EndWriting();
        EXPECT_THAT(Tip(), testing::StartsWith(why));
        EXPECT_EQ(TextOf("name"), "Keiko T.");
    }
    BeginToWrite("Ada");
    Input::PressKey({Key::Back});
    Run(0.5);
    EXPECT_EQ(TextOf("name"), "Keiko T.") << "given up";
    Tap("rename");
    // Typing replaces the old name rather than adding to it. Of these 25 characters 14 fit:
    // "Maximiliana " takes 12, and "Wo" the last two.
    Input::Type("Maximiliana Wolfeschlegel");
    Run(0.1);
    EndWriting();
    EXPECT_EQ(TextOf("name"), "Maximiliana Wo") << "no more can be written";
}

TEST_F(PlayersNameTest, IsKeptByWhoeverClosesTheProfileThemselves) {
    BeginToWrite("Max");
    TapAndWait("close");
    EXPECT_FALSE(IsOpen(EWindow::Profile));
    EXPECT_EQ(Player().guestName, "Max") << "there is no other button";
    Open(EWindow::Profile);
    BeginToWrite("Maxim");
    // Closed from outside, the window drops "Maxim", while the close button above kept "Max".
    ClosePopups(); // for a match
    EXPECT_EQ(Player().guestName, "Max") << "half written";
    Player().BindFacebookId("7");
    EXPECT_EQ(Player().displayName(), "Max") << "until the network tells another one";
}

using ProfileWindowTest = GameWindowTest;

TEST_F(ProfileWindowTest, WhoClosesItHearsWhatIsWrongWithTheNewName) {
    Player().guestName = "Ada";
    ReplyTo("UserCareerInfo", CareerData{});
    // The server would refuse whatever name it gets. So the missing tip for the unchanged "Ada"
    // shows that no refusal came for it, and the other wording for the hidden word shows that it
    // was stopped by the word list. Only "The makers" brings up the server's reason.
    ReplyTo("UserUpdateName", EErrorCode::ClubNameRepeat);
    const std::string hidden = Module<GameResManager>::Instance()->SentiWords().at(0);
    for (const auto& [name, why] : {std::pair<std::string, const char*>{"Ada", ""},
                                    {hidden, "That name has words that aren't shown here."},
                                    {"The makers", "This name is taken or reserved."}}) {
        SCOPED_TRACE(name);
        Open(EWindow::Profile);
        Tap("rename");
        Write("nameField", name);
        TapAndWait("close");
        EXPECT_THAT(Tip(), testing::StartsWith(why));
        // StartsWith("") accepts any tip, so this line is what proves that the unchanged name
        // brings none.
        EXPECT_EQ(Tip().empty(), *why == 0);
        EXPECT_EQ(Player().guestName, "Ada");
        // Gives the tip time to go, so that the next round doesn't read this one's.
        Run(5);
    }
}

// Such as a newcomer whose machine names no country.
TEST_F(ProfileWindowTest, TellsWhoHasNoFlagToTapOne) {
    Player().ChangeNation(0);
    Open(EWindow::ChooseNation);
    EXPECT_EQ(TextOf("name"), "Tap your flag.");
    TapAndWait("Nation", 0.1);
    EXPECT_NE(TextOf("name"), "Tap your flag.");
}

TEST_F(ProfileWindowTest, ASecondTapOnDeclineAsksNobodyToBeAFriend) {
    int guests = 0;
    // Each call makes a guest with a new id, so nothing done to the last one carries over. The
    // waiting list is the keeper's own, taken by reference: with `asks` it holds just this guest,
    // otherwise it is emptied.
    const auto open = [&](bool asks) {
        const PlayerInfo guest{.name = "Cleo", .userId = std::to_string(++guests)};
        auto& waiting = Friends().requestPlayerList;
        waiting.assign(asks ? 1 : 0, guest);
        ClosePopups();
        ui->ShowPopupWindow(EWindow::Profile, ShowOption::Data(ProfileWindowData{{.playerInfo = guest}}));
    };
    // Counts from zero, as `received` is cleared first. Run gets a tenth of a second less than the
    // pause, so 0.3 means 0.2 after the first Tap has returned.
    const auto countTaps = [&](Vec2 place, double pause) { // that were heard
        received.clear();
        Tap(place);
        Run(pause - 0.1);
        TapAndWait(place, 0.5);
        return TimesAsked("FriendOperation");
    };
    ReplyTo("FriendOperation", FriendOperationResponse{});
    Vec2 place;
    // One request is the decline alone, two mean that the second tap was heard as well. The limit
    // lies between 0.8 and 1 second.
    for (const auto& [pause, heard] : {std::pair(0.3, 1), {0.5, 1}, {0.8, 1}, {1., 2}}) {
        open(true);
        Run(3);
        // Kept outside the loop, since the last check taps the same spot when there is no button
        // to decline.
        place = MiddleOf(Find("refuse"));
        EXPECT_EQ(countTaps(place, pause), heard) << pause;
    }
    open(false);
    EXPECT_EQ(countTaps(place, 0.5), 1) << "nobody was declined";
}

TEST_F(ProfileWindowTest, PicturesAreChosenFromTheProfile) {
    TestStore::Use();
    Open(EWindow::ChooseAvatar);
    const auto cells = Find("list").AllInChildren<Button>(false);
    // Nothing is chosen yet, so this tap must send nothing. Together with the subscribers' picture
    // after it, that is why `received` is still empty below.
    Tap("change");
    TapAndWait(cells.at(0)->Owner()); // for subscribers
    TapAndWait("change");
    EXPECT_TRUE(received.empty());
    // The new picture is the 4 from this answer, not the place of the tapped cell, which is 6.
    ReplyTo("UserUpdateHeadPic", ChangeAvatarResponse{4});
    TapAndWait(cells.at(6)->Owner());
    TapAndWait("change");
    EXPECT_EQ(received.size(), 1u);
    EXPECT_EQ(Player().avatarId, 4);
    EXPECT_FALSE(Find("change").Need<Button>().IsInteractable());
}

}

}
