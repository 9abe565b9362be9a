#include "common/records/ProfileRecords.h"
#include "engine/canvas/InputField.h"
#include "engine/platform/Input.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "tests/game/ui/framework/GameWindowTest.h"

#include <gmock/gmock.h>

using namespace engine;

namespace game {

using ProfileWindowTest = GameWindowTest;

TEST_F(ProfileWindowTest, LetsPlayersChooseTheirName) {
    Module<UserInfoKeeper>::Instance()->guestName = "Guest 4423";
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
    EXPECT_EQ(Find("nameField").Need<InputField>().Value(), "游客4423") << "another name than on the profile";
    Input::PressKey({Key::Enter});
    Run(0.5);
    EXPECT_EQ(Module<UserInfoKeeper>::Instance()->guestName, "Guest 4423") << "it was left as it is";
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
    Find("nameField").Need<InputField>().Set("Ada");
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
    Find("nameField").Need<InputField>().Set("Max");
    Tap("close");
    Run(1);
    EXPECT_FALSE(ui->GetPopupWindow(EWindow::Profile));
    UserInfoKeeper& player = *Module<UserInfoKeeper>::Instance();
    EXPECT_EQ(player.guestName, "Maximiliana Wo") << "closed while writing";
    player.BindFacebookId("7");
    EXPECT_EQ(player.displayName(), "Maximiliana Wo") << "until the network tells another one";
}

}
