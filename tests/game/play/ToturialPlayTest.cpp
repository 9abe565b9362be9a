// The tutorial in the whole game: two lessons, a question about them, and the choice of a nation.
#include "game/play/ToturialPlay.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/render/Camera.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/play/battle/BowlingOperationUI.h"
#include "game/play/battle/ToturialWindow.h"
#include "game/ui/guide/Guide.h"
#include "tests/game/api/TestServer.h"
#include "tests/game/play/PlayTest.h"

using namespace engine;
using namespace game;
using Stage = ToturialPlay::EStage;

namespace {

class ToturialPlayTest : public PlayTest {
protected:
    ToturialPlayTest() {
        GameFramework::StartTutorial();
        Until([] { return Window() && Window()->IsMasked(); });
    }

    static ToturialPlay& Play() { return *Module<ToturialPlay>::Instance(); }
    static ToturialWindow* Window() {
        return static_cast<ToturialWindow*>(UIManager::Instance().GetWindow(EWindow::Toturial));
    }
    static void Reach(Stage stage) {
        Until([&] { return Play().currentStage() == stage; });
    }
    static Vec2 OnScreen(Vec3 place) {
        return Lane().cameraController->Owner().Need<Camera>().WorldToScreen(place).XY();
    }
    static Vec2 Ball() { return OnScreen(Lane().bowlingBall().Owner().Position()); }

    using PlayTest::Press;
    static void Press(Vec2 place) {
        Input::Press(0, place);
        Frames(8); // long enough to count as a pull
    }
    static void Move(Vec2 place) {
        Input::Move(0, place);
        Frames(30);
    }
    static void Release(Vec2 place) {
        Input::Release(0, place);
        Frames(2);
    }
    static void Tap(Vec2 place) {
        Press(place);
        Release(place);
    }

    // Past the words, and a ball: first one that can't be had.
    static void ChooseBall() {
        Tap({100, 700});
        Frames(50);
        const Vec3 slot = Lane().GetBallStartPosition() - Lane().Axes().forward * 0.8f + Vec3::Up() * 0.1f;
        const Stage before = Play().currentStage();
        Tap(OnScreen(slot + Lane().Axes().right * 0.3f));
        Frames(60);
        EXPECT_EQ(Play().currentStage(), before);
        Tap(OnScreen(slot));
    }
    static void ThrowStraight() {
        ChooseBall();
        Reach(Stage::stage2);
        Frames(50);
        Press(Ball());
        Move(Window()->MiddleTarget());
        Release(Ball());
    }
    static std::string Words() { return Window()->Owner().FindDeep("words")->Need<Text>().Shown(); }
    // What the hand on the screen does, from one end to the other; nothing while it is away.
    static std::optional<std::pair<Vec2, Vec2>> ShownMove() {
        const Object& hand = *Window()->Owner().FindDeep("hand");
        std::vector<Vec2> way;
        for (int i = 0; i < 160; i++) {
            Frames(1);
            if (hand.Need<CanvasGroup>().alpha > 0) way.push_back(Canvas::Main().ToScreen(hand.Position()));
        }
        if (way.empty()) return {};
        return std::pair(std::ranges::max(way, {}, &Vec2::x), std::ranges::min(way, {}, &Vec2::x));
    }
    static void SlideToSpot() {
        const auto shown = ShownMove();
        ASSERT_TRUE(shown);
        Press(shown->first);
        EXPECT_EQ(Play().currentStage(), Stage::stage5);
        Move(shown->second);
        EXPECT_EQ(Play().currentStage(), Stage::stage6);
        Release(shown->second);
    }
    // Both, up to the question about them.
    static void TakeLessons() {
        ThrowStraight();
        EXPECT_EQ(Play().currentStage(), Stage::stage1Throw);
        Reach(Stage::newStage2);
        EXPECT_EQ(Lane().Pins().bowlingPins().size(), 10u);
        ChooseBall();
        EXPECT_LT(WatchView(80), kGlide);
        Reach(Stage::stage4);
        SlideToSpot();
        Press(Ball());
        Move(Window()->AdvancedTarget());
        EXPECT_EQ(Play().currentStage(), Stage::stage6WithinArea);
        Release({10, 900}); // wherever: the stick stays on the target
        EXPECT_EQ(Play().ScriptedStrike(), "CurveStrike");

        Until([] { return UIManager::Instance().GetPopupWindow(EWindow::Quest); });
        Frames(60);
    }
};

}

TEST_F(ToturialPlayTest, LeadsThroughTwoStrikesToTheNation) {
    TakeLessons();
    UIManager& ui = UIManager::Instance();
    const std::int64_t cash = Player().cash;
    const Object& question = ui.GetPopupWindow(EWindow::Quest)->Owner();
    EXPECT_EQ(question.FindDeep("content")->Need<Text>().Shown(), "Was the tutorial clear?");
    Press(*question.FindDeep("yes"));
    Until([&] { return ui.GetPopupWindow(EWindow::ChooseNation); });
    EXPECT_GT(Player().cash, cash);
    Frames(30);
    Input::PressKey({Key::Back});
    Frames(30);
    WindowBase* nations = ui.GetPopupWindow(EWindow::ChooseNation);
    ASSERT_TRUE(nations) << "it has to be answered";

    servers.reset();
    TestServer server;
    for (const char* route : {"UserUpdateNation", "AdLog", "EventLog"})
        server.ReplyTo(route, EErrorCode::ServerInnerError);
    const auto isAsked = [&] { return ui.GetPopupWindow(EWindow::CommonPopup) != nullptr; };
    Press(*nations->Owner().FindDeep("Nation"));
    Press(*nations->Owner().FindDeep("freeChoose"));
    Until(isAsked);
    Press(*ui.Front()->Owner().FindDeep("ok")); // once more
    EXPECT_FALSE(isAsked());
    Until(isAsked);
    Frames(50);
    Input::PressKey({Key::Back});
    Frames(50);
    EXPECT_FALSE(Module<ToturialPlay>::Instance());
    EXPECT_EQ(ui.GetTop()->WindowId(), EWindow::MainPage) << "the server can't keep him here";
}

TEST_F(ToturialPlayTest, GoesOnWhereTheGameWasClosed) {
    const auto closeAndStart = [] {
        GameFramework::ReloadGame();
        Frames(1);
        Until([] { return GameFramework::IsLoginSuccess; });
        GameFramework::StartTutorial();
        Frames(50);
    };
    TakeLessons();
    for (bool isAsked : {true, false}) {
        closeAndStart();
        EXPECT_FALSE(Module<ToturialPlay>::Instance());
        EXPECT_TRUE(UIManager::Instance().GetPopupWindow(EWindow::ChooseNation));
        ASSERT_EQ(UIManager::Instance().Front()->WindowId() == EWindow::Quest, isAsked);
        if (!isAsked) continue;
        Press(*UIManager::Instance().Front()->Owner().FindDeep("yes"));
        Until([] { return !UIManager::Instance().GetPopupWindow(EWindow::Quest); });
    }
    Press(*UIManager::Instance().Front()->Owner().FindDeep("Nation"));
    Press(*UIManager::Instance().Front()->Owner().FindDeep("freeChoose"));
    Until([] { return !UIManager::Instance().GetPopupWindow(EWindow::ChooseNation); });
    closeAndStart();
    EXPECT_EQ(Shown(), EWindow::MainPage);
    EXPECT_FALSE(UIManager::Instance().GetPopupWindow(EWindow::ChooseNation));
    EXPECT_EQ(GuideManager::guideTutorialStage, GuideManager::GUIDE_TUTORIAL_CLICK_BALL);

    GuideManager::guidingTutorial = true;
    SignalMgr::Raise<EGameEvent::OnTutorialSevenDayAnimFinish>(); // the ball of the seventh day was seen
    for (int i = 0; i < 2; i++) {
        closeAndStart();
        EXPECT_EQ(GuideManager::guideTutorialStage, GuideManager::GUIDE_TUTORIAL_PVP);
    }
}

TEST_F(ToturialPlayTest, BeginsTheLessonAgainAfterAnEarlyRelease) {
    ChooseBall();
    Reach(Stage::stage2);
    Frames(50);
    Press(Ball());
    Release(Ball());
    EXPECT_EQ(Play().currentStage(), Stage::errorRelease);
    Press(Ball());
    Move(Window()->MiddleTarget());
    EXPECT_EQ(Play().currentStage(), Stage::errorRelease) << "not yet";
    Release(Ball());
    Frames(20);
    EXPECT_EQ(Play().currentStage(), Stage::stage2);
    EXPECT_EQ(Words(), "Not yet! Drag from the ball to the dot until it turns green.");
    Press(Ball());
    Move(Window()->MiddleTarget());
    EXPECT_EQ(Play().currentStage(), Stage::stage3);
}

TEST_F(ToturialPlayTest, GoesBackAStepWhenTheBallLeavesItsSpot) {
    ThrowStraight();
    Reach(Stage::newStage2);
    ChooseBall();
    Reach(Stage::stage4);
    SlideToSpot();
    Lane().SetBallPositionByHorizonPos(0);
    Reach(Stage::stage5);
    Press({270, 700}); // above the line the finger slides
    Move({30, 700});   // at once, far beyond it
    EXPECT_EQ(Play().currentStage(), Stage::stage6);
    Release({30, 700});

    Press({270, 700}); // as was taught just now
    Move({100, 700});
    Release({100, 700});
    EXPECT_EQ(Play().currentStage(), Stage::stage6);
    EXPECT_NEAR(Lane().GetBallHorizonNormalizePos(), ToturialPlay::kSpot, 0.001f);
    Press({270, 700});
    Move(Window()->AdvancedTarget());
    EXPECT_EQ(Play().currentStage(), Stage::stage6WithinArea);
}

TEST_F(ToturialPlayTest, BeginsAnewWhereverItIs) {
    ThrowStraight();
    Reach(Stage::newStage2);
    ChooseBall();
    Play().ReplayToturial(); // while the next lesson waits to begin
    Frames(150);
    EXPECT_EQ(Play().currentStage(), Stage::stage1);
    ThrowStraight();
    EXPECT_EQ(Play().currentStage(), Stage::stage1Throw);
    Reach(Stage::newStage2);
}

TEST_F(ToturialPlayTest, OffersToRepeatACurveThatHitNothing) {
    ThrowStraight();
    Reach(Stage::newStage2);
    ChooseBall();
    Reach(Stage::stage4);
    const auto answer = [](const char* button) {
        Press(*UIManager::Instance().Front()->Owner().FindDeep(button));
        Frames(50);
    };
    SlideToSpot();
    Play().FinishToturialTip();
    answer("ok");
    SlideToSpot();
    Play().FinishToturialTip();
    answer("no");
    answer("ok");
    Until([] { return UIManager::Instance().GetPopupWindow(EWindow::ChooseNation) != nullptr; });
}

TEST_F(ToturialPlayTest, LeadsOrdinaryHandsToTheDotInEachWindow) {
    for (const Vec2 window : {Vec2{540, 960}, {405, 720}, {480, 640}, {1920, 1080}}) {
        SCOPED_TRACE(window.x);
        Screen::SetSize(int(window.x), int(window.y));
        Play().ReplayToturial();
        ChooseBall();
        Reach(Stage::stage2);
        Frames(50);
        for (unsigned seed = 0; seed < 10; seed++) {
            Hand hand(seed);
            hand.slant = 0;
            Input::Press(0, Ball());
            for (const Vec2 place : hand.Way(Ball(), Window()->MiddleTarget())) {
                Frames(1);
                Input::Move(0, place);
            }
            Frames(1);
            EXPECT_EQ(Play().currentStage(), Stage::stage3);
            Input::Cancel(0);
            Reach(Stage::errorRelease);
            Reach(Stage::stage2);
        }
    }
}

TEST_F(ToturialPlayTest, TakesAPullFromTheDotButNoTap) {
    ChooseBall();
    Reach(Stage::stage2);
    Frames(50);
    const Vec2 edge = Window()->MiddleTarget() + Vec2{30, 0};
    Tap(edge);
    Frames(60);
    EXPECT_EQ(Play().currentStage(), Stage::stage2);
    Press(edge);
    Move(edge - Vec2{0, 10}); // a hand that trembles
    EXPECT_EQ(Play().currentStage(), Stage::stage2);
    Move(edge - Vec2{0, 50});
    EXPECT_EQ(Play().currentStage(), Stage::stage3);
}

// They do the same again and again until the words say something else, and then what these say.
TEST_F(ToturialPlayTest, LetsStubbornLearnersThrough) {
    enum class At { Ball, Goal, Edge, Start }; // the goal: a dot, or the ball's ring
    struct Place {
        At at;
        Vec2 beside = {}; // canvas units
    };
    struct Learner {
        const char* what;
        Place from, to;
        int frames = 8, times = 1;
    };
    constexpr Learner kAsTold{"from the ball to the goal", {At::Ball}, {At::Goal}};
    constexpr Learner kLearners[] = {
        {"on the ball, slowly", {At::Ball}, {At::Goal}, 90},
        {"on the ball, at once", {At::Ball}, {At::Goal}, 1},
        {"35 units beside", {At::Ball}, {At::Goal, {35, 0}}},
        {"35 units before", {At::Ball}, {At::Goal, {-25, 25}}},
        {"short strokes", {At::Ball}, {At::Start, {0, -60}}},
        {"short strokes, twice quickly", {At::Ball}, {At::Start, {0, -60}}, 2, 2},
        {"taps on the ball, twice quickly", {At::Ball}, {At::Start}, 1, 2},
        {"above the ball", {At::Ball, {0, 160}}, {At::Goal}},
        {"sideways above the ball", {At::Ball, {0, 160}}, {At::Start, {-200, 0}}},
        {"the other way", {At::Ball, {0, 160}}, {At::Start, {200, 0}}},
        {"a tap on the goal", {At::Goal}, {At::Start}},
        {"down from the goal", {At::Goal}, {At::Start, {0, -60}}},
        {"from the goal to the ball", {At::Goal}, {At::Ball}},
        {"below the goal", {At::Goal, {0, -90}}, {At::Start, {0, -60}}},
        {"up to the goal", {At::Goal, {0, -90}}, {At::Goal}},
        {"down the screen's edge", {At::Edge}, {At::Start, {0, -60}}},
        {"from the screen's edge", {At::Edge}, {At::Goal}},
    };
    const auto find = [](const Place& place, Vec2 start) {
        const Stage stage = Play().currentStage();
        Vec2 goal = OnScreen(Lane().GetBallStartPosition() + Lane().Axes().right * ToturialPlay::kSpot);
        if (stage == Stage::stage2) goal = Window()->MiddleTarget();
        if (stage == Stage::stage6) goal = Window()->AdvancedTarget();
        Vec2 there = start;
        if (place.at == At::Ball) there = Ball();
        if (place.at == At::Goal) there = goal;
        if (place.at == At::Edge) there = {2, goal.y};
        return there + place.beside * Canvas::Main().Scale();
    };
    const auto tries = [&](const Learner& learner) {
        const Vec2 from = find(learner.from, {}), to = find(learner.to, from);
        for (int time = 0; time < learner.times; time++) {
            Input::Press(0, from);
            for (int frame = 1; frame <= learner.frames; frame++) {
                Frames(1);
                Input::Move(0, Lerp(from, to, float(frame) / float(learner.frames)));
            }
            Frames(1);
            Input::Release(0, to);
            Frames(2);
        }
    };
    const auto resize = [](Vec2 window) { Screen::SetSize(int(window.x), int(window.y)); };
    const auto learns = [&](const Learner& learner, Vec2 window, Stage until) {
        constexpr int kReads = 70, kPatience = 10;
        resize({800, 600}); // in the middle of the step
        Frames(kReads);
        resize(window);
        const std::string first = Words();
        const auto hasLearned = [&] { return Play().currentStage() == until; };
        Frames(kReads);
        for (int count = 0; !hasLearned(); count++) {
            ASSERT_LT(count, kPatience) << Words();
            tries(Words() == first ? learner : kAsTold);
            for (int frame = 0; frame < kReads && !hasLearned(); frame++) Frames(1);
        }
    };
    for (const Vec2 window : {Vec2{540, 960}, {405, 720}, {1920, 1080}}) {
        resize(window);
        for (const Learner& learner : kLearners) {
            SCOPED_TRACE(Concat(learner.what, ", ", window.x));
            Play().ReplayToturial();
            ChooseBall();
            Reach(Stage::stage2);
            learns(learner, window, Stage::stage1Throw);
            Reach(Stage::newStage2);
            ChooseBall();
            Reach(Stage::stage4);
            learns(learner, window, Stage::stage6);
            learns(learner, window, Stage::stage6Throw);
            if (HasFatalFailure()) return;
        }
    }
}

// A ratio of 0.01 is 10.8 canvas units.
TEST_F(ToturialPlayTest, TeachesASlideThatWorksLater) {
    ThrowStraight();
    Reach(Stage::newStage2);
    ChooseBall();
    Frames(60);
    Tap(Ball()); // once more, while he reads
    Reach(Stage::stage4);
    const auto shown = ShownMove();
    ASSERT_TRUE(shown);
    const Vec2 below = Ball() - Vec2{0, 80};
    Press(below); // later, this draws the stick
    Move(below - Vec2{80, 0});
    Release(below);
    EXPECT_NEAR(Lane().GetBallHorizonNormalizePos(), 0, 0.01f);
    EXPECT_EQ(Words(), "Drag the ball sideways until it lies in the green ring.");
    const auto grabbed = ShownMove();
    ASSERT_TRUE(grabbed);
    EXPECT_LT((grabbed->first - Ball()).Length(), 10);
    SlideToSpot();
    Frames(10);
    EXPECT_EQ(Words(), "Drag to the dot. That aims beside the front pin!");
    Tap(Ball());
    EXPECT_TRUE(ShownMove()) << "the curve is still to be shown";
    EXPECT_EQ(Words(), "Not yet! Drag from the ball to the dot until it turns green.");

    for (const auto& [from, to] : {*shown, *grabbed}) {
        BeginToAim();
        Press(from);
        Move(to);
        EXPECT_NEAR(Lane().GetBallHorizonNormalizePos(), ToturialPlay::kSpot, 0.02f);
        Release(to);
        Frames(10);
        EXPECT_TRUE(Find("changeBall").IsActive()) << "nothing is thrown";
    }
}

TEST_F(ToturialPlayTest, TakesABallThatIsLeftInItsRing) {
    for (const float across : {-0.1f, -0.13f, -0.19f, -0.22f}) {
        SCOPED_TRACE(across);
        Play().ReplayToturial();
        ThrowStraight();
        Reach(Stage::newStage2);
        ChooseBall();
        Reach(Stage::stage4);
        const Vec2 ball = Ball();
        const Vec2 to = ball + Vec2{across / Lane().SlideOfScreen() * BowlingOperationUI::HandWidth(), 0};
        Press(ball);
        Move(to);
        Release(to);
        Frames(10);
        EXPECT_EQ(Play().currentStage(), across < -0.115f ? Stage::stage6 : Stage::stage5);
    }
}

TEST_F(ToturialPlayTest, TargetsAreRound) {
    constexpr float kUnit = 1 / 1080.f;
    const float down = 518 / (0.36f * 1920), above = (518 - 76) / (0.36f * 1920);
    EXPECT_TRUE(Window()->WithinStage1Area({74 * kUnit, down}));
    EXPECT_FALSE(Window()->WithinStage1Area({76 * kUnit, down}));
    EXPECT_FALSE(Window()->WithinStage1Area({0, above}));
    EXPECT_TRUE(Window()->WithinStage6Area({(151 + 74) * kUnit, down}));
    EXPECT_FALSE(Window()->WithinStage6Area({(151 - 76) * kUnit, down}));
    EXPECT_FALSE(Window()->WithinStage6Area({151 * kUnit, above}));
    constexpr float kBelow = 0.9f; // the stick goes no further than to the targets
    EXPECT_TRUE(Window()->WithinStage1Area({0, kBelow}));
    EXPECT_TRUE(Window()->WithinStage6Area({151 * kUnit, kBelow}));
}
