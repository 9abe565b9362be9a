// Throws as people make them: their hands tremble, go aslant and begin beside the ball.
#include "game/core/settings/Preferences.h"
#include "game/core/util/LocalizeKey.h"
#include "game/play/battle/BowlingOperationUI.h"
#include "tests/game/play/PlayTest.h"

using namespace engine;
using namespace game;

namespace {

constexpr Vec2 kWindows[] = {{540, 960}, {405, 720}, {1920, 1080}};

class OrdinaryHandsTest : public PlayTest {
protected:
    OrdinaryHandsTest() { BeginToAim(); }

    // From now on, the control below the ball only notes what it is asked for.
    void NoteOnly() {
        BowlingOperationUI::Current()->SetupParameter(
            {[] {}, [this](float pixels) { slid = pixels; }, [](Vec2) {}, [this](bool) { throws++; }, [] {}});
    }
    int throws = 0;
    float slid = 0; // pixels, by the last slide

    static void ShowIn(Vec2 window) {
        Screen::SetSize(int(window.x), int(window.y));
        Frames(5);
    }
    // In canvas units from the ball's middle.
    static Vec2 AtBall(Vec2 units) { return OnScreen(BallPlace()) + units * Canvas::Main().Scale(); }
    static void Follow(const std::vector<Vec2>& way) {
        Input::Press(0, way.front());
        for (const Vec2 place : way) {
            Go(0);
            Input::Move(0, place);
        }
        Go(0.2f);
        Input::Release(0, way.back());
        Go(0);
    }
};

}

TEST_F(OrdinaryHandsTest, PlaceTheBallAndThrowIt) {
    NoteOnly();
    struct Case {
        const char* what;
        Vec2 from, way;
        float rests;
        bool throws;
    };
    constexpr Case kCases[] = {
        {"placed just above the ball", {0, 100}, {300, 0}, 0.2f, false},
        {"placed by a short way", {40, 160}, {-80, 0}, 0.2f, false},
        {"placed quickly", {0, 130}, {-400, 0}, 0, false},
        {"placed from above the line", {0, 400}, {300, 0}, 0.2f, false},
        {"grabbed and placed", {0, 0}, {140, -6}, 0.2f, false},
        {"grabbed at its edge and placed quickly", {-40, 20}, {-300, 0}, 0, false},
        {"placed from beside it", {-250, 0}, {-120, 0}, 0.2f, false},
        {"thrown from the ball", {0, 0}, {0, -250}, 0.2f, true},
        {"thrown from below it", {0, -120}, {20, -150}, 0.2f, true},
        {"thrown from above it", {0, 120}, {0, -370}, 0.2f, true},
        {"a short one from above it", {0, 120}, {0, -80}, 0.2f, true},
        {"a hook", {0, 0}, {160, -250}, 0.2f, true},
        {"a hook from above the ball", {0, 120}, {-200, -350}, 0.2f, true},
        {"a flick", {0, 0}, {0, -250}, 0, true},
        {"a hooked flick from above the ball", {0, 120}, {200, -350}, 0, true},
    };
    constexpr int kHands = 50;
    for (const Vec2 window : kWindows) {
        ShowIn(window);
        for (const Case& each : kCases) {
            SCOPED_TRACE(Concat(each.what, ", ", window.x));
            throws = 0;
            for (unsigned seed = 0; seed < kHands; seed++) {
                const Vec2 from = AtBall(each.from);
                Hand(seed).Drag(from, from + each.way * Canvas::Main().Scale(), each.rests);
                EXPECT_EQ(slid == 0, each.throws) << "only what is placed moves: " << slid;
                slid = 0;
            }
            EXPECT_EQ(throws, each.throws ? kHands : 0);
        }
    }
}

TEST_F(OrdinaryHandsTest, DoTheSameInAWideWindow) {
    std::vector<std::pair<float, ThrowParam>> thrown;
    for (const Vec2 window : {Vec2{540, 960}, {1707, 960}}) {
        BeginToAim();
        ShowIn(window);
        const Vec2 above = AtBall({0, 160}), ball = AtBall({0, 0});
        Drag(above, above + Vec2{60, 0});
        const float across = Lane().GetBallHorizonNormalizePos();
        Drag(ball, ball + Vec2{50, -120});
        thrown.emplace_back(across, Module<SinglePlay>::Instance()->throwParam);
    }
    EXPECT_GT(thrown[0].first, 0.1f);
    EXPECT_GT(thrown[0].second.acceleration, 0.05f);
    EXPECT_NEAR(thrown[0].first, thrown[1].first, 0.005f);
    EXPECT_NEAR(thrown[0].second.acceleration, thrown[1].second.acceleration, 0.005f);
    EXPECT_NEAR(thrown[0].second.velocityZ, thrown[1].second.velocityZ, 0.02f);
}

TEST_F(OrdinaryHandsTest, TakeAThrowBackOntoTheBall) {
    NoteOnly();
    struct Case {
        const char* what;
        Vec2 far, end; // from the ball's middle
        bool throws;
    };
    constexpr Case kCases[] = {
        {"taken back", {0, -300}, {0, 0}, false},
        {"taken back from a hook", {150, -250}, {0, 0}, false},
        {"taken back from a short pull", {0, -150}, {0, 120}, false},
        {"taken back past the ball", {0, -230}, {150, 130}, false},
        {"flicked towards the pins", {0, 100}, {0, 200}, false},
        {"made weaker", {0, -350}, {0, -250}, true},
        {"straightened", {200, -250}, {0, -250}, true},
    };
    constexpr int kHands = 50;
    for (const Vec2 window : kWindows) {
        ShowIn(window);
        for (const Case& each : kCases) {
            throws = 0;
            for (unsigned seed = 0; seed < kHands; seed++) {
                constexpr float kOnTheBall = 50;
                std::mt19937 random(seed);
                std::uniform_real_distribution<float> beside(-kOnTheBall, kOnTheBall);
                Hand hand(seed);
                std::vector<Vec2> way = hand.Way(AtBall({beside(random), beside(random)}), AtBall(each.far));
                const Vec2 end = each.end + Vec2{beside(random), beside(random)};
                std::ranges::copy(hand.Way(way.back(), AtBall(end)), std::back_inserter(way));
                Follow(way);
            }
            EXPECT_TRUE(each.throws ? throws == kHands : throws <= kHands / 20)
                << each.what << ", " << window.x << ": " << throws;
        }
    }
}

TEST_F(OrdinaryHandsTest, ThrowNothingByAClickThatSlips) {
    NoteOnly();
    for (const float way : {40.f, 60.f}) {
        throws = 0;
        Drag(AtBall({0, 0}), AtBall({0, -way}));
        EXPECT_EQ(throws, way > 50) << way;
    }
}

TEST_F(OrdinaryHandsTest, ThrowNothingWhenTheWindowChangesBelowThem) {
    NoteOnly();
    for (const Vec2 way : {Vec2{0, 0}, Vec2{0, -250}}) {
        ShowIn(kWindows[0]);
        Input::Press(0, AtBall({0, 0}));
        Go(0.1f);
        Input::Move(0, AtBall(way));
        Go(0.1f);
        const Vec2 there = Input::Pointer();
        Screen::SetSize(int(kWindows[2].x), int(kWindows[2].y));
        Go(0.1f);
        Input::Release(0, there);
        Go(0);
    }
    EXPECT_EQ(throws, 0);
}

TEST_F(OrdinaryHandsTest, SlideTheBallToWhereTheyLetGo) {
    std::vector<float> places;
    for (const float rests : {1.f, 0.f}) {
        BeginToAim();
        const Vec2 from = AtBall({0, 160});
        Hand(1).Drag(from, from + Vec2{100, 0}, rests);
        Input::Press(0, AtBall({0, 0})); // a quick finger is back before the ball is there
        Go(1);
        places.push_back(Lane().GetBallHorizonNormalizePos());
        Input::Cancel(0);
    }
    EXPECT_GT(places[0], 0.2f);
    EXPECT_NEAR(places[0], places[1], 0.015f);
}

TEST_F(OrdinaryHandsTest, HearOnceHowAThrowIsTakenBack) {
    Preferences::knowsTakeBack = false;
    const auto isTold = [] { return Tip() == LocalizeKey::Get("throw_take_back"); };
    Frames(300);
    EXPECT_FALSE(isTold()) << "nobody wants to before the first throw";
    Module<SinglePlay>::Instance()->currentThrow = 2;
    Frames(5);
    EXPECT_TRUE(isTold());
    Until([&] { return !isTold(); });
    Frames(600);
    EXPECT_FALSE(isTold());
}
