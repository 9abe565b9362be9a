// How the control below the ball understands a finger: a slide places the ball, a pull throws it.
#include "game/play/battle/BowlingOperationUI.h"

#include "engine/base/Clock.h"
#include "engine/canvas/Canvas.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Layout.h"
#include "engine/scene/World.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "tests/engine/platform/Hands.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace game;

namespace {

// On a screen of 1000 by 2000 pixels, with the line at 400: the stick travels 300 down.
class GestureTest : public testing::Test {
protected:
    GestureTest() {
        Clock::SetStepped(true);
        Screen::SetSize(1000, 2000);
        // Knows one layout only and answers nothing for other paths.
        Layout::SetSource([](std::string_view path) -> std::optional<std::string> {
            if (path != "Gesture") return {};
            // The control takes the lowest fifth of the screen, 0.2 * 2000 = 400 pixels, and its
            // upper edge is the line.
            return R"(<object><RectTransform anchors='0 0 1 0.2'/><BowlingOperationUI/>
                <object name='pull'><RectTransform/>
                    <object name='line'><LineRenderer/><UVCoordsOffset/></object>
                    <object name='stick'><RectTransform/><CanvasGroup/></object><object name='gauge'/>
                    <object name='powerMax'><Image/></object><object name='powerNow'><Image/></object>
                    <object name='number'><RectTransform/></object><object name='powerText'><Text/></object>
                    <object name='fullPower'/></object>
                <object name='pointer'/>
                <object name='tip' active='false'><RectTransform/><Text/></object></object>)";
        });
        Module<MatchInfoKeeper>::Create();
        // Follows the size set above; the expected pixels hold only for that screen.
        Canvas::Main().FollowScreen();
        gesture = Instantiate("Gesture", &Canvas::Main().Owner())->Get<BowlingOperationUI>();
        // In this order they hear of the touch, the slide in pixels, the pull as a ratio, the end
        // and the tap. Each adds its word to `story`, so a test checks both what was called and in
        // what order.
        gesture->SetupParameter({[this] { Tell("touch"); }, [this](float pixels) { Tell("slide ", pixels); },
                                 [this](Vec2 ratio) { Tell("drag ", ratio.x, ',', ratio.y); },
                                 [this](bool isCanceled) { Tell(isCanceled ? "canceled" : "throw"); },
                                 [this] { Tell("tap"); }});
        gesture->Enable();
    }
    ~GestureTest() override {
        // The finger is lifted and a frame run while the control still exists, so that no touch is
        // left over for the next test. The world goes before the keeper's module, the reverse of
        // how they were made.
        Input::Cancel(0);
        Frame();
        World::Quit();
        Module<MatchInfoKeeper>::Destroy();
        Layout::SetSource({});
        Clock::SetStepped(false);
    }

    template <class... T> void Tell(const T&... parts) {
        story += (story.empty() ? "" : " ") + Concat(parts...);
    }
    // Input moves on before the world does, so the frame already sees what was pressed or moved
    // just before it.
    void Frame(float seconds = 0.05f) {
        Input::NextFrame();
        World::RunFrame(seconds, false);
    }
    // Each returns what the control tells of it: "touch drag 0,0.25".
    std::string Press(Vec2 place) {
        Input::Press(0, place);
        return Story();
    }
    std::string Move(Vec2 place) {
        Input::Move(0, place);
        return Story();
    }
    std::string Release(Vec2 place) {
        Input::Release(0, place);
        return Story();
    }
    std::string Story() {
        Frame();
        // Empties the story as well, so each call returns only what came since the last one. A
        // plain Frame() doesn't, and its words turn up in the next result.
        return std::exchange(story, {});
    }

    Handle<BowlingOperationUI> gesture;
    std::string story;
};

}

TEST_F(GestureTest, PullsTheStickAndThrows) {
    // 300 is 100 below the line at 400, and 100 / 400 = 0.25.
    EXPECT_EQ(Press({500, 300}), "touch drag 0,0.25");
    EXPECT_TRUE(gesture->showing());
    // Across it is 100 of 1000 pixels, down (400 - 50) / 400.
    EXPECT_EQ(Move({600, 50}), "drag 0.1,0.875");
    // The finger is 350 below the line but the stick stops at 300, while the ratio goes on
    // growing. The scale turns canvas units into pixels.
    EXPECT_EQ(NeedDeep(gesture->Owner(), "stick").rect->AnchoredPosition().y * Canvas::Main().Scale(), -300)
        << "it stops there";
    // A held pull is told again in each frame. This one's word isn't fetched, so it stands first
    // in the result of Release.
    Frame();
    EXPECT_EQ(Release({600, 60}), "drag 0.1,0.875 drag 0.1,0.85 throw");
    EXPECT_FALSE(gesture->showing());
}

TEST_F(GestureTest, GivesUpAboveTheLineAndWhenItIsCancelled) {
    Press({500, 300});
    Move({500, 200});
    // A stick that was drawn is let go without a word once the finger is over the line, and coming
    // back down doesn't take it up again.
    EXPECT_EQ(Move({500, 450}), "") << "back over the line";
    EXPECT_EQ(Move({500, 100}), "") << "for good";
    EXPECT_EQ(Release({500, 100}), "");

    Press({500, 300});
    EXPECT_EQ(Move({500, 450}), "tap") << "it goes to the pins, and was never pulled";
    EXPECT_EQ(Release({500, 450}), "");

    Press({500, 300});
    Frame(0.2f);
    // Drops the touch and the drags told so far; a cancelled finger must then add neither a throw
    // nor a tap.
    story.clear();
    Input::Cancel(0);
    EXPECT_EQ(Story(), "");
}

TEST_F(GestureTest, SlidesTheBallUntilTheFingerCrossesTheLine) {
    EXPECT_EQ(Press({500, 700}), "touch");
    EXPECT_EQ(Move({550, 700}), "slide 50");
    // One move does both: the ball slides to 450 - 500 = -50, and the pull begins at (400 - 300) /
    // 400.
    EXPECT_EQ(Move({450, 300}), "slide -50 drag -0.05,0.25");
    Frame();
    Release({450, 300});

    // With this set, crossing the line still places the ball but begins no pull, and from then on
    // the finger doesn't slide it either.
    gesture->sliceOnly = true;
    Press({500, 700});
    EXPECT_EQ(Move({550, 300}), "slide 50");
    EXPECT_EQ(Move({600, 300}), "") << "it can't be drawn now";
}

TEST_F(GestureTest, TakesAFingerThatWasTooEarly) {
    gesture->Disable();
    EXPECT_EQ(Press({500, 300}), "");
    gesture->Enable();
    // The finger came down while the control was off, so its touch is told only now, together with
    // the pull.
    EXPECT_THAT(Move({600, 100}), testing::StartsWith("touch drag 0.1,0.75"));
    Frame(0.1f);
    EXPECT_THAT(Release({600, 100}), testing::EndsWith("throw"));

    gesture->Disable();
    Press({500, 300});
    gesture->Enable();
    Frame(0.2f);
    EXPECT_EQ(Release({500, 300}), "") << "a second tap on the ball throws nothing";

    gesture->Disable();
    Press({500, 300});
    // Over four seconds on a control that is off is too long for the finger to be taken up, unlike
    // the single short frame above.
    Frame(4);
    gesture->Enable();
    EXPECT_EQ(Move({600, 100}), "") << "it only rested there";
    EXPECT_EQ(Release({600, 100}), "");
}

TEST_F(GestureTest, ThrowsTheSameOnASlowMachine) {
    float slid = 0;
    Vec2 drawn;
    int throws = 0;
    gesture->SetupParameter({[] {}, [&](float pixels) { slid = pixels; }, [&](Vec2 ratio) { drawn = ratio; },
                             [&](bool) { throws++; }});
    // With frames of a second both gestures, over by 0.7, fall into a single frame; the results
    // must be those of a smooth machine.
    for (const float frame : {1 / 60.f, 0.2f, 1.f}) {
        SCOPED_TRACE(frame);
        throws = 0;
        Hands hands;
        hands.Press(0.05, {500, 700});
        hands.Draw(0.1, 0.1, {500, 700}, {600, 600}); // to the right, then straight down and to the left
        hands.Draw(0.25, 0.15, {600, 600}, {600, 300});
        hands.Draw(0.4, 0.1, {600, 300}, {400, 100});
        hands.Release(0.55, {400, 100});
        hands.Press(0.65, {500, 300}); // too short
        hands.Release(0.7, {500, 300});
        hands.Play(frame, 1);
        EXPECT_EQ(throws, 1);
        // 600 - 500. The finger ends at 400 but turned left only below the line, so going by its
        // last place would put the ball on the wrong side.
        EXPECT_EQ(slid, 100);
        EXPECT_EQ(drawn.y, 0.25f) << "of the short one";
    }
    for (const float frame : {1 / 60.f, 1.f}) { // no longer than it takes
        Hands hands;
        hands.Press(0.05, {500, 300});
        hands.Draw(0.05, 0.1, {500, 300}, {400, 100});
        hands.Release(0.17, {400, 100});
        throws = 0;
        hands.Play(frame, 1);
        EXPECT_EQ(throws, 1) << frame;
        EXPECT_EQ(drawn, Vec2(-0.1f, 0.75f)) << frame;
    }
}

// From the moment in which the finger comes down, in real seconds, and whatever the frames take.
TEST_F(GestureTest, TellsAQuickThrowFromATap) {
    // `way` must have at least one place; its places are spread evenly over the `held` seconds.
    // What doesn't throw has to be a tap.
    struct Case {
        const char* what;
        double held;
        std::vector<Vec2> way;
        bool throws;
    };
    // Neither time nor length decides alone. Of those held for 0.2 seconds, 50 pixels throw and 30
    // don't; 100 pixels throw even in 0.05.
    const Case cases[] = {
        {"a click", 0.13, {{500, 300}}, false},
        {"a long one, as the hand trembles", 2, {{500, 300}, {505, 306}, {497, 299}}, false},
        {"a tap in passing", 0.06, {{500, 300}, {530, 280}}, false},
        {"drawn and brought back", 0.8, {{500, 300}, {560, 80}, {505, 295}}, false},
        {"brought back to where it was drawn from, beside the finger's first place",
         1,
         {{300, 700}, {500, 700}, {500, 380}, {500, 100}, {500, 392}},
         false},
        {"a flick", 0.05, {{500, 300}, {510, 200}}, true},
        {"a flick across the line", 0.06, {{500, 500}, {500, 200}}, true},
        {"a short pull", 0.2, {{500, 300}, {500, 250}}, true},
        {"a slip", 0.2, {{500, 300}, {500, 270}}, false},
        {"aimed for long", 3, {{500, 300}, {620, 90}, {600, 100}}, true},
    };
    for (const Case& each : cases)
        for (const float frame : {1 / 60.f, 0.1f, 1.f}) {
            SCOPED_TRACE(Concat(each.what, ", ", frame));
            Hands hands;
            hands.Press(0.05, each.way[0]);
            // Five places in 1 second give four parts of 0.25. A single place has no parts, and
            // the 1 keeps the division from being by zero.
            const double part = each.held / double(std::max<std::size_t>(1, each.way.size() - 1));
            for (std::size_t i = 1; i < each.way.size(); i++)
                hands.Draw(0.05 + double(i - 1) * part, part, each.way[i - 1], each.way[i]);
            hands.Release(0.05 + each.held, each.way.back());
            story.clear();
            // The finger is up at 0.05 + held, so this runs on for another 0.15 seconds.
            hands.Play(frame, each.held + 0.2);
            EXPECT_THAT(story, testing::EndsWith(each.throws ? " throw" : " tap"));
        }
}

TEST_F(GestureTest, ObeysLessons) {
    Press({500, 300});
    // Works on the finger that is already down and on the next press too: drags are no longer
    // told, and a release without a move is a cancel.
    gesture->DisableHold();
    EXPECT_EQ(Release({500, 300}), "canceled") << "no tap throws";
    Press({500, 300});
    EXPECT_EQ(Move({600, 50}), "") << "the stick stays";
    EXPECT_EQ(Release({600, 500}), "throw") << "wherever the finger is";

    // From here a press calls this instead of the touch, and the rest of the gesture neither pulls
    // nor throws. Only the signal tells of its end.
    gesture->SetupOnTouch([this] { Tell("go on"); });
    int ends = 0;
    auto end = SignalMgr::Subscribe<EGameEvent::OnTouchEnd>([&] { ends++; });
    EXPECT_EQ(Press({500, 300}), "go on");
    EXPECT_EQ(Move({500, 100}), "");
    EXPECT_EQ(Release({500, 100}), "");
    EXPECT_EQ(ends, 1);

    gesture->Disable();
    EXPECT_EQ(Press({500, 300}), "");
}

TEST_F(GestureTest, MeansTheSameInAWideWindow) {
    Screen::SetSize(4000, 1920);
    // The line is now at 0.2 * 1920 = 384, and (384 - 288) / 384 = 0.25.
    EXPECT_EQ(Press({2000, 288}), "touch drag 0,0.25");
    // 270 is divided by 1080 and not by the 4000 of the window, which would give 0.0675.
    EXPECT_EQ(Move({2270, 192}), "drag 0.25,0.5") << "as in an upright one of 1080 by 1920";
}

TEST_F(GestureTest, PointsAndTellsInPassing) {
    const Object& pointer = NeedDeep(gesture->Owner(), "pointer");
    gesture->SetPointerAngle(30);
    gesture->ShowPointer();
    EXPECT_TRUE(pointer.IsActive());
    // A turn by 30 degrees against the clock takes the upward arrow to x = -sin 30.
    EXPECT_NEAR((pointer.LocalRotation() * Vec3::Up()).x, -0.5f, 0.01f) << "to the left";
    Press({500, 300});
    EXPECT_FALSE(pointer.IsActiveSelf()) << "each pull begins without";

    const Object& tip = NeedDeep(gesture->Owner(), "tip");
    gesture->ShowTip("Pull further");
    Frame(0.1f);
    Frame(0.5f);
    EXPECT_TRUE(tip.IsActive());
    EXPECT_GT(tip.rect->AnchoredPosition().y, 0);
    // The tip was there after 0.6 seconds; these bring it to 2.1, when it has to be gone.
    for (int i = 0; i < 3; i++) Frame(0.5f);
    EXPECT_FALSE(tip.IsActive());
}
