// Makers' tools against the server that they are made for.
#include "engine/canvas/Text.h"
#include "game/core/settings/Makers.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/net/Session.h"
#include "game/play/match/NewMatchPlay.h"
#include "tests/game/play/PlayTest.h"

#include <thread>

using namespace engine;
using namespace game;
using namespace testing;

namespace {

class RealServerTest : public PlayTest {
protected:
    RealServerTest() { Makers::areShown = true; }
    ~RealServerTest() override {
        Makers::areShown = false;
        Session::encrypt = true;
    }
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

// Or what it has opened is closed again.
TEST_F(RealServerTest, TheNextStartCountsTheSameMatches) {
    const auto counted = [] { return Player().matchCount; }; // a new one at each start
    for (const int rounds : {1, 3}) { // the first one doesn't count
        UntilShown(EWindow::MainPage);
        const int before = counted();
        Module<MatchInfoKeeper>::Instance()->InitializeMatch(
            EMatchType::Solo, {}, 0, Module<EquipDataKeeper>::Instance()->useEquipBallList);
        UIManager::Instance().ShowWindow(EWindow::MatchSearch);
        const auto plays = [&] {
            return NewMatchPlay::Current() && NewMatchPlay::Current()->currentRound >= rounds;
        };
        for (int i = 0; i < 20000 && !plays(); i++) {
            TouchInMatch();
            Frames(1);
            std::this_thread::sleep_for(std::chrono::microseconds(20)); // partners think on a thread
        }
        ASSERT_TRUE(plays());
        Frames(50);
        ASSERT_TRUE(NewMatchPlay::Current()->Leave());
        Until([] { return Shown() == EWindow::MatchResult; });
        const int after = counted();
        EXPECT_EQ(after, before + (rounds > 1));
        GameFramework::ReloadGame();
        Until([] { return GameFramework::IsLoginSuccess; });
        EXPECT_EQ(counted(), after);
    }
}

TEST_F(RealServerTest, MatchesArePlayedWithReadableFramesToo) {
    UntilShown(EWindow::MainPage);
    Session::encrypt = false;
    Module<MatchInfoKeeper>::Instance()->InitializeMatch(
        EMatchType::Solo, {}, 0, Module<EquipDataKeeper>::Instance()->useEquipBallList);
    UIManager::Instance().ShowWindow(EWindow::MatchSearch);
    const auto play = [] { return NewMatchPlay::Current(); };
    for (int i = 0; i < 4000 && !(play() && play()->currentThrow == 2); i++) {
        TouchInMatch();
        Frames(1);
        std::this_thread::sleep_for(std::chrono::microseconds(20)); // partners think on a thread
    }
    ASSERT_TRUE(play());
    EXPECT_EQ(play()->currentThrow, 2) << "somebody's throw has been heard of";
}
