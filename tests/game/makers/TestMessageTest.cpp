// The window in which makers send single requests.
#include "game/data/GameDataHub.h"
#include "tests/game/makers/MakersTest.h"
#include "tools/stage/Hands.h"

#include <thread>

using namespace testing;

namespace game {

class TestMessageTest : public MakersTest {
protected:
    void OpenBeforeAnySignIn() {
        ReplyTo("UserLogin", EErrorCode::ServerInnerError);
        Module<GameDataHub>::Destroy();
        Module<GameDataHub>::Create();
        Open(EWindow::TestMessage);
        for (int i = 0; i < 1000 && received.empty(); i++) { // the tables are read on a thread
            std::this_thread::sleep_for(std::chrono::milliseconds(5));
            Run(0);
        }
        EXPECT_TRUE(Tables().GlobalConfig());
        ASSERT_FALSE(received.empty());
        EXPECT_EQ(received.back().route, "UserLogin");
    }
    void Press(const char* button) {
        ScrollTo(Find(button));
        Run(0.5); // until the list rests
        TapAndWait(button);
    }
};

TEST_F(TestMessageTest, SendsSingleRequestsAndShowsTheAnswer) {
    struct Case {
        const char *button, *first, *second, *route, *sent;
    };
    ASSERT_NO_FATAL_FAILURE(OpenBeforeAnySignIn());
    for (const Case& each : {Case{"ReadMail", "a,, b", "", "InboxReadEmail", R"(["a",""," b"])"},
                             Case{"LockEquip", "x", "", "EquipmentLock", R"("lockEquip":true)"},
                             Case{"LockEquip", "x", " ", "EquipmentLock", R"("lockEquip":false)"},
                             Case{"ChangeAvatar", "12", "", "UserUpdateHeadPic", "12"}}) {
        ReplyTo(each.route, EErrorCode::ServerInnerError);
        Write("input1", each.first);
        Write("input2", each.second);
        Press(each.button);
        EXPECT_EQ(received.back().route, each.route);
        EXPECT_THAT(received.back().json, HasSubstr(each.sent));
        EXPECT_THAT(TextOf("reply"), AllOf(HasSubstr(each.button), HasSubstr("ServerInnerError")));
    }
    const std::size_t count = received.size();
    Press("TestReply");
    EXPECT_THAT(TextOf("reply"), AllOf(HasSubstr("None"), HasSubstr("\"num\": 100")));
    Write("input1", "twelve");
    Press("ChangeAvatar");
    EXPECT_EQ(received.size(), count) << "it needs a number";
    EXPECT_THAT(TextOf("reply"), HasSubstr("no number"));
}

}
