// Single levels in the whole game, without a picture.
#include "game/play/SinglePlay.h"
#include "common/GameConstDefine.h"
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/TouchTarget.h"
#include "engine/physics/Physics.h"
#include "engine/platform/Program.h"
#include "engine/render/Camera.h"
#include "engine/render/LineRenderer.h"
#include "engine/scene/Layout.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/SceneManager.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/events/ChooseLevelWindow.h"
#include "game/makers/services/TestVideos.h"
#include "game/net/Session.h"
#include "game/play/throwing/EBowlingPlayState.h"
#include "server/rules/Belongings.h"
#include "tests/game/api/TestServer.h"
#include "tests/game/play/DamagedFiles.h"
#include "tests/game/play/PlayTest.h"

#include <fstream>

using namespace engine;
using namespace game;
using testing::ElementsAre;

namespace {

class SinglePlayTest : public PlayTest {
protected:
    SinglePlayTest() {
        UIManager::Instance().ShowWindow(EWindow::ChooseLevel);
        // Whatever the game's own first level is, here it has three rounds to 18 points.
        auto& level = const_cast<LevelConfig&>(*Module<GameDataHub>::Instance()->GetLevelConfig(0));
        const_cast<LevelConfig&>(*servers->Now().store.tables.Level(0)).completeScore = 18;
        level.completeScore = 18;
        level.roundObstacleList = {{},
                                   {{{.obstaclePrefab = "Prefab/Obstacle/post",
                                      .zpos = 8,
                                      .xMove = true,
                                      .xMoveSpeed = 1,
                                      .xMoveRange = 1}}},
                                   {}};
    }

    static SinglePlay& Play() { return *Module<SinglePlay>::Instance(); }

    static void StartLevel(int level) {
        GameFramework::StartSinglePlay(level);
        Until([] { return Module<SinglePlay>::Instance()->currentThrow == 1; });
    }
    // A throw that fells so many of the standing pins, without the time that it takes.
    static void Bowl(int pins) {
        for (auto& pin : Lane().Pins().bowlingPins()) {
            if (pins == 0 || !pin->Owner().IsActive()) continue;
            pin->isTouched = true;
            pin->Owner().SetActive(false);
            pins--;
        }
        Play().CheckThrowResult();
        Play().EndCurrentThrow();
        Frames(3); // the last one of all goes to the server
    }
    static int Standing() {
        return int(std::ranges::count_if(Lane().Pins().bowlingPins(),
                                         [](auto& pin) { return pin->Owner().IsActive(); }));
    }
};

}

TEST_F(SinglePlayTest, AThrowMayBeginWhileTheBallStillRollsToItsPlace) {
    StartLevel(0);
    Frames(50);
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
    Frames(5);
    const Vec3 start = Lane().Geometry().startPoint;
    Input::Press(0, {270, 300});
    Frames(1);
    Input::Move(0, {270, 60});
    Frames(8); // before it would have come to rest
    Input::Release(0, {270, 60});
    constexpr float kAway = 3;
    Until(
        [&] { return Dot(Lane().bowlingBall().Owner().Position() - start, Lane().Axes().forward) > kAway; });
}

TEST_F(SinglePlayTest, ARestartLeadsBackToTheLobby) {
    std::string trouble;
    for (int frames : {1, 10}) { // while the lane is built, and once it is there
        CallAfter(UIManager::Instance(), frames / 50., GameFramework::ReloadGame);
        GameFramework::StartSinglePlay(0);
        SetLogWatch([&](LogLevel level, const std::string& line) {
            if (level == LogLevel::Error) trouble += line;
        });
        Until([] { return !GameFramework::IsLoginSuccess; });
        SetLogWatch({});
        Until([] { return GameFramework::IsLoginSuccess; });
        EXPECT_EQ(Shown(), EWindow::MainPage);
        EXPECT_FALSE(Module<SinglePlay>::Instance());
    }
    EXPECT_EQ(trouble, "");
}

TEST_F(SinglePlayTest, ThrowsEndWithoutTroubleWhenTheGameDoes) {
    std::string trouble;
    for (const auto end : {GameFramework::ReloadGame, World::Quit}) {
        StartLevel(0);
        Frames(60);
        SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
        Until([] { return Find("changeBall").IsActive(); }); // the player aims
        SetLogWatch([&](LogLevel level, const std::string& line) {
            if (level == LogLevel::Error) trouble += line + '\n';
        });
        end();
        SetLogWatch({});
        if (end == GameFramework::ReloadGame) Until([] { return GameFramework::IsLoginSuccess; });
    }
    EXPECT_EQ(trouble, "");
}

TEST_F(SinglePlayTest, AWinIsOfferedToTheServerUntilThePlayerGivesUp) {
    StartLevel(0);
    servers.reset();
    TestServer server;
    for (const char* route : {"UploadCheckpoint", "AdLog", "EventLog"})
        server.ReplyTo(route, EErrorCode::ServerInnerError);
    UIManager& ui = UIManager::Instance();
    auto isAsked = [&] { return ui.GetPopupWindow(EWindow::CommonPopup) != nullptr; };
    Bowl(10);
    if (!isAsked()) Bowl(10);
    Until(isAsked);
    Press(*ui.Front()->Owner().FindDeep("ok"));
    EXPECT_FALSE(isAsked());
    Until(isAsked);
    Frames(50);
    Input::PressKey({Key::Back});
    Frames(50);
    Until(isAsked); // closing it gives no win away
    Frames(50);
    Press(*ui.Front()->Owner().FindDeep("no"));
    for (int i = 0; i < 3; i++) { // and on from there
        Input::PressKey({Key::Back});
        Frames(50);
        EXPECT_EQ(Shown(), EWindow::MainPage);
        EXPECT_TRUE(ui.Front()->IsInteractable());
        EXPECT_FALSE(Module<SinglePlay>::Instance());
    }
}

TEST_F(SinglePlayTest, AWinThatIsRefusedIsNotCalledTooEarly) {
    StartLevel(0);
    servers.reset();
    TestServer server;
    for (const char* route : {"UploadCheckpoint", "AdLog", "EventLog"})
        server.ReplyTo(route, EErrorCode::LevelNotEnough);
    while (!Question()) Bowl(10);
    EXPECT_EQ(Question()->Owner().FindDeep("content")->Need<Text>().Shown(), "This result can't be counted.");
}

TEST_F(SinglePlayTest, ARestartWhileCoinsAreToldKeepsThem) {
    auto restart = SignalMgr::Subscribe<EGameEvent::CoinChanged>([](bool) { GameFramework::ReloadGame(); });
    const auto coins = Module<UserInfoKeeper>::Instance()->coin;
    StartLevel(0);
    while (GameFramework::IsLoginSuccess) Bowl(10);
    restart.Reset();
    Until([] { return GameFramework::IsLoginSuccess; });
    EXPECT_EQ(Module<UserInfoKeeper>::Instance()->coin, coins + 200);
    EXPECT_EQ(Module<UserInfoKeeper>::Instance()->currentLevel, 0);
}

TEST_F(SinglePlayTest, ALaneThatFailsOnTheWayLeadsBackToTheMap) {
    Module<EquipDataKeeper>::Instance()->UpdateEquipmentInfo({}, "");
    GameFramework::StartSinglePlay(0);
    Frames(60);
    EXPECT_TRUE(IsGameState(EGameState::Running));
    EXPECT_EQ(Shown(), EWindow::ChooseLevel);
    EXPECT_TRUE(UIManager::Instance().GetTop()->IsInteractable());
    EXPECT_FALSE(RegularBowlingScene::Instance());
}

TEST_F(SinglePlayTest, TwoFingersStartOnePlay) {
    GameFramework::StartSinglePlay(0);
    GameFramework::StartSinglePlay(1);
    EXPECT_EQ(Module<MatchInfoKeeper>::Instance()->singleLevelId, 0);
}

TEST_F(SinglePlayTest, APlayMayFollowAnotherAtOnce) {
    StartLevel(0);
    GameFramework::gameStateManager()->PopToState(GetString(EGameState::Running));
    StartLevel(0); // the first one's lane hasn't gone yet
    Frames(5);
    ASSERT_TRUE(RegularBowlingScene::Instance());
    EXPECT_EQ(Standing(), 10);
}

TEST_F(SinglePlayTest, ALaneThatCantBeLoadedLeadsBackToTheMap) {
    Layout::SetSource(LayoutsWithout("Scene/Hall/"));
    SignalMgr::Raise<EGameEvent::ChooseLevelNode>(Module<GameDataHub>::Instance()->GetLevelConfig(0));
    Press("start");
    Frames(60);
    Until([] { return !Module<SinglePlay>::Instance() && UIManager::Instance().GetTop()->IsInteractable(); });
    EXPECT_TRUE(IsGameState(EGameState::Running));
    EXPECT_EQ(Shown(), EWindow::ChooseLevel);
    EXPECT_TRUE(UIManager::Instance().GetTop()->IsInteractable());
    Layout::SetSource({});
}

TEST_F(SinglePlayTest, PinsForATimeStandOnNoLaneAfterIt) {
    constexpr int kLent = 33;
    EquipDataKeeper& equipment = *Module<EquipDataKeeper>::Instance();
    const int own = equipment.currentPin()->id;
    equipment.UpdateItem(EquipItem{.uuid = "lent", .id = kLent, .remainDuration = 60});
    equipment.SetEquipPinUuid("lent");
    Frames(1);
    EXPECT_EQ(equipment.currentPin()->id, kLent);
    Clock::Advance(61);
    Frames(1);
    StartLevel(0);
    EXPECT_TRUE(StandPins(own));
}

// Servers name it in a table.
TEST_F(SinglePlayTest, NoLaneIsInASceneThatIsNoHall) {
    for (const SceneConfigData& scene : Module<GameDataHub>::Instance()->GetAllData<SceneConfigData>())
        const_cast<SceneConfigData&>(scene).scenePath = "EquipDisplayScene";
    StartLevel(0);
    EXPECT_EQ(Standing(), 10);
    EXPECT_TRUE(Module<SceneManager>::Instance()->IsSceneLoaded("bl_newscene_01"));
}

TEST_F(SinglePlayTest, ALevelEndsWithTheRoundThatReachesItsGoal) {
    const auto coins = Module<UserInfoKeeper>::Instance()->coin;
    StartLevel(0);
    Bowl(3);
    EXPECT_EQ(Play().currentThrow, 2);
    EXPECT_EQ(Standing(), 7);
    Bowl(7);
    EXPECT_EQ(Play().currentRound, 2);
    EXPECT_EQ(Standing(), 10);
    Bowl(4); // ten, four for the spare and these four are just the goal, but the round isn't over
    EXPECT_EQ(Shown(), EWindow::Battle);
    Bowl(0);
    EXPECT_EQ(Shown(), EWindow::SingleLevelResult);
    EXPECT_TRUE(Find("win").IsActive());
    EXPECT_FALSE(Find("lose").IsActive());
    EXPECT_EQ(Module<UserInfoKeeper>::Instance()->currentLevel, 0);
    EXPECT_EQ(Module<UserInfoKeeper>::Instance()->coin, coins + 200);

    Until([] { return UIManager::Instance().InFront() == EFront::Reward; });
    CloseWhatCovers();
    Press("next");
    Until([] { return Shown() == EWindow::ChooseLevel; });
    EXPECT_TRUE(IsGameState(EGameState::Running));
    EXPECT_FALSE(Module<SinglePlay>::Instance());
    Frames(60);
    EXPECT_TRUE(Find("panel").IsActive()) << "offers the next level";
    EXPECT_FALSE(RegularBowlingScene::Instance()) << "the lane has gone";
    for (EWindow next : {EWindow::ChooseLevel, EWindow::MainPage}) {
        CanvasInput::backPressed.Raise();
        Frames(60);
        EXPECT_EQ(Shown(), next);
    }
}

TEST_F(SinglePlayTest, AReachedGoalIsWonHoweverThePlayerLeaves) {
    const auto passed = [] { return Module<UserInfoKeeper>::Instance()->currentLevel; };
    for (const std::string way : {"giveUp", "retry", "the window's button"}) {
        SCOPED_TRACE(way);
        {
            server::Visit visit(servers->Now().store, {servers->Now().store.PlayerOf(Session::token)});
            visit.Mine<server::LevelProgress>() = {};
            visit.Save();
        }
        servers->PassLevels(0);
        StartLevel(0);
        while (!Play().HasWon()) Bowl(Play().currentThrow == 1 ? 9 : 1);
        UntilShown(EWindow::Battle);
        EXPECT_EQ(passed(), -1) << "a throw is left";
        if (way == "the window's button") {
            EXPECT_FALSE(GameFramework::MayQuit()) << "the server hears of it first";
            Until([&] { return passed() == 0; });
            QuitProgram(false);
            continue;
        }
        CanvasInput::backPressed.Raise();
        Frames(60);
        Press(way.c_str());
        UntilShown(EWindow::SingleLevelResult);
        EXPECT_EQ(passed(), 0);
        GameFramework::gameStateManager()->PopToState(GetString(EGameState::Running));
    }
}

TEST_F(SinglePlayTest, TheLastLevelLeadsToTheMapAlone) {
    int last = 0;
    while (Module<GameDataHub>::Instance()->GetLevelConfig(last + 1)) last++;
    servers->PassLevels(last);
    StartLevel(last);
    while (Shown() != EWindow::SingleLevelResult) Bowl(10);
    EXPECT_FALSE(Find("next").IsActive()) << "there is none";
    Frames(60);
    TapTwice("back"); // once past the reward
    Frames(60);
    UIManager::Instance().ShowWindow(EWindow::SingleLevelResult); // as when one above it closes
    Frames(60);
    TapTwice("back");
    Until([] { return Shown() == EWindow::ChooseLevel; });
    Frames(60);
    EXPECT_EQ(Module<UserInfoKeeper>::Instance()->currentLevel, last);
    EXPECT_FALSE(Find("panel").IsActive());
}

TEST_F(SinglePlayTest, TheLastRoundHasItsExtraThrowsOnFullRacks) {
    StartLevel(0);
    for (int i = 0; i < 4; i++) Bowl(0);
    EXPECT_EQ(Play().currentRound, 3);
    Bowl(10);
    EXPECT_EQ(Standing(), 10);
    Bowl(4);
    EXPECT_EQ(Standing(), 6);
    Bowl(1);
    EXPECT_EQ(Shown(), EWindow::SingleLevelResult);
    EXPECT_EQ(Module<UserInfoKeeper>::Instance()->currentLevel, -1) << "15 of 18";

    Press("next");
    Until([] { return Shown() == EWindow::Battle; });
    EXPECT_EQ(Play().currentRound, 1) << "another go";
    EXPECT_EQ(Standing(), 10);
}

TEST_F(SinglePlayTest, BeginsWithoutTheScoreCard) {
    for (int time = 0; time < 2; time++) {
        StartLevel(0);
        const RectTransform& card = *Find("scores").Find("card")->rect;
        for (int i = 0; i < 20; i++, Frames(1))
            EXPECT_GE(card.WorldCorners()[0].x, card.FindCanvas()->Owner().rect->WorldCorners()[2].x) << i;
        SignalMgr::Raise<EGameEvent::CheckThrowScore>(); // which leaves it there
        Frames(20);
        EXPECT_LT(card.WorldCorners()[2].x, card.FindCanvas()->Owner().rect->WorldCorners()[2].x);
        GameFramework::gameStateManager()->PopToState(GetString(EGameState::Running));
        Frames(5);
    }
}

TEST_F(SinglePlayTest, TheIntroPassesTheFirstObstacles) {
    GameFramework::StartSinglePlay(2);
    Until(
        [] { return RegularBowlingScene::Instance() && Lane().cameraController->Owner().Position().z > 0; });
    Handle<Object> obstacle;
    for (auto& root : Scene::Active().Roots())
        if (root->tag == GameConstDefine::OBSTACLE_TAG) obstacle = *root;
    ASSERT_TRUE(obstacle);
    Until([] { return Play().currentThrow == 1; });
    EXPECT_TRUE(obstacle) << "no other one in its place";
    Bowl(10);
    EXPECT_EQ(Play().currentRound, 2);
    EXPECT_FALSE(obstacle);
}

TEST_F(SinglePlayTest, NobodySeesANewRackStandUp) {
    StartLevel(0);
    const auto seesPinsClosely = [] {
        constexpr float kClose = 6;
        Vec3 pins = Lane().Pins().bowlingPins().front()->Owner().Position();
        return (Lane().cameraController->Owner().Position() - pins).Length() < kClose;
    };
    for (bool staysClose : {true, false}) { // back from those that stand, then a new frame
        Lane().BallEnterPinAreaCinematic(EPlayer::LocalPlayer);
        Frames(100);
        ASSERT_TRUE(seesPinsClosely());
        Bowl(3);
        EXPECT_EQ(seesPinsClosely(), staysClose);
    }
}

TEST_F(SinglePlayTest, AMissCanBeReadBeforeTheNextRound) {
    constexpr int kReadable = 45; // frames
    StartLevel(0);
    Bowl(9); // the last one stands in the corner
    Frames(60);
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
    Frames(60);
    Input::Press(0, {270, 300});
    Frames(1);
    Input::Move(0, {270, 60});
    Frames(20);
    Input::Release(0, {270, 60});
    const Object& miss = *UIManager::Instance().Owner().FindDeep("miss");
    int seen = 0;
    Until([&] {
        seen += miss.IsActive();
        return Play().currentRound == 2;
    });
    EXPECT_GT(seen, kReadable);
}

TEST_F(SinglePlayTest, AVideoDoublesTheReward) {
    TestVideos::Use();
    const auto coins = Module<UserInfoKeeper>::Instance()->coin;
    StartLevel(0);
    while (Shown() != EWindow::SingleLevelResult) Bowl(10);
    Press("double");
    Frames(100);
    EXPECT_EQ(Module<UserInfoKeeper>::Instance()->coin, coins + 2 * 200);
    EXPECT_FALSE(Find("double").Need<Button>().IsInteractable()) << "once";
    server::Visit visit(servers->Now().store, {servers->Now().store.PlayerOf(Session::token)});
    EXPECT_EQ(visit.Mine<server::Wallet>().coin, coins + 2 * 200);
}

TEST_F(SinglePlayTest, AVideoBringsBackTheLastRound) {
    TestVideos::Use();
    StartLevel(0);
    Bowl(10);
    for (int i = 0; i < 4; i++) Bowl(0);
    ASSERT_EQ(Shown(), EWindow::SingleLevelResult);
    Press("replay");
    Frames(60);
    EXPECT_EQ(Shown(), EWindow::Battle);
    EXPECT_EQ(Play().currentRound, 3);
    EXPECT_EQ(Find("goalScore").Need<Text>().Shown(), "10/18");
    EXPECT_TRUE(Find("ball1").IsActive()) << "its balls have their labels";
    Bowl(9);
    Bowl(1);
    Bowl(0);
    EXPECT_EQ(Module<UserInfoKeeper>::Instance()->currentLevel, 0);
}

TEST_F(SinglePlayTest, AVideoOpensTheLevelAfterTheNext) {
    const auto node = [](int number) -> Button& {
        for (auto* level : UIManager::Instance().GetTop()->Owner().AllInChildren<LevelNodeItemView>())
            if (level->Owner().FindDeep("number")->Need<Text>().Shown() == std::to_string(number))
                return level->Owner().Need<Button>();
        throw Fault("no such level");
    };
    const auto isOpen = [&](int number) {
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
    EXPECT_EQ(Module<UserInfoKeeper>::Instance()->currentLevel, 0);
    EXPECT_TRUE(isOpen(3));
}

TEST_F(SinglePlayTest, TheCardShowsMarksAndScores) {
    StartLevel(0);
    for (int pins : {0, 0, 10, 0}) {
        Frames(60); // the card has slid away
        Bowl(pins);
    }
    Frames(200);
    const auto card = [] {
        std::vector<std::string> texts;
        for (auto& round : Find("local").FindDeep("cells")->Children())
            for (const char* text : {"1st", "2nd", "total"})
                texts.push_back(round->Find(text)->Need<Text>().Shown());
        texts.push_back(Find("local").FindDeep("sum")->Need<Text>().Shown());
        return texts;
    };
    EXPECT_THAT(card(), ElementsAre("0", "-", "0", "X", "", "10", "0", "", "0", "10"));
    const Text& most = Find("local").FindDeep("most")->Need<Text>();
    EXPECT_EQ(most.Shown(), "max 40");

    Play().ReTry();
    Bowl(3);
    Frames(10);
    Play().ReTry(); // while the score is still on its way
    Frames(200);
    EXPECT_THAT(card(), ElementsAre("", "", "", "", "", "", "", "", "", "0"));
    EXPECT_EQ(most.Shown(), "max 90");
}

TEST_F(SinglePlayTest, NoticesLeaveScoresAndPinsFree) {
    StartLevel(0);
    UIManager::Instance().ShowTip("Drag down to pull back, then let go.", true);
    Frames(40);
    const Object& notice = *UIManager::Instance().Owner().Find("tip");
    ASSERT_TRUE(notice.IsActive());
    for (const char* needed : {"scores", "goal", "pinPanel"})
        EXPECT_FALSE(Overlap(notice, Find(needed))) << needed;
}

TEST_F(SinglePlayTest, NothingHidesWhatOneAimsAt) {
    StartLevel(0);
    Frames(60);
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
    Until([] { return Find("changeBall").IsActive(); });
    const Object& notice = *UIManager::Instance().Owner().Find("tip");
    for (const auto& [width, height] : {std::pair{540, 960}, {400, 600}, {400, 960}, {1920, 1080}}) {
        Screen::SetSize(width, height);
        Frames(2);
        Tap(Vec2{float(width) / 2, float(height) / 10}); // whoever doesn't pull reads how to throw
        Frames(20);
        ASSERT_TRUE(notice.IsActive());
        EXPECT_FALSE(HidesWhatOneAimsAt(notice)) << width << 'x' << height;
    }
}

TEST_F(SinglePlayTest, ObstaclesWaitForAPausedBall) {
    StartLevel(0);
    Bowl(10);
    const auto& roots = Lane().Owner().GetScene()->Roots();
    const Object& post = **std::ranges::find(roots, "Obstacle", [](auto& root) { return root->tag; });
    Frames(10);
    Play().Pause();
    const Vec3 held = post.Position();
    Frames(10);
    EXPECT_EQ(post.Position(), held);
    Play().Resume();
    Frames(10);
    EXPECT_NE(post.Position(), held);
}

TEST_F(SinglePlayTest, APausedBallIsNotHeard) {
    AudioManager& audio = AudioManager::Instance();
    const auto rolling = [&] {
        const auto& sounds = audio.Sounds();
        const auto ball =
            std::ranges::find(sounds, AudioEnum::ballRolling, [](auto& each) { return each->sound; });
        return ball == sounds.end() ? 0 : (*ball)->audio.Volume();
    };
    const auto music = [&] {
        Frames(100);
        return audio.Music().Tracks().back()->audio.Volume();
    };
    BeginToAim();
    for (finger = 1; finger <= 12; Frames(1)) TouchInMatch();
    Until([&] { return rolling() > 0; });
    Play().Pause();
    for (float volume : {1.f, 0.f, 1.f}) { // the switch is at hand
        audio.SetSoundVolume(volume);
        EXPECT_EQ(rolling(), 0);
    }
    EXPECT_EQ(music(), 1);
    Play().Resume();
    EXPECT_EQ(rolling(), 1);
    EXPECT_LT(music(), 1);
}

TEST_F(SinglePlayTest, ObstaclesAreHitWhereTheyAreSeen) {
    auto& level = const_cast<LevelConfig&>(*Module<GameDataHub>::Instance()->GetLevelConfig(0));
    ObstacleConfig gate{.obstaclePrefab = "Prefab/Obstacle/bar", .zpos = 4}, cart = gate, peg = gate;
    gate.yMove = cart.zMove = peg.rotate = true;
    gate.yMoveSpeed = gate.yMoveRange = cart.zMoveSpeed = cart.zMoveRange = 1;
    cart.zpos = 6;
    peg.zpos = 10;
    peg.rotateSpeed = 180; // over its foot
    constexpr float kTop = 0.28f;
    level.roundObstacleList[0] = {{gate, cart, peg}};
    StartLevel(0);
    std::vector<Object*> obstacles;
    for (auto& root : Lane().Owner().GetScene()->Roots())
        if (root->tag == "Obstacle") obstacles.push_back(root.get());
    ASSERT_EQ(obstacles.size(), 3);
    for (int moment = 0; moment < 12; moment++) {
        Frames(7);
        for (const Object* obstacle : obstacles)
            for (const float height : {0.02f, 0.26f, 0.3f}) {
                const Vec3 place = obstacle->ToWorld({0, height, 0}), aside{0.4f, 0, 0};
                if (place.y < 0.01f) continue; // below the lane
                EXPECT_EQ(Physics::Raycast(place - aside, place + aside) == obstacle, height < kTop)
                    << "at " << height << ", moment " << moment;
            }
    }
}

TEST_F(SinglePlayTest, ABallThatAPostThrowsAsideStaysInItsLane) {
    auto& level = const_cast<LevelConfig&>(*Module<GameDataHub>::Instance()->GetLevelConfig(0));
    level.roundObstacleList[0] = {{{.obstaclePrefab = "Prefab/Obstacle/post", .zpos = 6}}};
    StartLevel(0);
    Physics::SetAutomatic(false);
    constexpr float kGutter = 0.95f, kBelow = -0.3f; // its outer edge, and deeper than it is
    constexpr float kRack = 10.7f;
    BowlingBall& ball = Lane().bowlingBall();
    for (int i = -12; i <= 12; i++) {
        Lane().Balls().ResetBall();
        Lane().SetBallPositionByHorizonPos(0.0125f * float(i));
        ball.Throw({.velocityZ = 9});
        float furthest = 0, lowest = 0;
        while (ball.Owner().Position().z < kRack && !Lane().IsBallTooSlow()) { // then the throw is over
            Physics::Step();
            furthest = std::max(furthest, std::abs(ball.Owner().Position().x));
            lowest = std::min(lowest, ball.Owner().Position().y);
        }
        EXPECT_LT(furthest, kGutter) << i;
        EXPECT_GT(lowest, kBelow) << i;
    }
}

TEST_F(SinglePlayTest, ObstaclesChangeWithTheRound) {
    const auto obstacles = [] {
        return std::ranges::count_if(Lane().Owner().GetScene()->Roots(),
                                     [](auto& root) { return root->tag == "Obstacle"; });
    };
    const LevelConfig& level = *Module<GameDataHub>::Instance()->GetLevelConfig(0);
    StartLevel(0);
    for (int round = 1; round <= 3; round++) {
        EXPECT_EQ(obstacles(), std::ssize(level.roundObstacleList[round - 1].obstacleList));
        if (round < 3) Bowl(0), Bowl(0);
    }
    Lane().RoundObstacleSetup(level, 4);
    EXPECT_EQ(obstacles(), 0) << "no such round";
}

TEST_F(SinglePlayTest, TheBallCanBeChangedUntilItIsThrown) {
    StartLevel(0);
    Frames(60);
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
    Frames(60);
    Input::Press(0, {270, 300});
    Frames(10);
    EXPECT_FALSE(Find("changeBall").IsActive());
    Screen::SetSize(kHeight, kWidth); // in the middle of it
    Frames(5);
    Input::Move(0, {480, 500}); // given up
    Frames(1);
    Input::Release(0, {480, 500});
    Frames(1);
    EXPECT_TRUE(Find("changeBall").IsActive());
    Input::Press(0, {480, 100});
    Frames(1);
    Play().Pause(); // in the middle of a pull
    Input::Release(0, {480, 100});
    Frames(1);
    Play().Resume();
    EXPECT_TRUE(Find("changeBall").IsActive());
    TapTwice("changeBall");
    Frames(60);
    EXPECT_TRUE(Find("ball1").IsActive()) << "to be chosen again";
}

// With a finger, and physics as it runs: what the aim line promises is what the ball does.
TEST_F(SinglePlayTest, AFingerThatGoesSidewaysAboveTheBallPlacesIt) {
    StartLevel(0);
    Frames(50);
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
    Until([] { return Find("changeBall").IsActive(); });
    const BowlingBall& ball = *Lane().Balls().bowlingBall();
    const Vec3 top = ball.Owner().Position() + Vec3::Up() * ball.realRadius();
    const Vec2 above = Lane().cameraController->Owner().Need<Camera>().WorldToScreen(top).XY() + Vec2{0, 15};
    const float before = Lane().GetBallHorizonNormalizePos();
    Input::Press(0, above);
    Frames(2);
    for (float way = 0; way <= 120; way += 20) Input::Move(0, above + Vec2{way, -way / 8}), Frames(2);
    Input::Release(0, above + Vec2{120, -15});
    Frames(100);
    EXPECT_GT(Lane().GetBallHorizonNormalizePos(), before + 0.1f);
    EXPECT_TRUE(Find("changeBall").IsActive()) << "nothing was thrown";
}

TEST_F(SinglePlayTest, TheBallRollsAlongItsAimLine) {
    StartLevel(0);
    Frames(60);
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
    Frames(60);
    Input::Press(0, {270, 300});
    Frames(1);
    Input::Move(0, {330, 60}); // drawn back and to the right
    Frames(20);
    const LineRenderer* line = nullptr;
    for (auto& root : Scene::Active().Roots())
        if (root->name == "BallArc") line = root->Get<LineRenderer>();
    ASSERT_TRUE(line && line->Owner().IsActive());
    const std::vector<Vec3> promised = line->points;
    Input::Release(0, {330, 60});
    Until([] { return Physics::IsAutomatic(); });

    Play().Pause();
    const Vec3 held = Lane().bowlingBall().Owner().Position();
    Frames(20);
    EXPECT_EQ(Lane().bowlingBall().Owner().Position(), held);
    Play().Resume();

    float furthest = 0;
    std::size_t next = 0;
    Vec3 before = held;
    for (int i = 0; i < 200 && next < promised.size(); i++) {
        const Vec3 ball = Lane().bowlingBall().Owner().Position();
        for (; next < promised.size() && promised[next].z <= ball.z; next++) {
            const float part = ball.z > before.z ? (promised[next].z - before.z) / (ball.z - before.z) : 1;
            furthest = std::max(furthest, std::abs(Lerp(before, ball, part).x - promised[next].x));
        }
        before = ball;
        Frames(1);
    }
    EXPECT_EQ(next, promised.size());
    EXPECT_LT(furthest, 0.04f) << "no hand is quite steady";
}

// A play whose throws need no finger.
class Lesson : public SinglePlay {
public:
    std::string strike;
    std::string ScriptedStrike() const override { return strike; }
    int FirstScore() const { return scores.GetThrowScore(1, 1); }

    static Lesson& Start(const std::function<void(const std::function<bool()>&)>& until) {
        Module<MatchInfoKeeper>::Instance()->InitialzieSingleLevel(
            0, Module<EquipDataKeeper>::Instance()->useEquipBallList);
        Lesson& play = Module<Lesson>::Create();
        play.PrepareScene([&] { play.StartPlay(); });
        until([&] { return play.Updated().currentThrow == 1; });
        SignalMgr::Raise<EGameEvent::ChooseBallClick>(0);
        int frames = 60;
        until([&] { return frames-- <= 0; });
        return play.Updated();
    }
    Lesson& Updated() {
        Update();
        return *this;
    }
    void Throw(const ThrowParam& thrown) {
        throwParam = thrown;
        throwStates.ChangeState(GetString(EBowlingPlayState::SingleBallPullBack));
    }
};

TEST_F(SinglePlayTest, ARecordedStrikeCanStandInForAThrow) {
    Lesson& play = Lesson::Start(Until);
    play.strike = "StraightStrike";
    const Object& ball = play.Lane().bowlingBall().Owner();
    const Vec3 hand = ball.Position();
    play.Throw({.velocityX = 1, .velocityZ = 4}); // would miss
    float slowest = 100, fastest = 0;             // from the last of its swing on
    Until([&] {
        const Vec3 before = ball.Position();
        const float way = (play.Updated().Lane().bowlingBall().Owner().Position() - before).Length();
        if (ball.Position().z <= before.z || before.z < hand.z - 0.4f) return false;
        slowest = std::min(slowest, way);
        fastest = std::max(fastest, way);
        return before.z > hand.z + 2;
    });
    EXPECT_GT(slowest, 0.95f * fastest) << "it rolls on as it was swung";
    Until([&] { return play.Updated().currentRound == 2; });
    EXPECT_EQ(play.FirstScore(), 10);
    Module<Lesson>::Destroy();
}

TEST_F(SinglePlayTest, AStrikeIsShownTwiceAndCountsOnce) {
    Lesson& play = Lesson::Start(Until);
    const auto standing = [&] {
        play.Update();
        return std::ranges::count_if(play.Lane().Pins().bowlingPins(),
                                     [](auto& pin) { return !pin->isFallen(); });
    };
    play.Lane().Pins().SetChance(0);
    play.Lane().ResetAll();
    play.Throw({.velocityX = 0.03f, .velocityZ = 6.5f});
    for (int pins : {0, 10}) Until([&] { return standing() == pins; });
    const Object* banner = UIManager::Instance().Owner().FindDeep("replay");
    ASSERT_TRUE(banner);
    EXPECT_TRUE(banner->IsActive()) << "it says so";
    const Object& ball = play.Lane().bowlingBall().Owner();
    const auto top = [&] { return ball.Rotation() * Vec3::Up(); };
    float turned = 0; // radians
    Until([&] {
        const Vec3 before = top();
        const bool isOver = standing() == 0;
        turned += (top() - before).Length();
        return isOver;
    });
    EXPECT_GT(turned, 2) << "it rolls";
    const Object* word = UIManager::Instance().Owner().FindDeep("strike");
    Until([&] { return play.Updated().currentRound == 2 || word->IsActive(); });
    for (auto& pin : play.Lane().Pins().bowlingPins())
        EXPECT_TRUE(!pin->Owner().IsActive() || (pin->Owner().Rotation() * Vec3::Up()).y < 0.5f)
            << "it still falls";
    Until([&] { return play.Updated().currentRound == 2; });
    EXPECT_FALSE(banner->IsActive());
    EXPECT_EQ(play.FirstScore(), 10);
    Module<Lesson>::Destroy();
}

TEST_F(SinglePlayTest, OnlyALaneThatLoadsForLongIsWaitedFor) {
    constexpr float kLong = 5;
    GameFramework::StartSinglePlay(0);
    const Object& sign = *UIManager::Instance().Owner().FindDeep("spinner");
    World::RunFrame(kLong, false);
    EXPECT_TRUE(sign.IsActive());
    Until([] { return Play().sceneReady; });
    Frames(3);
    while (Play().currentThrow == 0) {
        Frames(1);
        ASSERT_FALSE(sign.IsActive()) << "the flight over it isn't waiting";
    }
}

// From the end of its swing to the pins, whatever time frames take.
TEST_F(SinglePlayTest, ABallRollsOnInTheGutterAsItCame) {
    constexpr float kSpeed = 6, kMostAside = 1.6f; // metres a second
    for (const auto& [rate, side] : {std::pair{30.f, 1.f}, {60.f, -1.f}, {144.f, 1.f}}) {
        Lesson& play = Lesson::Start(Until);
        const Object& ball = play.Lane().bowlingBall().Owner();
        Vec3 place = ball.Position();
        const float swung = place.z - 0.5f;
        play.Throw({.velocityX = side, .velocityZ = kSpeed});
        while (play.Lane().Geometry().Progress(place) < 0.9f) {
            Input::NextFrame();
            World::RunFrame(1 / rate, false);
            play.Update();
            const Vec3 speed = (ball.Position() - place) * rate;
            const bool swings = speed.z <= 0 || place.z < swung;
            place = ball.Position();
            if (swings) continue;
            ASSERT_NEAR(speed.z, kSpeed, 0.1f) << rate << ", at " << place.z;
            ASSERT_LT(std::max(std::abs(speed.x), std::abs(speed.y)), kMostAside)
                << rate << ", at " << place.z;
        }
        EXPECT_NEAR(place.x, side * play.Lane().Geometry().gutterOffset, 0.01f);
        Module<Lesson>::Destroy();
    }
}

static float MusicLoudness() { return AudioManager::Instance().Music().Tracks().back()->audio.Volume(); }

TEST_F(SinglePlayTest, MusicIsQuieterDuringAThrowOnly) {
    Lesson& play = Lesson::Start(Until);
    EXPECT_EQ(MusicLoudness(), 1);
    play.Throw({.velocityX = 1, .velocityZ = 4});
    Until([&] { return play.Updated().currentThrow == 2 || MusicLoudness() < 0.6f; });
    EXPECT_EQ(play.currentThrow, 1);
    Until([&] { return play.Updated().currentThrow == 2; });
    Frames(60);
    EXPECT_EQ(MusicLoudness(), 1);
    Module<Lesson>::Destroy();
}

// Whatever the throw is at: a ball being chosen, rolling up, aimed, swung, on the lane, among the pins, all
// of which are then shown falling again.
TEST_F(SinglePlayTest, CanBeRetriedAndLeftAtAnyMoment) {
    const auto components = [] {
        std::size_t count = 0;
        for (auto& root : Scene::Active().Roots()) count += root->AllInChildren<Component>().size();
        return count;
    };
    const auto goTo = [](int moment) {
        Frames(60);
        if (moment == 0) return;
        SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
        Frames(moment == 1 ? 5 : 60);
        if (moment < 3) return;
        Input::Press(0, {270, 300});
        Frames(1);
        Input::Move(0, {270, 20});
        Frames(10);
        Input::Release(0, {270, 20});
        Frames(10);
        if (moment > 3) Until([] { return Physics::IsAutomatic(); });
        if (moment < 5) return;
        Until([] { return Lane().bowlingBall().isHitPin(); });
        Frames(moment == 5 ? 5 : 90);
        const bool fell =
            std::ranges::any_of(Lane().Pins().bowlingPins(), [](auto& pin) { return pin->isFallen(); });
        EXPECT_TRUE(moment == 5 || fell);
    };
    std::set<std::size_t> left;
    for (int moment : {6, 5, 4, 3, 2, 1, 0, 6}) {
        SCOPED_TRACE(moment);
        StartLevel(0);
        Frames(150);
        const Vec3 view = Lane().cameraController->Owner().Position();
        goTo(moment);
        CanvasInput::backPressed.Raise();
        Frames(20);
        TapTwice("retry");
        Frames(150);
        EXPECT_EQ(Play().currentRound, 1);
        EXPECT_EQ(Standing(), 10);
        EXPECT_LT((Lane().cameraController->Owner().Position() - view).Length(), 0.01f);

        goTo(moment);
        CanvasInput::backPressed.Raise();
        Frames(20);
        TapTwice("giveUp");
        Until([] { return Shown() == EWindow::ChooseLevel; });
        Frames(60);
        EXPECT_FALSE(Module<SinglePlay>::Instance());
        EXPECT_EQ(MusicLoudness(), 1);
        left.insert(components());
    }
    EXPECT_EQ(left.size(), 1) << "something stays behind";
}

TEST_F(SinglePlayTest, TheBallsThatAreLeftRollOutOfThePicture) {
    StartLevel(0);
    Frames(100);
    SignalMgr::Raise<EGameEvent::ChooseBallClick>(0);
    WatchBallsLeave(30);
}

TEST_F(SinglePlayTest, CanOfferOneBallOnly) {
    StartLevel(0);
    Frames(100);
    Lane().offeredBall = 1;
    std::vector<int> chosen;
    auto click = SignalMgr::Subscribe<EGameEvent::ChooseBallClick>([&](int ball) { chosen.push_back(ball); });
    const auto& camera = Lane().cameraController->Owner().Need<Camera>();
    for (int slot : {0, 2, 1}) {
        const Vec3 spot = Lane().GetBallStartPosition() + Vec3{0.3f * float(slot - 1), 0.1f, -0.8f};
        Input::Press(0, camera.WorldToScreen(spot).XY());
        Frames(1);
        Input::Release(0, camera.WorldToScreen(spot).XY());
        Frames(1);
    }
    EXPECT_EQ(chosen, std::vector{1});
}

TEST_F(SinglePlayTest, ATapOnABallsNameChoosesIt) {
    StartLevel(0);
    Frames(100);
    Object& plate = *Find("ball3").Find("plate");
    Press(plate);
    Until([] { return Module<MatchInfoKeeper>::Instance()->curChooseBallIndex == 2; });
    EXPECT_FALSE(CanvasInput::IsOverInterface(Canvas::Main().ToScreen(plate.Position())))
        << "a throw may begin there";
}
