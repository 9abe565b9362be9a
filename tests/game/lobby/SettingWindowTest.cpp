#include "common/records/InviteRecords.h"
#include "engine/canvas/Canvas.h"
#include "game/core/providers/NativeServices.h"
#include "game/core/settings/Preferences.h"
#include "game/core/settings/WebAddresses.h"
#include "game/makers/services/TestSocialNetwork.h"
#include "tests/game/core/ChangedValue.h"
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

TEST_F(SettingWindowTest, SwitchesCanBePushed) {
    Open(EWindow::Setting);
    const engine::Object& knob = Find("sound/switch/knob");
    const auto push = [&](float way) -> float {
        const engine::Vec2 from = engine::Canvas::Main().ToScreen(knob.Position());
        Drag(from, from + engine::Vec2{way, 0});
        return Preferences::soundVolume;
    };
    EXPECT_EQ(push(50), 1) << "it is there";
    EXPECT_EQ(push(-50), 0);
    EXPECT_EQ(push(-50), 0);
    EXPECT_EQ(push(50), 1);
}

TEST_F(SettingWindowTest, TakesOneInviteCode) {
    Open(EWindow::Setting);
    TapAndWait("send", 0.5);
    EXPECT_EQ(Tip(), "Please enter a code.");
    EXPECT_TRUE(received.empty());

    ReplyTo("InviteFriend", EErrorCode::InviteCodeSelf);
    for (const char* typed : {" AB12😀 ", "“AB12”", "My invite code: AB12.", "ＡＢ１２"}) {
        received.clear();
        Write("friendsCode", "");
        Type("friendsCode", typed);
        TapAndWait("send");
        EXPECT_EQ(Tip(), "That's your own code.");
        ASSERT_EQ(received.size(), 1u);
        EXPECT_NE(received[0].json.find("[\"AB12\"]"), std::string::npos) << received[0].json;
    }

    const float before = Find("sheet").rect->Size().y;
    ReplyTo("InviteFriend", InviteFriendResponse{});
    TapAndWait("send", 3);
    EXPECT_FALSE(IsSeen("enterCode"));
    EXPECT_TRUE(IsSeen("ownCode"));
    EXPECT_LT(Find("sheet").rect->Size().y, before);
}

TEST_F(SettingWindowTest, OffersOnlyPlacesThatCanBeReached) {
    const std::string places[] = {"rate", "page", "share", "facebook", "apple"};
    Open(EWindow::Setting);
    for (const auto& place : places) EXPECT_FALSE(IsSeen(place)) << place;
    const float alone = Find("contact").rect->Size().x;

    struct Phone final : NativeServices {
        bool HasStorePage() const override { return true; }
    };
    NativeServices::Provide(std::make_unique<Phone>());
    SocialNetwork::Provide(std::make_unique<TestSocialNetwork>("Ada"));
    const ChangedValue page(WebAddresses::gamePage, "https://lanecrest.example");
    const ChangedValue link(WebAddresses::deepLink, "https://lanecrest.example");
    Open(EWindow::Setting);
    for (const auto& place : places) EXPECT_EQ(IsSeen(place), place != "apple") << place;
    EXPECT_LT(Find("contact").rect->Size().x, alone);
    EXPECT_EQ(TextOf("facebook"), "Sign in with Facebook");
    Player().loginType = ELoginType::Facebook;
    Open(EWindow::Setting);
    EXPECT_EQ(TextOf("facebook"), "Sign out of Facebook");
}

}
