#include "game/data/AvatarCacher.h"

#include "WindowTest.h"
#include "engine/base/MainThread.h"

using namespace engine;

namespace game {

class AvatarCacherTest : public WindowTest {
protected:
    ~AvatarCacherTest() override { avatars.Clear(); }

    static constexpr const char* kNowhere = "http://127.0.0.1:1/picture.png";

    void AskFor(const char* user, int avatarId, const char* url) {
        avatars.GetPlayerAvatar(user, "", avatarId, url,
                                [this](const std::string& userId, const AvatarPicture& picture) {
                                    answers += picture.sprite ? userId + " " : "? ";
                                });
    }
    // Pictures come from another thread.
    static void WaitFor(int milliseconds, const std::function<bool()>& isOver) {
        for (int i = 0; i < milliseconds && !isOver(); i++) {
            MainThread::RunPosted();
            usleep(1000);
        }
    }

    AvatarCacher& avatars = AvatarCacher::Instance();
    std::string answers; // the users whose picture has come
};

TEST_F(AvatarCacherTest, APictureOfTheGameIsThereAtOnce) {
    AskFor("own", 5, "");
    EXPECT_EQ(answers, "own ");
}

TEST_F(AvatarCacherTest, WhoeverAskedForAPictureThatIsNowhereGetsTheDefaultOne) {
    AskFor("other", 0, kNowhere);
    AskFor("other", 0, kNowhere);
    EXPECT_EQ(answers, "");
    const std::string both = "other other ";
    WaitFor(2000, [&] { return answers.size() >= both.size(); });
    EXPECT_EQ(answers, both);
}

TEST_F(AvatarCacherTest, NobodyIsAnsweredAfterAClear) {
    AskFor("gone", 0, kNowhere);
    avatars.Clear();
    WaitFor(50, [] { return false; });
    EXPECT_EQ(answers, "");
}

}
