// Levels from the map to their result, and what leads out of them.
#include "tests/game/play/SinglePlayTest.h"

#include "engine/base/Log.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/state/SceneManager.h"
#include "game/events/ChooseLevelWindow.h"
#include "game/makers/services/TestVideos.h"
#include "server/rules/Belongings.h"
#include "tests/game/api/TestServer.h"
#include "tests/game/play/DamagedFiles.h"

using namespace engine;
using testing::ElementsAre;

namespace game {

// Client and server have their own tables, so the goal is lowered in both; otherwise they could
// disagree about a win. The tables hand out const entries, hence the casts. Of the three rounds,
// the second alone gets an obstacle, a post that moves sideways.
SinglePlayTest::SinglePlayTest() {
    constexpr int kGoal = 18;
    UIManager::Instance().ShowWindow(EWindow::ChooseLevel);
    const_cast<LevelConfig&>(*servers->Now().store.tables.Level(0)).completeScore = kGoal;
    LevelConfig& level = FirstLevel();
    level.completeScore = kGoal;
    const ObstacleConfig post{
        .obstaclePrefab = "Prefab/Obstacle/post", .zpos = 8, .xMove = true, .xMoveSpeed = 1, .xMoveRange = 1};
    level.roundObstacleList = {{}, {{post}}, {}};
}

LevelConfig& SinglePlayTest::FirstLevel() { return const_cast<LevelConfig&>(*Tables().GetLevelConfig(0)); }

// Returns when the first throw has begun; before that there is nothing to bowl at.
void SinglePlayTest::StartLevel(int level) {
    GameFramework::StartSinglePlay(level);
    Until([] { return Play().currentThrow == 1; });
}

// Fells pins without a ball, then ends the throw by the play's own two steps: the result is read
// before the throw is closed. The number means pins that fall now, so Bowl(3) and Bowl(7) make a
// spare.
void SinglePlayTest::Bowl(int pins) {
    FellPins(pins);
    Play().CheckThrowResult();
    Play().EndCurrentThrow();
    Frames(3); // the last one of all goes to the server
}

float SinglePlayTest::MusicVolume() {
    return AudioManager::Instance().Music().Tracks().back()->audio.Volume();
}

std::vector<Object*> SinglePlayTest::Obstacles() {
    std::vector<Object*> obstacles;
    // Just the scene's roots are looked at, so an obstacle nested in another object isn't found.
    for (const auto& root : Lane().Owner().GetScene()->Roots())
        if (root->tag == "Obstacle") obstacles.push_back(root.get());
    return obstacles;
}

namespace {

// Answers all that a play sends with this status.
struct RefusingServer : TestServer {
    // The status is the same for checkpoint, advertisement and event log, so it doesn't matter
    // which of them the play sends first.
    explicit RefusingServer(EErrorCode status) {
        for (const char* route : {"UploadCheckpoint", "AdLog", "EventLog"}) ReplyTo(route, status);
    }
};

// What is logged as an error meanwhile.
std::string ErrorsDuring(const std::function<void()>& act) {
    std::string errors;
    // The watch writes to a local string by reference, so it has to be removed before this
    // function returns.
    SetLogWatch([&](LogLevel level, const std::string& line) {
        if (level == LogLevel::Error) errors += line + '\n';
    });
    act();
    SetLogWatch({});
    return errors;
}

}

// Follows a level from its first throw to the map. The goal is reached with a throw still to come,
// and the result must wait for the end of that round.
TEST_F(SinglePlayTest, ALevelEndsWithTheRoundThatReachesItsGoal) {
    const auto coins = Player().coin;
    StartLevel();
    Bowl(3);
    EXPECT_EQ(Play().currentThrow, 2);
    EXPECT_EQ(StandingPins(), 7);
    Bowl(7);
    EXPECT_EQ(Play().currentRound, 2);
    EXPECT_EQ(StandingPins(), 10);
    Bowl(4); // ten, four for the spare and these four are just the goal, but the round isn't over
    EXPECT_EQ(Shown(), EWindow::Battle);
    Bowl(0);
    EXPECT_EQ(Shown(), EWindow::SingleLevelResult);
    EXPECT_TRUE(Find("win").IsActive());
    EXPECT_FALSE(Find("lose").IsActive());
    // Levels count from 0, and -1 means that none has been passed.
    EXPECT_EQ(Player().currentLevel, 0);
    EXPECT_EQ(Player().coin, coins + 200);

    // The reward lies over the result, so it is closed before the button beneath can be pressed.
    Until([] { return UIManager::Instance().InFront() == EFront::Reward; });
    CloseWhatCovers();
    Press("next");
    Until([] { return Shown() == EWindow::ChooseLevel; });
    EXPECT_TRUE(IsGameState(EGameState::Running));
    EXPECT_FALSE(Module<SinglePlay>::Instance());
    Frames(60);
    EXPECT_TRUE(Find("panel").IsActive()) << "offers the next level";
    EXPECT_FALSE(RegularBowlingScene::Instance()) << "the lane has gone";
    // The first step back closes the offer of the next level and stays on the map; the second
    // leaves the map.
    for (EWindow next : {EWindow::ChooseLevel, EWindow::MainPage}) {
        PressBack(60);
        EXPECT_EQ(Shown(), next);
    }
}

TEST_F(SinglePlayTest, FallenPinsSinkIntoTheFloor) {
    StartLevel();
    const PinList& pins = Lane().Pins().bowlingPins();
    // Takes the higher end of the pin, so a height below 0 means that all of it is under the
    // floor.
    const auto heightOf = [](const BowlingPin& pin) {
        return Lane().Geometry().Height(pin.Base().y > pin.Top().y ? pin.Base() : pin.Top());
    };
    const auto endThrowWithFallen = [&](std::initializer_list<int> fallen) {
        for (int i : fallen) {
            BowlingPin& pin = *pins.at(std::size_t(i));
            // No ball hits these pins: they are laid flat just above their spots and marked as
            // touched by hand.
            pin.MoveTo(SpotOf(i) + Vec3::Up() * 0.06f, Quat::Euler({90, 0, 0}));
            pin.isTouched = true;
        }
        Play().CheckThrowResult();
        Play().EndCurrentThrow();
        Frames(2);
    };
    endThrowWithFallen({0, 4});
    ASSERT_EQ(Play().currentThrow, 2);
    // The ray starts 0.3 in front of the spot and runs 0.4 along the lane, so it would cross a pin
    // that still lay there.
    const Vec3 before = SpotOf(0) - Lane().Axes().forward * 0.3f;
    const Object* met = Physics::Raycast(before + Vec3::Up() * 0.05f, before + Vec3{0, 0.05f, 0.4f});
    EXPECT_FALSE(met && met->Get<BowlingPin>()) << "no ball meets what still sinks";
    float lowest = 1;
    // Each frame overwrites the height, so what remains is the last one seen while the pin was
    // active. Fifty frames are the limit if it never goes.
    for (int i = 0; i < 50 && pins[0]->Owner().IsActive(); i++, Frames(1)) lowest = heightOf(*pins[0]);
    EXPECT_FALSE(pins[0]->Owner().IsActive());
    EXPECT_LT(lowest, 0) << "it was out of sight by then";
    EXPECT_EQ(StandingPins(), 8);

    endThrowWithFallen({1}); // the frame's last one
    // This is the first throw of the next round, on a full rack, so pins 0 and 4 can fall again.
    endThrowWithFallen({0, 4});
    ASSERT_FALSE(pins[0]->IsOnLane());
    Lane().ResetAll(); // a new rack while some still sink
    Frames(50);
    EXPECT_EQ(StandingPins(), 10);
    // A pin that went on sinking after the reset would be standing by count but too low.
    for (auto& pin : pins) EXPECT_NEAR(Lane().Geometry().Height(pin->Base()), 0, 0.01f);
}

TEST_F(SinglePlayTest, TheLastRoundHasItsExtraThrowsOnFullRacks) {
    StartLevel();
    // Four empty throws use up two rounds of two throws.
    for (int i = 0; i < 4; i++) Bowl(0);
    EXPECT_EQ(Play().currentRound, 3);
    // The strike brings a new rack and two more throws: 10 + 4 + 1 is 15, so the goal is missed.
    Bowl(10);
    EXPECT_EQ(StandingPins(), 10);
    Bowl(4);
    EXPECT_EQ(StandingPins(), 6);
    Bowl(1);
    EXPECT_EQ(Shown(), EWindow::SingleLevelResult);
    EXPECT_EQ(Player().currentLevel, -1) << "15 of 18";

    // After a loss this button starts the same level again instead of the one after it.
    Press("next");
    Until([] { return Shown() == EWindow::Battle; });
    EXPECT_EQ(Play().currentRound, 1) << "another go";
    EXPECT_EQ(StandingPins(), 10);
}

TEST_F(SinglePlayTest, TheLastLevelLeadsToTheMapAlone) {
    // Counts up until no further level has a configuration. All before that one are then passed on
    // the server, so that it may be played.
    int last = 0;
    while (Tables().GetLevelConfig(last + 1)) last++;
    servers->PassLevels(last);
    StartLevel(last);
    while (Shown() != EWindow::SingleLevelResult) Bowl(10);
    EXPECT_FALSE(Find("next").IsActive()) << "there is none";
    Frames(60);
    TapTwice("back"); // once past the reward
    Frames(60);
    // Showing the result a second time must not bring the reward or a next level back; the way out
    // still leads to the map.
    UIManager::Instance().ShowWindow(EWindow::SingleLevelResult); // as when one above it closes
    Frames(60);
    TapTwice("back");
    Until([] { return Shown() == EWindow::ChooseLevel; });
    Frames(60);
    EXPECT_EQ(Player().currentLevel, last);
    EXPECT_FALSE(Find("panel").IsActive());
}

// The goal is reached while a throw remains, and the player then leaves in one of three ways. Each
// way starts from progress that has been wiped, so a win from the pass before can't hide a
// failure.
TEST_F(SinglePlayTest, AReachedGoalIsWonHoweverThePlayerLeaves) {
    for (const std::string way : {"giveUp", "retry", "the window's button"}) {
        SCOPED_TRACE(way);
        OnServer([](server::Visit& visit) { visit.Mine<server::LevelProgress>() = {}; });
        servers->PassLevels(0);
        StartLevel();
        // Spares are bowled as 9 and 1. After the first round the score is 10; the next 9 counts
        // twice, which makes 28 and passes 18 with one throw of that round left. The limit ends
        // the loop if no win comes.
        for (int i = 0; i < 1000 && !Play().HasWon(); i++) Bowl(Play().currentThrow == 1 ? 9 : 1);
        ASSERT_TRUE(Play().HasWon());
        UntilShown(EWindow::Battle);
        EXPECT_EQ(Player().currentLevel, -1) << "a throw is left";
        // Closing the window may not happen at once: the request to quit is refused, and the win
        // arrives meanwhile. This way comes last, so the loop can stop without leaving the play.
        if (way == "the window's button") {
            EXPECT_FALSE(GameFramework::MayQuit()) << "the server hears of it first";
            Until([] { return Player().currentLevel == 0; });
            break;
        }
        PressBack(60);
        Press(way.c_str());
        UntilShown(EWindow::SingleLevelResult);
        EXPECT_EQ(Player().currentLevel, 0);
        LeavePlay();
    }
}

// The card starts beyond the right edge of the canvas and slides in when a score is checked. The
// second pass shows that a new play doesn't inherit the place where the last one left it.
TEST_F(SinglePlayTest, BeginsWithoutTheScoreCard) {
    for (int time = 0; time < 2; time++) {
        StartLevel();
        const RectTransform& card = *Find("scores").Find("card")->rect;
        for (int i = 0; i < 20; i++, Frames(1))
            EXPECT_GE(card.WorldCorners()[0].x, card.FindCanvas()->Owner().rect->WorldCorners()[2].x) << i;
        SignalMgr::Raise<EGameEvent::CheckThrowScore>(); // which leaves it there
        Frames(20);
        // Its right edge now lies inside the canvas, so the whole card has come in from that side.
        EXPECT_LT(card.WorldCorners()[2].x, card.FindCanvas()->Owner().rect->WorldCorners()[2].x);
        LeavePlay();
        Frames(5);
    }
}

// Reads first throw, second throw and total of each round, then the sum. A round's total is its
// own, not a running one: 0, 10 and 0 give the sum of 10.
TEST_F(SinglePlayTest, TheCardShowsMarksAndScores) {
    StartLevel();
    for (int pins : {0, 0, 10, 0}) {
        Frames(60); // the card has slid away
        Bowl(pins);
    }
    Frames(200);
    const auto card = [] {
        std::vector<std::string> texts;
        for (auto& round : PartOf(Find("local"), "cells").Children())
            for (const char* text : {"1st", "2nd", "total"})
                texts.push_back(NeedChild(*round, text).Need<Text>().Shown());
        texts.push_back(PartOf(Find("local"), "sum").Need<Text>().Shown());
        return texts;
    };
    EXPECT_THAT(card(), ElementsAre("0", "-", "0", "X", "", "10", "0", "", "0", "10"));
    const Text& most = PartOf(Find("local"), "most").Need<Text>();
    // The best that can still come is a spare and then a strike: the last round is worth 0 + 10 +
    // 10, the strike before it 10 + 0 + 10, and the first round 0.
    EXPECT_EQ(most.Shown(), "max 40");

    Play().ReTry();
    Bowl(3);
    Frames(10);
    // The second retry comes while the 3 is still being shown, and that late score must not land
    // on the new card.
    Play().ReTry(); // while the score is still on its way
    Frames(200);
    EXPECT_THAT(card(), ElementsAre("", "", "", "", "", "", "", "", "", "0"));
    // With nothing bowled, three rounds of 30 are possible again.
    EXPECT_EQ(most.Shown(), "max 90");
}

// The level brings 200 coins and the video another 200, once. The wallet on the server is checked
// as well, since the client's number alone could be mere display.
TEST_F(SinglePlayTest, AVideoDoublesTheReward) {
    TestVideos::Use();
    const auto coins = Player().coin;
    StartLevel();
    while (Shown() != EWindow::SingleLevelResult) Bowl(10);
    Press("double");
    Frames(100);
    EXPECT_EQ(Player().coin, coins + 2 * 200);
    EXPECT_FALSE(Find("double").Need<Button>().IsInteractable()) << "once";
    OnServer([coins](server::Visit& visit) {
        EXPECT_EQ(visit.Mine<server::Wallet>().coin, coins + 2 * 200) << "the server has it, too";
    });
}

// A strike and four empty throws end at 10, short of 18. The video takes back the last round
// alone: the 10 stays, and 9 + 1 + 0 makes 20, which wins.
TEST_F(SinglePlayTest, AVideoBringsBackTheLastRound) {
    TestVideos::Use();
    StartLevel();
    Bowl(10);
    for (int i = 0; i < 4; i++) Bowl(0);
    ASSERT_EQ(Shown(), EWindow::SingleLevelResult);
    Press("replay");
    Frames(60);
    EXPECT_EQ(Shown(), EWindow::Battle);
    EXPECT_EQ(Play().currentRound, 3);
    EXPECT_EQ(TextOf("goalScore"), "10/18");
    EXPECT_TRUE(Find("ball1").IsActive()) << "its balls have their labels";
    Bowl(9);
    Bowl(1);
    Bowl(0);
    EXPECT_EQ(Player().currentLevel, 0);
}

// The numbers are those shown on the map, which start at 1. With no level passed, 1 is open and 2
// is what a video can open. Watching it passes the level with index 0, so that 3 becomes the one
// after the next.
TEST_F(SinglePlayTest, AVideoOpensTheLevelAfterTheNext) {
    // Looks for the node by its shown text and throws if there is none, so a missing level isn't
    // taken for a closed one.
    const auto node = [](int number) -> Button& {
        for (auto* level : UIManager::Instance().GetTop()->Owner().AllInChildren<LevelNodeItemView>())
            if (PartOf(level->Owner(), "number").Need<Text>().Shown() == std::to_string(number))
                return level->Owner().Need<Button>();
        throw Fault("no such level");
    };
    const auto isOpen = [&](int number) {
        // Some frames pass first, so that the buttons can follow a change made just before.
        Frames(2);
        return node(number).IsInteractable();
    };
    EXPECT_TRUE(isOpen(1));
    EXPECT_FALSE(isOpen(2)) << "there is no video";
    TestVideos::Use();
    EXPECT_TRUE(isOpen(2));
    EXPECT_FALSE(isOpen(3));
    Press(node(2).Owner());
    Frames(3);
    EXPECT_EQ(Player().currentLevel, 0);
    EXPECT_TRUE(isOpen(3));
}

// ---- how plays begin and end

TEST_F(SinglePlayTest, TwoFingersStartOnePlay) {
    // The second start comes before a frame has run, and the first one keeps its level.
    GameFramework::StartSinglePlay(0);
    GameFramework::StartSinglePlay(1);
    EXPECT_EQ(Match().singleLevelId, 0);
}

// The old lane is still being taken down when the new play starts; its end must not take the new
// lane with it.
TEST_F(SinglePlayTest, APlayMayFollowAnotherAtOnce) {
    StartLevel();
    LeavePlay();
    StartLevel(); // the first one's lane hasn't gone yet
    Frames(5);
    ASSERT_TRUE(RegularBowlingScene::Instance());
    EXPECT_EQ(StandingPins(), 10);
}

// One very long frame makes the load seem slow, so the sign appears. Once the scene is ready, it
// has to stay away through the frames before the first throw, while currentThrow is still 0.
TEST_F(SinglePlayTest, OnlyALaneThatLoadsForLongIsWaitedFor) {
    constexpr float kLong = 5;
    GameFramework::StartSinglePlay(0);
    const Object& sign = PartOf(UIManager::Instance().Owner(), "spinner");
    World::RunFrame(kLong, false);
    EXPECT_TRUE(sign.IsActive());
    Until([] { return Play().sceneReady; });
    Frames(3);
    while (Play().currentThrow == 0) {
        Frames(1);
        ASSERT_FALSE(sign.IsActive()) << "the flight over it isn't waiting";
    }
}

TEST_F(SinglePlayTest, ALaneThatFailsOnTheWayLeadsBackToTheMap) {
    // With no equipment at all the lane can't be finished, although the play has begun to load it.
    Equipment().UpdateEquipmentInfo({}, "");
    GameFramework::StartSinglePlay(0);
    Frames(60);
    EXPECT_TRUE(IsGameState(EGameState::Running));
    EXPECT_EQ(Shown(), EWindow::ChooseLevel);
    EXPECT_TRUE(UIManager::Instance().GetTop()->IsInteractable());
    EXPECT_FALSE(RegularBowlingScene::Instance());
}

// The damage lasts as long as this object, which is the whole test. Pressing start goes the
// player's way, and the map has to accept input again afterwards.
TEST_F(SinglePlayTest, ALaneThatCantBeLoadedLeadsBackToTheMap) {
    const DamagedFiles halls("Scene/Hall/");
    SignalMgr::Raise<EGameEvent::ChooseLevelNode>(Tables().GetLevelConfig(0));
    Press("start");
    Frames(60);
    Until([] { return !Module<SinglePlay>::Instance() && UIManager::Instance().GetTop()->IsInteractable(); });
    EXPECT_TRUE(IsGameState(EGameState::Running));
    EXPECT_EQ(Shown(), EWindow::ChooseLevel);
}

TEST_F(SinglePlayTest, NoLaneIsInASceneThatIsNoHall) {
    // Servers name the scene in a table.
    for (const SceneConfigData& scene : Tables().GetAllData<SceneConfigData>())
        const_cast<SceneConfigData&>(scene).scenePath = "EquipDisplayScene";
    StartLevel();
    EXPECT_EQ(StandingPins(), 10);
    // A scene from the table that isn't a hall is replaced by this one, and the lane has its full
    // rack there.
    EXPECT_TRUE(Module<SceneManager>::Instance()->IsSceneLoaded("bl_newscene_01"));
}

// The lent pins last 60 seconds and the clock is moved on by 61. The frame after that lets the
// equipment notice, so the lane must be built with the player's own pins.
TEST_F(SinglePlayTest, PinsForATimeStandOnNoLaneAfterIt) {
    constexpr int kLent = 33;
    const int own = Equipment().currentPin()->id;
    Equipment().UpdateItem(EquipItem{.uuid = "lent", .id = kLent, .remainDuration = 60});
    Equipment().SetEquipPinUuid("lent");
    Frames(1);
    EXPECT_EQ(Equipment().currentPin()->id, kLent);
    Clock::Advance(61);
    Frames(1);
    StartLevel();
    EXPECT_TRUE(PinsLookLike(own));
}

TEST_F(SinglePlayTest, ARestartLeadsBackToTheLobby) {
    for (const int frames : {1, 10}) { // while the lane is built, and once it is there
        // The reload is planned before the play starts, so it strikes at 0.02 or 0.2 seconds.
        CallAfter(UIManager::Instance(), frames / 50., GameFramework::ReloadGame);
        GameFramework::StartSinglePlay(0);
        // The login has to be seen lost first. Waiting for it to succeed straight away would end
        // at once, with the old one.
        EXPECT_EQ(ErrorsDuring([] { Until([] { return !GameFramework::IsLoginSuccess; }); }), "");
        Until([] { return GameFramework::IsLoginSuccess; });
        EXPECT_EQ(Shown(), EWindow::MainPage);
        EXPECT_FALSE(Module<SinglePlay>::Instance());
    }
}

// The game is taken down twice while a throw is being aimed, by a reload and by quitting. The
// login between them is needed to aim again.
TEST_F(SinglePlayTest, ThrowsEndWithoutTroubleWhenTheGameDoes) {
    BeginToAim();
    EXPECT_EQ(ErrorsDuring(GameFramework::ReloadGame), "");
    Until([] { return GameFramework::IsLoginSuccess; });
    BeginToAim();
    EXPECT_EQ(ErrorsDuring(World::Quit), "");
}

// ---- when the server refuses a win, or isn't there

TEST_F(SinglePlayTest, AWinIsOfferedToTheServerUntilThePlayerGivesUp) {
    StartLevel();
    servers.reset();
    const RefusingServer server(EErrorCode::ServerInnerError);
    Bowl(10);
    // A question may already lie over the game after the first strike, so the second is bowled
    // only without one.
    if (!Question()) Bowl(10);
    Until(&Question);
    AnswerWith("ok");
    EXPECT_FALSE(Question());
    // The server refuses again, so the same question returns after the new attempt.
    Until(&Question);
    Frames(50);
    PressBack(50);
    Until(&Question); // closing it gives no win away
    Frames(50);
    AnswerWith("no");
    // Back from the map leads to the main page, and further presses stay there without blocking it
    // or reviving the play.
    for (int i = 0; i < 3; i++) { // and on from there
        PressBack(50);
        EXPECT_EQ(Shown(), EWindow::MainPage);
        EXPECT_TRUE(UIManager::Instance().Front()->IsInteractable());
        EXPECT_FALSE(Module<SinglePlay>::Instance());
    }
}

// This status could also mean that a level isn't open yet. After a win the message has to speak of
// the result instead.
TEST_F(SinglePlayTest, AWinThatIsRefusedIsNotCalledTooEarly) {
    StartLevel();
    servers.reset();
    const RefusingServer server(EErrorCode::LevelNotEnough);
    while (!Question()) Bowl(10);
    EXPECT_EQ(Asked(), "This result can't be counted.");
}

// Reloads the game from within the signal that tells of new coins, in the middle of handing out
// the reward. After the next login both coins and level must be there.
TEST_F(SinglePlayTest, ARestartWhileCoinsAreToldKeepsThem) {
    auto restart = SignalMgr::Subscribe<EGameEvent::CoinChanged>([](bool) { GameFramework::ReloadGame(); });
    const auto coins = Player().coin;
    StartLevel();
    while (GameFramework::IsLoginSuccess) Bowl(10);
    // Ends the subscription before the login, so that coins told of then don't start another
    // reload.
    restart.Reset();
    Until([] { return GameFramework::IsLoginSuccess; });
    EXPECT_EQ(Player().coin, coins + 200);
    EXPECT_EQ(Player().currentLevel, 0);
}

}
