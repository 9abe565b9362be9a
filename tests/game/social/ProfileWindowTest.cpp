#include "common/records/FriendRecords.h"
#include "common/records/ProfileRecords.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/InputField.h"
#include "engine/platform/Input.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/makers/services/TestStore.h"
#include "game/ui/openings/ProfileWindowData.h"
#include "tests/game/ui/framework/GameWindowTest.h"

#include <gmock/gmock.h>

using namespace engine;

namespace game {

using ProfileWindowTest = GameWindowTest;

TEST_F(ProfileWindowTest, LetsPlayersChooseTheirName) {
    Player().guestName = "Guest 4423";
    ReplyTo("UserCareerInfo", CareerData{});
    ReplyTo("UserUpdateName", EmptyResponse{});
    Open(EWindow::Profile);
    Run(0.5);
    const auto write = [&](const char* name) {
        Tap("rename");
        auto& field = Find("nameField").Need<InputField>();
        field.Set(name);
        field.EndEdit();
        Run(0.5);
    };
    Preferences::defaultLanguage = "Chinese";
    Tap("rename");
    EXPECT_EQ(Written("nameField"), "游客4423") << "another name than on the profile";
    Input::PressKey({Key::Enter});
    Run(0.5);
    EXPECT_EQ(Player().guestName, "Guest 4423") << "it was left as it is";
    Preferences::defaultLanguage = "English";
    write("Keiko T.");
    const std::string hidden = Module<GameResManager>::Instance()->SentiWords().at(0);
    for (const auto& [name, why] : {std::pair<std::string, const char*>{"  ", "Please enter a name."},
                                    {hidden, "That name has words that aren't shown here."}}) {
        write(name.c_str());
        EXPECT_THAT(Tip(), testing::StartsWith(why));
        EXPECT_EQ(TextOf("name"), "Keiko T.");
    }
    Tap("rename");
    Write("nameField", "Ada");
    Input::PressKey({Key::Back});
    Run(0.5);
    EXPECT_EQ(TextOf("name"), "Keiko T.") << "given up";
    Tap("rename");
    Input::Type("Maximiliana Wolfeschlegel");
    Run(0.1);
    Find("nameField").Need<InputField>().EndEdit();
    Run(0.5);
    EXPECT_EQ(TextOf("name"), "Maximiliana Wo") << "no more can be written";
    Tap("rename");
    Write("nameField", "Max");
    TapAndWait("close");
    EXPECT_FALSE(IsOpen(EWindow::Profile));
    UserInfoKeeper& player = *Module<UserInfoKeeper>::Instance();
    EXPECT_EQ(player.guestName, "Max") << "there is no other button";
    Open(EWindow::Profile);
    Tap("rename");
    Write("nameField", "Maxim");
    ui->CloseAllPopupWindow(); // for a match
    Run(1);
    EXPECT_EQ(player.guestName, "Max") << "half written";
    player.BindFacebookId("7");
    EXPECT_EQ(player.displayName(), "Max") << "until the network tells another one";
}

TEST_F(ProfileWindowTest, WhoClosesItHearsWhatIsWrongWithTheNewName) {
    UserInfoKeeper& player = *Module<UserInfoKeeper>::Instance();
    player.guestName = "Ada";
    ReplyTo("UserCareerInfo", CareerData{});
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
        EXPECT_EQ(Tip().empty(), *why == 0);
        EXPECT_EQ(player.guestName, "Ada");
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
    const auto open = [&](bool asks) {
        const PlayerInfo guest{.name = "Cleo", .userId = std::to_string(++guests)};
        auto& waiting = Module<FriendDataKeeper>::Instance()->requestPlayerList;
        waiting.assign(asks ? 1 : 0, guest);
        ClosePopups();
        ui->ShowPopupWindow(EWindow::Profile, ShowOption::Data(ProfileWindowData{{.playerInfo = guest}}));
    };
    const auto countTaps = [&](Vec2 place, double pause) { // that were heard
        received.clear();
        Tap(place);
        Run(pause - 0.1);
        TapAndWait(place, 0.5);
        return TimesAsked("FriendOperation");
    };
    ReplyTo("FriendOperation", FriendOperationResponse{});
    Vec2 place;
    for (const auto& [pause, heard] : {std::pair(0.3, 1), {0.5, 1}, {0.8, 1}, {1., 2}}) {
        open(true);
        Run(3);
        place = MiddleOf(Find("refuse"));
        EXPECT_EQ(countTaps(place, pause), heard) << pause;
    }
    open(false);
    EXPECT_EQ(countTaps(place, 0.5), 1) << "nobody was declined";
}

TEST_F(ProfileWindowTest, PicturesAreChosenFromTheProfile) {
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
