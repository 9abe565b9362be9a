// The fun modes in the whole game, without a picture.
#include "common/records/FunPlayRecords.h"
#include "engine/canvas/CanvasGroup.h"
#include "game/data/keepers/FunPlayDataKeeper.h"
#include "game/play/DominoBowlingPlay.h"
#include "game/play/DrunkBowlingPlay.h"
#include "game/play/StrikeMasterPlay.h"
#include "tests/game/play/DamagedFiles.h"
#include "tests/game/play/PlayTest.h"

using namespace engine;
using namespace game;
using namespace testing;

namespace {

using enum FunPlayType;

class FunPlayTest : public PlayTest {
protected:
    static const FunPlayInfo& Info(FunPlayType mode) {
        const FunPlayInfo* info = FunPlays().GetFunPlayInfo(mode);
        if (!info) throw Fault("the server hasn't told of the mode yet");
        return *info;
    }
    static void Choose(FunPlayType mode) {
        UIManager::Instance().ShowWindow(EWindow::FunPlayChooseMode);
        UntilShown(EWindow::FunPlayChooseMode);
        for (int day = 0; day < 3 && !Info(mode).isOpen; day++) {
            Clock::Advance(24 * 3600);
            Frames(60); // the window asks
        }
        constexpr const char* kCards[] = {"drunk", "domino", "strikes"}; // by FunPlayType
        Press(PartOf(Find(kCards[int(mode)]), "play"));
        UntilShown(EWindow::FunPlayStart);
    }
    static void ChooseAndStart(FunPlayType mode) { // its first round begins a little later
        Choose(mode);
        Press("start");
        UntilShown(EWindow::ActivityBattle);
    }
    template <class Play> static Play& Start() { // what was chosen
        Press("start");
        Until([] { return Module<Play>::Instance() && Module<Play>::Instance()->currentRound == 1; });
        return *Module<Play>::Instance();
    }
    template <class Play> static Play& Begin(FunPlayType mode) {
        Choose(mode);
        return Start<Play>();
    }
    static void Bowl(RegularPlay& play, int pins) {
        FellPins(pins);
        Frames(200); // as long as a throw takes
        play.CheckThrowResult();
        play.DisplayThrowResult();
        play.EndCurrentThrow();
        Frames(2);
    }
    static void RestartGame() { // and waits until it knows what is left to play
        GameFramework::ReloadGame();
        UntilShown(EWindow::MainPage);
        Until([] { return FunPlays().GetFunPlayInfo(drunkBowling); });
    }
    // Whoever clicks on the window's own button.
    static void ExpectQuestionBeforeClosing() {
        EXPECT_FALSE(GameFramework::MayQuit());
        World::RunFrame(1.5f); // a slow machine shows the question late
        EXPECT_FALSE(GameFramework::MayQuit()) << "that was a double click";
        AnswerWith("no");
        Frames(60);
        EXPECT_FALSE(GameFramework::MayQuit());
        Frames(60);
        EXPECT_TRUE(GameFramework::MayQuit()) << "nobody is held";
        AnswerWith("no");
    }
    static std::vector<Vec3> Spots() {
        std::vector<Vec3> spots;
        for (auto& pin : Lane().Pins().bowlingPins()) spots.push_back(SpotOf(pin->pinIndex));
        return spots;
    }
};

TEST_F(FunPlayTest, DrunkBowlingIsTenPinsOnAnotherLineEachRound) {
    auto& play = Begin<DrunkBowlingPlay>(drunkBowling);
    EXPECT_FALSE(Overlap(Find("tipPanel"), Find("scores")));
    const std::vector<Vec3> first = Spots();
    for (std::size_t i = 1; i < first.size(); i++) {
        EXPECT_LE(std::abs(first[i].x), Lane().Geometry().halfWidth - 0.1f) << "none falls by itself";
        EXPECT_NEAR(first[i].z - first[i - 1].z, 1, 1e-3f);
    }
    Bowl(play, 4);
    EXPECT_EQ(Spots(), first) << "kept for the second throw";
    EXPECT_EQ(StandingPins(), 6);
    Bowl(play, 6);
    EXPECT_EQ(play.currentRound, 2);
    EXPECT_NE(Spots(), first);
    while (play.currentRound < 5) Bowl(play, 10);
    for (int i = 0; i < 3; i++) Bowl(play, 10); // after two strikes, the last frame has a third throw
    UntilShown(EWindow::FunPlayResult);
    EXPECT_EQ(TextOf("score"), "140");
    Press("collect");
    UntilShown(EWindow::FunPlayChooseMode);
    EXPECT_EQ(Info(drunkBowling).bestScore, 140);
    EXPECT_TRUE(IsGameState(EGameState::Running));
    Press("close");
    UntilShown(EWindow::MainPage);
}

TEST_F(FunPlayTest, LeadsToTheLobbyAfterADayThatBeganWithAChallenge) {
    Clock::Advance(24 * 3600);
    GameFramework::ReloadGame();
    UntilShown(EWindow::BowlingChallenge); // before there is a lobby
    Press("start");
    UntilShown(EWindow::ActivityBattle);
    Clock::Advance(24 * 3600);
    PressBack();
    Press("exit");
    UntilShown(EWindow::MainPage); // other pins stand there now

    auto& play = Begin<StrikeMasterPlay>(strikeMaster);
    Bowl(play, 9);
    UntilShown(EWindow::FunPlayResult);
    Press("collect");
    UntilShown(EWindow::FunPlayChooseMode);
    Press("close");
    UntilShown(EWindow::MainPage);
}

TEST_F(FunPlayTest, NothingHidesWhatOneAimsAt) {
    Begin<DrunkBowlingPlay>(drunkBowling);
    const Object& intro = Find("tipPanel");
    EXPECT_TRUE(intro.IsActive());
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
    Frames(50);
    Tap(Vec2{float(kWidth) / 2, float(kHeight) / 10});
    Frames(20);
    EXPECT_FALSE(intro.IsActive());
    ASSERT_TRUE(Notice().IsActive());
    EXPECT_FALSE(HidesWhatOneAimsAt(Notice()));
}

TEST_F(FunPlayTest, DominoBeginsWhereTheViewHasComeToRest) {
    ChooseAndStart(dominoBowling);
    EXPECT_LT(WatchView(150), kGlide);
    EXPECT_EQ(Module<DominoBowlingPlay>::Instance()->currentRound, 1);
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
    WatchBalls(30);
}

TEST_F(FunPlayTest, DominoCountsAllThatLies) {
    auto& play = Begin<DominoBowlingPlay>(dominoBowling);
    EXPECT_EQ(Lane().Pins().bowlingPins().size(), 100u);
    EXPECT_EQ(TextOf("roundsLeft"), "3");
    Bowl(play, 83);
    EXPECT_EQ(TextOf("counterNumber"), "83");
    EXPECT_EQ(TextOf("roundsLeft"), "2");
    EXPECT_EQ(StandingPins(), 100) << "a new rack";
    Bowl(play, 0);
    Bowl(play, 100);
    UntilShown(EWindow::FunPlayResult);
    EXPECT_EQ(TextOf("score"), "183");
}

TEST_F(FunPlayTest, DominoIsPlayedWithThePlayersPins) {
    constexpr int kMarble = 39;
    auto& play = Begin<DominoBowlingPlay>(dominoBowling);
    const float usual = PinMass();
    Match().selfPlayer.value().Pin.value().id = kMarble;
    Bowl(play, 50);
    EXPECT_NEAR(PinMass(), usual + 0.1f, 0.001f) << "they are heavier";
}

TEST_F(FunPlayTest, StrikeMasterGoesFromLaneToLaneUntilAPinStands) {
    auto& play = Begin<StrikeMasterPlay>(strikeMaster);
    const int lanes = int(Tables().GetAllData<EloData>().size());
    std::set<std::string> seen;
    for (int strikes = 1; strikes <= lanes; strikes++) {
        const Handle<RegularBowlingScene> lane(Lane());
        seen.insert(lane->Owner().GetScene()->name);
        Bowl(play, 10);
        Until([&] { return play.currentRound == strikes + 1; });
        EXPECT_TRUE(!lane || strikes >= 6) << "the old one has gone";
        EXPECT_EQ(TextOf("counterNumber"), "x" + std::to_string(strikes));
    }
    EXPECT_EQ(seen.size(), 6u);
    Bowl(play, 9);
    UntilShown(EWindow::FunPlayResult);
    EXPECT_EQ(TextOf("score"), std::to_string(lanes));
}

TEST_F(FunPlayTest, OnlyWhoHasHitSomethingIsCheered) {
    for (const int strikes : {0, 1}) {
        auto& play = Begin<StrikeMasterPlay>(strikeMaster);
        if (strikes > 0) Bowl(play, 10);
        Until([&] { return play.currentRound == strikes + 1; });
        Bowl(play, 9);
        UntilShown(EWindow::FunPlayResult);
        EXPECT_EQ(TextOf("score"), std::to_string(strikes));
        EXPECT_EQ(FindInFront("party").IsActive(), strikes > 0);
        Press("collect");
        UntilShown(EWindow::FunPlayChooseMode);
    }
}

TEST_F(FunPlayTest, TheQuestionAboutClosingTheGameGoesWithThePlay) {
    auto& play = Begin<StrikeMasterPlay>(strikeMaster);
    Bowl(play, 10);
    Until([&] { return play.currentRound == 2; });
    EXPECT_FALSE(GameFramework::MayQuit());
    ASSERT_TRUE(Question());
    Bowl(play, 9);
    UntilShown(EWindow::FunPlayResult);
    EXPECT_FALSE(Question()) << "nothing is left to lose";
}

TEST_F(FunPlayTest, APauseHoldsWhatIsTold) {
    ChooseAndStart(dominoBowling);
    Frames(50); // the tip is there
    const auto tip = [] { return Find("tipPanel").Need<CanvasGroup>().alpha; };
    PressBack(200);
    EXPECT_EQ(tip(), 1);
    PressBack(150);
    EXPECT_EQ(tip(), 0);
}

std::vector<Vec3> PlacesOf(const std::vector<std::unique_ptr<Object>>& objects) { // and of their parts
    std::vector<Vec3> places;
    for (const auto& object : objects) {
        places.insert(places.end(), {object->Position(), object->Rotation() * Vec3::Forward()});
        std::ranges::copy(PlacesOf(object->Children()), std::back_inserter(places));
    }
    return places;
}

TEST_F(FunPlayTest, APauseHoldsAllThatMoves) {
    ChooseAndStart(drunkBowling);
    const auto places = [] { return PlacesOf(Lane().Owner().GetScene()->Roots()); };
    int moved = 0;
    for (int moment = 0; moment < 20; moment++) { // until the balls lie ready
        Frames(9);
        const auto before = places();
        PressBack();
        const auto held = places();
        Frames(20);
        EXPECT_EQ(places(), held) << "at moment " << moment;
        EXPECT_TRUE(WhereReached(Find("keepPlaying").Need<Button>())) << "the panel is there";
        PressBack(1);
        moved += places() != before;
    }
    EXPECT_GT(moved, 10);
}

TEST_F(FunPlayTest, APauseHoldsTheNextLaneAndLeavingItLeavesNoneBehind) {
    auto& play = Begin<StrikeMasterPlay>(strikeMaster);
    Bowl(play, 10);
    Frames(5); // behind the curtain
    PressBack(200);
    EXPECT_EQ(play.currentRound, 1) << "nothing begins behind the pause";
    Press("exit");
    AnswerWith("no");
    Frames(60);
    ExpectQuestionBeforeClosing();
    Press("exit");
    AnswerWith("ok");
    UntilShown(EWindow::FunPlayStart);
    Frames(100);
    EXPECT_TRUE(IsGameState(EGameState::Running));
    EXPECT_FALSE(RegularBowlingScene::Instance());
    EXPECT_EQ(Info(strikeMaster).freePlayCnt, 1) << "it has been played";
    Start<StrikeMasterPlay>();
    Frames(500); // longer than a first throw takes
    EXPECT_TRUE(GameFramework::MayQuit());
    PressBack();
    Press("exit");
    UntilShown(EWindow::FunPlayStart);
    EXPECT_EQ(Info(strikeMaster).freePlayCnt, 1) << "nothing was thrown";
}

TEST_F(FunPlayTest, WithoutALaneATryComesBack) {
    Choose(drunkBowling);
    const int tries = Info(drunkBowling).freePlayCnt;
    const DamagedFiles lanes("SceneSetup/");
    Press("start");
    UntilShown(EWindow::FunPlayChooseMode);
    Until([] { return FunPlays().GetFunPlayInfo(drunkBowling); });
    EXPECT_EQ(Info(drunkBowling).freePlayCnt, tries);
    EXPECT_TRUE(IsGameState(EGameState::Running));
}

TEST_F(FunPlayTest, AResultIsSentUntilItArrives) {
    auto& play = Begin<DominoBowlingPlay>(dominoBowling);
    servers->transport.isDown = true;
    for (int i = 0; i < 3; i++) Bowl(play, 50);
    UntilAsked();
    servers->transport.isDown = false;
    AnswerWith("ok");
    UntilShown(EWindow::FunPlayResult);
    EXPECT_EQ(Info(dominoBowling).bestScore, 150);
}

TEST_F(FunPlayTest, HoweverTheGameEndsATryIsOnlyUsedByAThrow) {
    Choose(drunkBowling);
    const int tries = Info(drunkBowling).freePlayCnt;
    for (int i = 0; i < 3; i++) {
        Begin<DrunkBowlingPlay>(drunkBowling);
        Frames(600); // longer than a first throw takes
        RestartGame();
        EXPECT_EQ(Info(drunkBowling).freePlayCnt, tries) << i;
    }
    for (const int left : {tries, tries - 1}) { // one that was cut short comes back
        Bowl(Begin<DrunkBowlingPlay>(drunkBowling), 4);
        Frames(600);
        RestartGame();
        EXPECT_EQ(Info(drunkBowling).freePlayCnt, left);
    }
}

TEST_F(FunPlayTest, ADayThatBeginsWithoutALineIsMadeUpFor) {
    Choose(drunkBowling);
    GoBack();
    UntilShown(EWindow::FunPlayChooseMode);
    const auto open = [] {
        std::vector<bool> modes;
        for (const FunPlayType mode : {drunkBowling, dominoBowling, strikeMaster})
            modes.push_back(Info(mode).isOpen);
        return modes;
    };
    const auto yesterday = open();
    servers->transport.isDown = true;
    Clock::Advance(24 * 3600);
    Frames(2000);
    EXPECT_EQ(open(), yesterday);
    servers->transport.isDown = false;
    Until([&] { return open() != yesterday; });
}

TEST_F(FunPlayTest, AStartThatIsLostCostsNoTry) {
    Choose(drunkBowling);
    const int tries = Info(drunkBowling).freePlayCnt;
    for (int i = 0; i < 50; i++) servers->transport.SpoilNext("FunplayStart", Spoil::Cut);
    Press("start");
    Frames(900); // it waits for the line, and then tries again by itself
    UntilAsked();
    RestartGame();
    EXPECT_EQ(Info(drunkBowling).freePlayCnt, tries);
}

}
