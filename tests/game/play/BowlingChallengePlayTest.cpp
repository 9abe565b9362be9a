// The daily challenge in the whole game, without a picture.
#include "game/play/BowlingChallengePlay.h"
#include "engine/platform/Program.h"
#include "game/data/managers/BowlingChallengeManager.h"
#include "game/lobby/ModeCard.h"
#include "game/makers/services/TestStore.h"
#include "game/ui/framework/widgets/Carousel.h"
#include "tests/game/play/PlayTest.h"

using namespace engine;
using namespace game;

namespace {

class BowlingChallengePlayTest : public PlayTest {
protected:
    using PlayTest::PlayTest;

    static BowlingChallengePlay& Play() { return *Module<BowlingChallengePlay>::Instance(); }

    static void Enter() {
        ASSERT_TRUE(Challenge().TryPlayChallenge(false));
        UntilShown(EWindow::BowlingChallenge);
    }
    static void Start() {
        Press("start");
        Until([] { return Play().currentRound == 1; });
    }
    static void Bowl(int pins) {
        FellPins(pins);
        Frames(300); // as long as a throw takes
        Play().CheckThrowResult();
        Play().EndCurrentThrow();
    }
};

class ChallengeInAStoreTest : public BowlingChallengePlayTest {
protected:
    ChallengeInAStoreTest() : BowlingChallengePlayTest(StageServers::Outside::Everybody) {}
};

TEST_F(BowlingChallengePlayTest, PaysForOneThrowAndOffersTheNext) {
    Enter();
    const int tries = Challenge().GetRemainFreeCount();
    const auto cash = Player().cash;
    Start();
    EXPECT_EQ(Challenge().GetRemainFreeCount(), tries - 1);
    EXPECT_EQ(Lane().Pins().bowlingPins().size(), 10u);
    Bowl(10);
    UntilShown(EWindow::BowlingChallengeResult);
    const int won = Challenge().CurrentUseConfig().freeRewards[0].rewardItems[0].num;
    EXPECT_EQ(Player().cash, cash + won);
    Press("collect");
    CloseWhatCovers();
    UntilShown(EWindow::BowlingChallenge);
    Start();
    Bowl(0);
    UntilShown(EWindow::BowlingChallenge);
    EXPECT_EQ(Challenge().lastScore, 0);
}

TEST_F(BowlingChallengePlayTest, GivingUpLeadsBackAndOnlyCostsATryThatWasThrown) {
    Enter();
    const int tries = Challenge().GetRemainFreeCount();
    Start();
    PressBack();
    Press("exit");
    UntilShown(EWindow::BowlingChallenge);
    Frames(200);
    EXPECT_EQ(Play().currentRound, 0) << "nothing begins behind the window";
    EXPECT_EQ(Challenge().GetRemainFreeCount(), tries);
    Start();
    Frames(50);
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
    Frames(50);
    ThrowBall({270, 60}, 8);
    Frames(5);
    PressBack();
    Press("exit");
    AnswerWith("ok");
    UntilShown(EWindow::BowlingChallenge);
    EXPECT_EQ(Challenge().GetRemainFreeCount(), tries - 1);
    Press("start");
    Frames(20); // before the throw
    PressBack(200);
    EXPECT_EQ(Shown(), EWindow::ActivityBattle) << "a pause holds the start";
    Press("exit");
    UntilShown(EWindow::BowlingChallenge);
    Press("back");
    UntilShown(EWindow::MainPage);
    EXPECT_TRUE(IsGameState(EGameState::Running));
    EXPECT_FALSE(Module<BowlingChallengePlay>::Instance());
}

TEST_F(BowlingChallengePlayTest, ALostConnectionCostsNoRewardAndNoTry) {
    Enter();
    const int tries = Challenge().GetRemainFreeCount();
    servers->transport.SpoilNext("StartDailyChallenge", Spoil::Cut);
    Start();
    EXPECT_EQ(Challenge().GetRemainFreeCount(), tries - 1);
    const auto cash = Player().cash;
    servers->transport.isDown = true;
    Bowl(10);
    UntilAsked();
    servers->transport.isDown = false;
    AnswerWith("ok");
    UntilShown(EWindow::BowlingChallengeResult);
    EXPECT_GT(Player().cash, cash);
}

TEST_F(BowlingChallengePlayTest, WhoClosesTheGameLosesNoResult) {
    for (const bool isLost : {false, true}) {
        SCOPED_TRACE(isLost);
        Enter();
        Start();
        const auto cash = Player().cash;
        if (!isLost) servers->transport.SpoilNext("SettleDailyChallenge", Spoil::Delay, 2);
        servers->transport.isDown = isLost;
        Bowl(10);
        Frames(10);
        EXPECT_FALSE(GameFramework::MayQuit());
        if (isLost) {
            UntilAsked();
            EXPECT_FALSE(IsProgramQuitting());
            servers->transport.isDown = false;
            AnswerWith("ok"); // another try
        }
        Until(&IsProgramQuitting);
        EXPECT_GT(Player().cash, cash);
        QuitProgram(false);
        Play().Replay();
        Press("back");
        UntilShown(EWindow::MainPage);
    }
}

TEST_F(BowlingChallengePlayTest, HoweverTheGameEndsATryIsOnlyUsedByAThrow) {
    const int tries = Challenge().GetRemainFreeCount();
    for (int i = 0; i < 3; i++) {
        Enter();
        Start();
        Frames(600);
        SignInAnew();
        UntilShown(EWindow::MainPage);
        EXPECT_EQ(Challenge().GetRemainFreeCount(), tries) << i;
    }
}

TEST_F(BowlingChallengePlayTest, AStartWhoseRepliesWereLostIsStillPaid) {
    Enter();
    for (int i = 0; i < 5; i++) servers->transport.SpoilNext("StartDailyChallenge", Spoil::Cut);
    Press("start");
    Until([] { return Module<BowlingChallengePlay>::Instance() && Play().currentRound == 1; });
    Bowl(10);
    UntilShown(EWindow::BowlingChallengeResult);
}

TEST_F(BowlingChallengePlayTest, AResultThatIsRefusedLeadsBack) {
    Enter();
    Start();
    Challenge().currentMatchId += 7;
    Bowl(10);
    UntilAsked();
    AnswerWith("ok");
    UntilShown(EWindow::BowlingChallenge);
    Start();
}

TEST_F(BowlingChallengePlayTest, NoOfferOpensOverIt) {
    TestStore::Use();
    Bags().wasShown = false;
    Bags().SetNoviceBagData({{.uuid = "junior", .id = 47, .timeRemain = -1, .buyCount = 1}});
    ASSERT_TRUE(Bags().CheckOpenGiftBag());
    Enter();
    Frames(50);
    EXPECT_TRUE(IsInFront(EWindow::BowlingChallenge));
    Press("back");
    Until([] { return IsOpen(EWindow::GiftBag); }); // back in the lobby
    EXPECT_FALSE(Bags().CheckOpenGiftBag()) << "it has opened once";
}

TEST_F(BowlingChallengePlayTest, TheLobbyHoldsStillWhileItsLaneLoads) {
    constexpr std::size_t kCard = 3;
    UntilShown(EWindow::MainPage);
    CloseWhatCovers();
    Press(PartOf(Find("modes").AllInChildren<ModeCard>().at(kCard)->Owner(), "play"));
    EXPECT_TRUE(SeenControls().empty());
    UntilShown(EWindow::BowlingChallenge);
    Press("back");
    UntilShown(EWindow::MainPage);
}

TEST_F(ChallengeInAStoreTest, SellsFurtherTries) {
    Enter();
    while (Challenge().CanFreePlay()) {
        Start();
        Play().Replay();
        UntilShown(EWindow::BowlingChallenge);
    }
    EXPECT_FALSE(Find("start").IsActive());
    EXPECT_FALSE(Find("pay").IsActive());
    EXPECT_EQ(TextOf("remain"), "No tries left today.");

    TestStore::Use();
    Play().Replay();
    UntilShown(EWindow::BowlingChallenge);
    Press("pay");
    Until([] { return Play().currentRound == 1; });
    EXPECT_EQ(Challenge().GetRemainPaidCount(), 2);
    EXPECT_FALSE(Challenge().isFree);
}

TEST_F(BowlingChallengePlayTest, AnotherDayHasAnotherLane) {
    const int pins = Challenge().TodaysShape()->index;
    Enter();
    Start();
    Clock::Advance(24 * 3600);
    Bowl(0);
    UntilShown(EWindow::MainPage); // after the throw
    EXPECT_NE(Challenge().TodaysShape()->index, pins);

    Challenge().nextChallenge = Countdown(6);
    Enter();
    UntilShown(EWindow::MainPage); // while nothing is thrown

    Enter();
    Start();
    Challenge().nextChallenge = Countdown(1);
    Until([] { return Challenge().nextChallenge.IsOver(); });
    UIManager::Instance().BackToMainPage();
    Until([] { return !Challenge().nextChallenge.IsOver(); }); // the lobby asks for what it has missed
}

TEST_F(BowlingChallengePlayTest, SigningInOnTheNextDayLeadsThere) {
    Clock::Advance(24 * 3600);
    GameFramework::ReloadGame();
    UntilShown(EWindow::BowlingChallenge);
    PressBack();
    UntilShown(EWindow::MainPage);
    EXPECT_EQ(Find("modes").Need<Carousel>().Current(), 3) << "its card";
    GameFramework::ReloadGame();
    UntilShown(EWindow::MainPage);
}

TEST_F(BowlingChallengePlayTest, OpensByItselfOnceADayToThoseWhoComeBack) {
    const auto comes = [](int day) {
        Player().loginDay = day;
        if (!Challenge().TryPlayChallenge(true)) return false;
        LeavePlay();
        return Challenge().NeedShowEnter();
    };
    EXPECT_FALSE(comes(1));
    EXPECT_TRUE(comes(2));
    EXPECT_FALSE(comes(2));
    EXPECT_TRUE(comes(4));
    Challenge().StoreInfo({.isOpen = true, .cfgInfo = Challenge().CurrentUseConfig()});
    EXPECT_FALSE(comes(5)) << "without a free try";
}

}
