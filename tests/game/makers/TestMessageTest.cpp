#include "engine/canvas/Button.h"
#include "engine/canvas/InputField.h"
#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
#include "tests/game/makers/MakersTest.h"
#include "tools/stage/Hands.h"

#include <thread>

using namespace testing;

namespace game {

TEST_F(MakersTest, SendsSingleRequestsAndShowsTheAnswer) {
    struct Case {
        const char *button, *first, *second, *route, *sent;
    };
    const auto press = [&](const char* button) {
        ScrollTo(Find(button));
        Run(0.5); // until the list rests
        Tap(button);
    };
    ReplyTo("UserLogin", EErrorCode::ServerInnerError);
    Module<GameDataHub>::Destroy(); // before anybody has signed in
    Module<GameDataHub>::Create();
    Open(EWindow::TestMessage);
    for (int i = 0; i < 1000 && received.empty(); i++) {
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        Run(0);
    }
    EXPECT_TRUE(Tables().GlobalConfig());
    ASSERT_FALSE(received.empty());
    EXPECT_EQ(received.back().route, "UserLogin");
    for (const Case& each : {Case{"ReadMail", "a,, b", "", "InboxReadEmail", R"(["a",""," b"])"},
                             Case{"LockEquip", "x", "", "EquipmentLock", R"("lockEquip":true)"},
                             Case{"LockEquip", "x", " ", "EquipmentLock", R"("lockEquip":false)"},
                             Case{"ChangeAvatar", "12", "", "UserUpdateHeadPic", "12"}}) {
        ReplyTo(each.route, EErrorCode::ServerInnerError);
        Find("input1").Need<engine::InputField>().Set(each.first);
        Find("input2").Need<engine::InputField>().Set(each.second);
        press(each.button);
        Run(1);
        EXPECT_EQ(received.back().route, each.route);
        EXPECT_THAT(received.back().json, HasSubstr(each.sent));
        EXPECT_THAT(TextOf("reply"), AllOf(HasSubstr(each.button), HasSubstr("ServerInnerError")));
    }
    const std::size_t count = received.size();
    press("TestReply");
    EXPECT_THAT(TextOf("reply"), AllOf(HasSubstr("None"), HasSubstr("\"num\": 100")));
    Find("input1").Need<engine::InputField>().Set("twelve");
    press("ChangeAvatar");
    Run(1);
    EXPECT_EQ(received.size(), count);
    EXPECT_THAT(TextOf("reply"), HasSubstr("no number"));
}

}
