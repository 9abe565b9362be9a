#include "game/core/service/Module.h"
#include "game/core/settings/Preferences.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/InviteManager.h"
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

using SettingWindowTest = GameWindowTest;

TEST_F(SettingWindowTest, SwitchesSoundOffAndOn) {
    Open(EWindow::Setting);
    Tap("sound/switch");
    EXPECT_EQ(Preferences::soundVolume, 0);
    Tap("sound/switch");
    EXPECT_EQ(Preferences::soundVolume, 1);
    EXPECT_EQ(Preferences::musicVolume, 1);
}

TEST_F(SettingWindowTest, TakesOneInviteCode) {
    Open(EWindow::Setting);
    Tap("send");
    Run(0.5);
    EXPECT_EQ(Tip(), "Please enter a code.");
    EXPECT_TRUE(received.empty());

    ReplyTo("InviteFriend", EErrorCode::InviteCodeSelf);
    Type("friendsCode", " AB12😀 ");
    Tap("send");
    Run(1);
    EXPECT_EQ(Tip(), "That's your own code.");
    ASSERT_EQ(received.size(), 1u);
    EXPECT_NE(received[0].json.find("[\"AB12\"]"), std::string::npos) << received[0].json;

    const float before = Find("sheet").rect->Size().y;
    ReplyTo("InviteFriend", InviteFriendResponse{});
    Tap("send");
    Run(3);
    EXPECT_FALSE(IsSeen("enterCode"));
    EXPECT_TRUE(IsSeen("ownCode"));
    EXPECT_LT(Find("sheet").rect->Size().y, before);
}

TEST_F(SettingWindowTest, OffersToSignInOrOut) {
    Open(EWindow::Setting);
    EXPECT_EQ(TextOf("facebook"), "Sign in with Facebook");
    EXPECT_FALSE(IsSeen("apple"));
    for (const char* button : {"facebook", "rate"}) {
        Tap(button);
        Run(0.5);
        EXPECT_EQ(Tip(), "This isn't available here.") << button;
        Run(4);
    }
    Module<UserInfoKeeper>::Instance()->loginType = ELoginType::Facebook;
    Open(EWindow::Setting);
    EXPECT_EQ(TextOf("facebook"), "Sign out of Facebook");
}

}
