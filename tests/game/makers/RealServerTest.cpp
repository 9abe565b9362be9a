// Makers' tools against the server that they are made for.
#include "game/core/settings/Makers.h"
#include "game/net/Session.h"
#include "game/play/match/NewMatchPlay.h"
#include "tests/game/core/ChangedValue.h"
#include "tests/game/play/PlayTest.h"

#include <thread>

using namespace engine;
using namespace game;
using namespace testing;

namespace {

class RealServerTest : public PlayTest {
protected:
    // Searches a match from the lobby, and plays until it has come so far.
    void PlayMatchUntil(const std::function<bool(const NewMatchPlay&)>& isReached) {
        Match().InitializeMatch(EMatchType::Solo, {}, 0, Equipment().useEquipBallList);
        UIManager::Instance().ShowWindow(EWindow::MatchSearch);
        const auto isThere = [&] { return NewMatchPlay::Current() && isReached(*NewMatchPlay::Current()); };
        for (int i = 0; i < 20000 && !isThere(); i++) {
            TouchInMatch();
            Frames(1);
            std::this_thread::sleep_for(std::chrono::microseconds(20)); // partners think on a thread
        }
        ASSERT_TRUE(isThere());
    }

    const ChangedValue<bool> areMakersShown{Makers::areShown, true};
};

}

TEST_F(RealServerTest, SingleRequestsLeaveTheMakerSignedIn) {
    UntilShown(EWindow::MainPage);
    UIManager::Instance().ShowWindow(EWindow::TestMessage);
    const Text& reply = Find("reply").Need<Text>();
    const auto expectReply = [&](const std::string& to) {
        Until([&] { return reply.Shown().starts_with(to + ": None"); });
    };
    expectReply("TestLogin");
    Frames(40 * 50); // some heartbeats
    ASSERT_EQ(Shown(), EWindow::TestMessage);
    EXPECT_TRUE(GameFramework::IsLoginSuccess);
    Press("GetMail");
    expectReply("GetMail");
}

// A lower count would close features that matches have opened.
TEST_F(RealServerTest, TheNextStartCountsTheSameMatches) {
    for (const int rounds : {1, 3}) { // the first one doesn't count
        UntilShown(EWindow::MainPage);
        const int before = Player().matchCount;
        PlayMatchUntil([&](const NewMatchPlay& play) { return play.currentRound >= rounds; });
        ASSERT_TRUE(NewMatchPlay::Current());
        Frames(50);
        ASSERT_TRUE(NewMatchPlay::Current()->Leave());
        Until([] { return Shown() == EWindow::MatchResult; });
        const int after = Player().matchCount;
        EXPECT_EQ(after, before + (rounds > 1));
        SignInAnew();
        EXPECT_EQ(Player().matchCount, after);
    }
}

TEST_F(RealServerTest, MatchesArePlayedWithReadableFramesToo) {
    UntilShown(EWindow::MainPage);
    const ChangedValue encrypt(Session::encrypt, false);
    // Somebody's throw has been heard of.
    PlayMatchUntil([](const NewMatchPlay& play) { return play.currentThrow == 2; });
}
