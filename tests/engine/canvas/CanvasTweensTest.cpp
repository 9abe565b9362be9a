/*
 * Builds small pages from markup, starts tweens on a text, a slider, a list and a rectangle, and
 * compares what they have reached with the target. The tests step the time themselves with Frame
 * and Frames, so a tween can also be looked at half way.
 */
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "engine/tween/Tween.h"
#include "tests/engine/canvas/CanvasTest.h"

using namespace engine;

namespace {

constexpr float kTweenSeconds = 0.1f;

// Runs to the end of tweens that have just been made: the first frame only shows their start.
class CanvasTweensTest : public CanvasTest {
protected:
    void RunToTheirEnd() {
        Frame();
        Frames(2, kTweenSeconds / 2);
    }
};

TEST_F(CanvasTweensTest, FadeTexts) {
    Text& text = Build("<text color='value' text='old'/>").Need<Text>();
    Tween::Fade(text, 0.5f, kTweenSeconds);
    RunToTheirEnd();
    EXPECT_FLOAT_EQ(text.color.a, 0.5f);
    // The fade goes to 0.5 in alpha alone. The blue of this colour has to be below 0.5, so that a
    // fade which wrote the other channels too would be noticed.
    EXPECT_LT(text.color.b, 0.5f) << "its colour stays";
}

TEST_F(CanvasTweensTest, ScrambleTextsButNotTheirMarkup) {
    Text& text = Build("<text text='old'/>").Need<Text>();
    Tween::Scramble(text, "<b>Score</b> 12", kTweenSeconds);
    Frame();
    Frame(kTweenSeconds / 2);
    // Half way the opening tag is whole and the first letter is settled. The letters behind it may
    // still change, so they aren't compared.
    EXPECT_TRUE(text.Shown().starts_with("<b>S")) << text.Shown();
    Frame(kTweenSeconds / 2);
    EXPECT_EQ(text.Shown(), "<b>Score</b> 12");
}

TEST_F(CanvasTweensTest, MoveSlidersListsAndRectangles) {
    Object& page = Build("<box anchor='fill'><slider name='slider'/>"
                         "<scroll name='scroll' size='100'><box size='100 300'/></scroll></box>");
    Slider& slider = PartOf(page, "slider").Need<Slider>();
    ScrollView& list = PartOf(page, "scroll").Need<ScrollView>();
    Tween::Slide(slider, 1, kTweenSeconds);
    Tween::Scroll(list, {kKeep, 0.25f}, kTweenSeconds);
    Tween::Anchored(*slider.Owner().rect, {kKeep, 7}, kTweenSeconds);
    RunToTheirEnd();
    EXPECT_EQ(slider.Value(), 1);
    EXPECT_NEAR(list.Position().y, 0.25, 1e-4);
    EXPECT_EQ(slider.Owner().rect->AnchoredPosition().y, 7);
}

}
