// The tutorial in the whole game: two lessons, a question about them, and the choice of a nation.
#include "game/play/ToturialPlay.h"

#include "engine/canvas/CanvasGroup.h"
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
    static Stage Now() { return Play().currentStage(); }
    static void Reach(Stage stage) {
        Until([&] { return Now() == stage; });
    }
    static Vec2 Ball() { return OnScreen(BallPlace()); }
    static std::string Words() { return PartOf(Window()->Owner(), "words").Need<Text>().Shown(); }

    // ---- a finger at places in pixels
    static void PutFinger(Vec2 place) {
        Input::Press(0, place);
        Frames(8); // long enough to count as a pull
    }
    static void MoveFinger(Vec2 place) {
        Input::Move(0, place);
        Frames(30);
    }
    static void LiftFinger(Vec2 place) {
        Input::Release(0, place);
        Frames(2);
    }
    static void Tap(Vec2 place) {
        PutFinger(place);
        LiftFinger(place);
    }

    // ---- the steps of a lesson
    // Past the words, and a ball: first one that can't be had.
    static void ChooseBall() {
        Tap({100, 700});
        Frames(50);
        const Vec3 slot = Lane().GetBallStartPosition() - Lane().Axes().forward * 0.8f + Vec3::Up() * 0.1f;
        const Stage before = Now();
        Tap(OnScreen(slot + Lane().Axes().right * 0.3f));
        Frames(60);
        EXPECT_EQ(Now(), before);
        Tap(OnScreen(slot));
    }
    static void BeginToPull() {
        ChooseBall();
        Reach(Stage::stage2);
        Frames(50);
    }
    static void ThrowStraight() {
        BeginToPull();
        PutFinger(Ball());
        MoveFinger(Window()->MiddleTarget());
        LiftFinger(Ball());
    }
    static void BeginSecondLesson() {
        ThrowStraight();
        Reach(Stage::newStage2);
        ChooseBall();
    }
    struct Slide {
        Vec2 from, to; // to the left of it
    };
    static std::optional<Slide> ShownSlide() { // by the hand on the screen; nothing while it is away
        const Object& hand = PartOf(Window()->Owner(), "hand");
        std::vector<Vec2> way;
        for (int i = 0; i < 160; i++) {
            Frames(1);
            if (hand.Need<CanvasGroup>().alpha > 0) way.push_back(Canvas::Main().ToScreen(hand.Position()));
        }
        if (way.empty()) return {};
        return Slide{std::ranges::max(way, {}, &Vec2::x), std::ranges::min(way, {}, &Vec2::x)};
    }
    static void SlideToSpot() {
        const auto shown = ShownSlide();
        ASSERT_TRUE(shown);
        PutFinger(shown->from);
        EXPECT_EQ(Now(), Stage::stage5);
        MoveFinger(shown->to);
        EXPECT_EQ(Now(), Stage::stage6);
        LiftFinger(shown->to);
    }
    // Both, up to the question about them.
    static void TakeLessons() {
        ThrowStraight();
        EXPECT_EQ(Now(), Stage::stage1Throw);
        Reach(Stage::newStage2);
        EXPECT_EQ(Lane().Pins().bowlingPins().size(), 10u);
        ChooseBall();
        EXPECT_LT(WatchView(80), kGlide);
        Reach(Stage::stage4);
        SlideToSpot();
        PutFinger(Ball());
        MoveFinger(Window()->AdvancedTarget());
        EXPECT_EQ(Now(), Stage::stage6WithinArea);
        LiftFinger({10, 900}); // wherever: the stick stays on the target
        EXPECT_EQ(Play().ScriptedStrike(), "CurveStrike");

        Until([] { return IsOpen(EWindow::Quest); });
        Frames(60);
    }
    static void PickNation() {
        for (const char* part : {"Nation", "freeChoose"}) Press(FindInFront(part));
    }
};

}

TEST_F(ToturialPlayTest, LeadsThroughTwoStrikesToTheNation) {
    TakeLessons();
    const std::int64_t cash = Player().cash;
    EXPECT_EQ(FindInFront("content").Need<Text>().Shown(), "Was the tutorial clear?");
    Press(FindInFront("yes"));
    Until([] { return IsOpen(EWindow::ChooseNation); });
    EXPECT_GT(Player().cash, cash);
    Frames(30);
    PressBack(30);
    ASSERT_TRUE(IsOpen(EWindow::ChooseNation)) << "it has to be answered";

    servers.reset();
    TestServer server;
    for (const char* route : {"UserUpdateNation", "AdLog", "EventLog"})
        server.ReplyTo(route, EErrorCode::ServerInnerError);
    PickNation();
    Until(&Question);
    AnswerWith("ok"); // once more
    EXPECT_FALSE(Question());
    Until(&Question);
    Frames(50);
    PressBack(50);
    EXPECT_FALSE(Module<ToturialPlay>::Instance());
    EXPECT_EQ(Shown(), EWindow::MainPage) << "the server can't keep him here";
}

TEST_F(ToturialPlayTest, GoesOnWhereTheGameWasClosed) {
    const auto closeAndStart = [] {
        SignInAnew();
        GameFramework::StartTutorial();
        Frames(50);
    };
    TakeLessons();
    for (bool isAsked : {true, false}) {
        closeAndStart();
        EXPECT_FALSE(Module<ToturialPlay>::Instance());
        EXPECT_TRUE(IsOpen(EWindow::ChooseNation));
        ASSERT_EQ(IsInFront(EWindow::Quest), isAsked);
        if (!isAsked) continue;
        Press(FindInFront("yes"));
        Until([] { return !IsOpen(EWindow::Quest); });
    }
    PickNation();
    Until([] { return !IsOpen(EWindow::ChooseNation); });
    closeAndStart();
    EXPECT_EQ(Shown(), EWindow::MainPage);
    EXPECT_FALSE(IsOpen(EWindow::ChooseNation));
    EXPECT_EQ(GuideManager::guideTutorialStage, GuideManager::GUIDE_TUTORIAL_CLICK_BALL);

    GuideManager::guidingTutorial = true;
    SignalMgr::Raise<EGameEvent::OnTutorialSevenDayAnimFinish>(); // the ball of the seventh day was seen
    for (int i = 0; i < 2; i++) {
        closeAndStart();
        EXPECT_EQ(GuideManager::guideTutorialStage, GuideManager::GUIDE_TUTORIAL_PVP);
    }
}

TEST_F(ToturialPlayTest, BeginsTheLessonAgainAfterAnEarlyRelease) {
    BeginToPull();
    PutFinger(Ball());
    LiftFinger(Ball());
    EXPECT_EQ(Now(), Stage::errorRelease);
    PutFinger(Ball());
    MoveFinger(Window()->MiddleTarget());
    EXPECT_EQ(Now(), Stage::errorRelease) << "not yet";
    LiftFinger(Ball());
    Frames(20);
    EXPECT_EQ(Now(), Stage::stage2);
    EXPECT_EQ(Words(), "Not yet! Drag from the ball to the dot until it turns green.");
    PutFinger(Ball());
    MoveFinger(Window()->MiddleTarget());
    EXPECT_EQ(Now(), Stage::stage3);
}

TEST_F(ToturialPlayTest, GoesBackAStepWhenTheBallLeavesItsSpot) {
    BeginSecondLesson();
    Reach(Stage::stage4);
    SlideToSpot();
    Lane().SetBallPositionByHorizonPos(0);
    Reach(Stage::stage5);
    PutFinger({270, 700}); // above the line the finger slides
    MoveFinger({30, 700}); // at once, far beyond it
    EXPECT_EQ(Now(), Stage::stage6);
    LiftFinger({30, 700});

    PutFinger({270, 700}); // as was taught just now
    MoveFinger({100, 700});
    LiftFinger({100, 700});
    EXPECT_EQ(Now(), Stage::stage6);
    EXPECT_NEAR(Lane().GetBallHorizonNormalizePos(), ToturialPlay::kSpot, 0.001f);
    PutFinger({270, 700});
    MoveFinger(Window()->AdvancedTarget());
    EXPECT_EQ(Now(), Stage::stage6WithinArea);
}

TEST_F(ToturialPlayTest, BeginsAnewWhereverItIs) {
    BeginSecondLesson();
    Play().ReplayToturial(); // while the next lesson waits to begin
    Frames(150);
    EXPECT_EQ(Now(), Stage::stage1);
    ThrowStraight();
    EXPECT_EQ(Now(), Stage::stage1Throw);
    Reach(Stage::newStage2);
}

TEST_F(ToturialPlayTest, OffersToRepeatACurveThatHitNothing) {
    BeginSecondLesson();
    Reach(Stage::stage4);
    const auto answer = [](const char* button) {
        Press(FindInFront(button));
        Frames(50);
    };
    SlideToSpot();
    Play().FinishToturialTip();
    answer("ok");
    SlideToSpot();
    Play().FinishToturialTip();
    answer("no");
    answer("ok");
    Until([] { return IsOpen(EWindow::ChooseNation); });
}

TEST_F(ToturialPlayTest, LeadsOrdinaryHandsToTheDotInEachWindow) {
    for (const Vec2 window : {Vec2{540, 960}, {405, 720}, {480, 640}, {1920, 1080}}) {
        SCOPED_TRACE(window.x);
        Screen::SetSize(int(window.x), int(window.y));
        Play().ReplayToturial();
        BeginToPull();
        for (unsigned seed = 0; seed < 10; seed++) {
            Hand hand(seed);
            hand.slant = 0;
            Input::Press(0, Ball());
            for (const Vec2 place : hand.Way(Ball(), Window()->MiddleTarget())) {
                Frames(1);
                Input::Move(0, place);
            }
            Frames(1);
            EXPECT_EQ(Now(), Stage::stage3);
            Input::Cancel(0);
            Reach(Stage::errorRelease);
            Reach(Stage::stage2);
        }
    }
}

TEST_F(ToturialPlayTest, TakesAPullFromTheDotButNoTap) {
    BeginToPull();
    const Vec2 edge = Window()->MiddleTarget() + Vec2{30, 0};
    Tap(edge);
    Frames(60);
    EXPECT_EQ(Now(), Stage::stage2);
    PutFinger(edge);
    MoveFinger(edge - Vec2{0, 10}); // a hand that trembles
    EXPECT_EQ(Now(), Stage::stage2);
    MoveFinger(edge - Vec2{0, 50});
    EXPECT_EQ(Now(), Stage::stage3);
}

// They do the same again and again until the words say something else, and then what these say.
class StubbornLearnersTest : public ToturialPlayTest {
protected:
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

    static Vec2 PixelsOf(const Place& place, Vec2 start) {
        Vec2 goal = OnScreen(Lane().GetBallStartPosition() + Lane().Axes().right * ToturialPlay::kSpot);
        if (Now() == Stage::stage2) goal = Window()->MiddleTarget();
        if (Now() == Stage::stage6) goal = Window()->AdvancedTarget();
        Vec2 there = start;
        if (place.at == At::Ball) there = Ball();
        if (place.at == At::Goal) there = goal;
        if (place.at == At::Edge) there = {2, goal.y};
        return there + place.beside * Canvas::Main().Scale();
    }
    static void Try(const Learner& learner) {
        const Vec2 from = PixelsOf(learner.from, {}), to = PixelsOf(learner.to, from);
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
    }
    static void Resize(Vec2 window) { Screen::SetSize(int(window.x), int(window.y)); }
    static void Learn(const Learner& learner, Vec2 window, Stage until) {
        constexpr Learner kAsTold{"from the ball to the goal", {At::Ball}, {At::Goal}};
        constexpr int kReads = 70, kPatience = 10;
        Resize({800, 600}); // in the middle of the step
        Frames(kReads);
        Resize(window);
        const std::string first = Words();
        Frames(kReads);
        for (int count = 0; Now() != until; count++) {
            ASSERT_LT(count, kPatience) << Words();
            Try(Words() == first ? learner : kAsTold);
            for (int frame = 0; frame < kReads && Now() != until; frame++) Frames(1);
        }
    }
};

TEST_F(StubbornLearnersTest, GetThroughBothLessons) {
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
    for (const Vec2 window : {Vec2{540, 960}, {405, 720}, {1920, 1080}}) {
        Resize(window);
        for (const Learner& learner : kLearners) {
            SCOPED_TRACE(Concat(learner.what, ", ", window.x));
            Play().ReplayToturial();
            ChooseBall();
            Reach(Stage::stage2);
            Learn(learner, window, Stage::stage1Throw);
            Reach(Stage::newStage2);
            ChooseBall();
            Reach(Stage::stage4);
            Learn(learner, window, Stage::stage6);
            Learn(learner, window, Stage::stage6Throw);
            if (HasFatalFailure()) return;
        }
    }
}

// A ratio of 0.01 is 10.8 canvas units.
TEST_F(ToturialPlayTest, TeachesASlideThatWorksLater) {
    BeginSecondLesson();
    Frames(60);
    Tap(Ball()); // once more, while he reads
    Reach(Stage::stage4);
    const auto shown = ShownSlide();
    ASSERT_TRUE(shown);
    const Vec2 below = Ball() - Vec2{0, 80};
    PutFinger(below); // later, this draws the stick
    MoveFinger(below - Vec2{80, 0});
    LiftFinger(below);
    EXPECT_NEAR(Lane().GetBallHorizonNormalizePos(), 0, 0.01f);
    EXPECT_EQ(Words(), "Drag the ball sideways until it lies in the green ring.");
    const auto grabbed = ShownSlide();
    ASSERT_TRUE(grabbed);
    EXPECT_LT((grabbed->from - Ball()).Length(), 10);
    SlideToSpot();
    Frames(10);
    EXPECT_EQ(Words(), "Drag to the dot. That aims beside the front pin!");
    Tap(Ball());
    EXPECT_TRUE(ShownSlide()) << "the curve is still to be shown";
    EXPECT_EQ(Words(), "Not yet! Drag from the ball to the dot until it turns green.");

    for (const auto& [from, to] : {*shown, *grabbed}) {
        BeginToAim();
        PutFinger(from);
        MoveFinger(to);
        EXPECT_NEAR(Lane().GetBallHorizonNormalizePos(), ToturialPlay::kSpot, 0.02f);
        LiftFinger(to);
        Frames(10);
        EXPECT_TRUE(Find("changeBall").IsActive()) << "nothing is thrown";
    }
}

TEST_F(ToturialPlayTest, TakesABallThatIsLeftInItsRing) {
    for (const float across : {-0.1f, -0.13f, -0.19f, -0.22f}) {
        SCOPED_TRACE(across);
        Play().ReplayToturial();
        BeginSecondLesson();
        Reach(Stage::stage4);
        const Vec2 ball = Ball();
        const Vec2 to = ball + Vec2{across / Lane().SlideOfScreen() * BowlingOperationUI::HandWidth(), 0};
        PutFinger(ball);
        MoveFinger(to);
        LiftFinger(to);
        Frames(10);
        EXPECT_EQ(Now(), across < -0.115f ? Stage::stage6 : Stage::stage5);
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
