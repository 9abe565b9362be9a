/*
 * Asks the shared AvatarCacher for pictures and notes who is answered, and when: within the call
 * for one of the game's own, later for an address that can't be reached, not at all once Clear has
 * run. The answers are gathered in one string, which shows their order and number.
 */
#include "game/data/AvatarCacher.h"

#include "WindowTest.h"
#include "tests/engine/base/WaitUntil.h"

using namespace engine;

namespace game {

class AvatarCacherTest : public WindowTest {
protected:
    // The cacher outlives this fixture, which its pending callbacks point to, so they are dropped
    // before `answers` is gone.
    ~AvatarCacherTest() override { avatars.Clear(); }

    static constexpr const char* kNowhere = "http://127.0.0.1:1/picture.png";

    void AskFor(const char* user, int avatarId, const char* url) {
        avatars.GetPlayerAvatar(user, "", avatarId, url,
                                [this](const std::string& userId, const AvatarPicture& picture) {
                                    answers += picture.sprite ? userId + " " : "? ";
                                });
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
    EXPECT_TRUE(WaitUntil([&] { return answers.size() >= both.size(); }));
    EXPECT_EQ(answers, both);
}

TEST_F(AvatarCacherTest, NobodyIsAnsweredAfterAClear) {
    AskFor("gone", 0, kNowhere);
    avatars.Clear();
    // A failed request would be answered through posted work, so that is run for at least 50 ms.
    for (int milliseconds = 0; milliseconds < 50; milliseconds++) {
        MainThread::RunPosted();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_EQ(answers, "");
}

}
