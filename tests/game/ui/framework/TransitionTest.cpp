// How windows and their parts move, fade and grow: transitions that layouts describe.
#include "game/ui/framework/transition/Transition.h"
#include "engine/base/Log.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/RectTransform.h"
#include "engine/scene/Layout.h"
#include "engine/scene/World.h"
#include "game/core/util/Need.h"
#include "game/ui/framework/transition/CustomGetter.h"
#include "game/ui/framework/transition/TweenSequence.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace game;

// Builds a small layout from text for each test, plays it in frames of a tenth of a second and
// looks at the box that it moves. Times measured this way are only exact to a frame or two, hence
// the tolerances.
class TransitionTest : public testing::Test {
protected:
    // Throws away problems noted earlier, so that the destructor's check speaks only of this
    // test's layouts.
    TransitionTest() { Layout::TakeProblems(); }
    ~TransitionTest() override {
        // A misspelt attribute or unknown tag in a test's text shall fail the test, not just leave
        // a transition out. The problems are taken before the world and the source go.
        EXPECT_THAT(Layout::TakeProblems(), testing::IsEmpty());
        World::Quit();
        Layout::SetSource({});
    }

    // `parts` lie below an object with a combiner, "enter", which plays them together. Beside it lies the box
    // that they move; `moved` is what it has.
    MonoTransition& Build(const std::string& parts, const std::string& moved = "<CanvasGroup/>") {
        const std::string text = "<object><object name='box'><RectTransform size='200 80'/>" + moved +
                                 "</object><object name='enter'><TransitionCombiner/>" + parts +
                                 "</object></object>";
        // Copies the text into the function, because the source stays set after Build has
        // returned. Only the path "Test" is known.
        Layout::SetSource(
            [=](std::string_view path) { return path == "Test" ? std::optional(text) : std::nullopt; });
        root = Instantiate("Test");
        // Throws because ASSERT macros need a function that returns nothing, and this one returns
        // a reference.
        if (!root) throw Fault("the layout has a mistake");
        box = &NeedChild(*root, "box");
        return NeedChild(*root, "enter").Need<TransitionCombiner>();
    }
    static void RunTenths(int count) { // of a second
        while (count--) World::RunFrame(0.1f, false);
    }
    // Looks before each frame, so a transition that is already over gives 0. One that never ends
    // gives 10 instead of hanging the test.
    static float SecondsUntilFinished(const MonoTransition& transition) { // 10 at most
        int tenths = 0;
        for (; tenths < 100 && !transition.IsFinished(); tenths++) RunTenths(1);
        return float(tenths) / 10;
    }
    float Alpha() const { return box->rect->group->alpha; }

    Object *root = nullptr, *box = nullptr; // of the last Build
};

TEST_F(TransitionTest, MembersPlayAtTheirPlaces) {
    // The fade runs from 0 to 1. The growth is put in at 0.5 and lasts until 2.5, past the end of
    // the fade, so the appended move runs from 2.5 to 3.5, which is the whole length.
    auto& all = Build(
        "<object name='a'><FadeTransition target='box' combineType='append' initValue='0' "
        "duration='1'/></object>"
        "<object name='b'><ScaleTransition target='box' insertPosition='0.5' initValue='0.5' "
        "duration='2'/></object>"
        "<object name='c'><MoveTransition target='box' combineType='append' moveType='local-y' initValue='10'"
        " destValue='30' duration='1'/></object>");
    EXPECT_FLOAT_EQ(all.Length(), 3.5f);
    // A place off zero on x shows whether a move along y leaves it alone.
    box->SetLocalPosition({7, 0, 0});
    all.Play();
    EXPECT_EQ(Alpha(), 0) << "everything shows its start at once";
    EXPECT_EQ(box->LocalPosition(), Vec3(7, 10, 0)) << "other axes stay";
    // At 2.3 seconds the fade is over, but the move hasn't begun and still holds its start of 10.
    RunTenths(23);
    EXPECT_EQ(Alpha(), 1);
    EXPECT_EQ(box->LocalPosition().y, 10);
    // 3.5 - 2.3 leaves 1.2 seconds, and looking once a frame can add a tenth.
    EXPECT_NEAR(SecondsUntilFinished(all), 1.3f, 0.25f);
    EXPECT_EQ(box->LocalPosition(), Vec3(7, 30, 0));
}

// A fade of a second, and a growth that begins shortly before its end.
class FadeAndGrowthTest : public TransitionTest {
protected:
    // Runs after the members are set up, so Build has already made the tree in which growth is
    // looked up.
    FadeAndGrowthTest() {
        all.onComplete.Connect(&all, [this] { ends++; });
        auto& growth = NeedDeep(*root, "growth").Need<MonoTransition>();
        growth.onStart.Connect(&growth, [this] { growths++; });
    }
    // The growth starts at 0.9 of a 1 second fade. That gap lets a test tell by growths whether
    // 0.9 seconds have been reached, and the linear fade changes its alpha in each frame.
    MonoTransition& all = Build(
        "<FadeTransition target='box' initValue='0' duration='1' ease='linear'/>"
        "<object name='growth'><ScaleTransition target='box' insertPosition='0.9' destValue='3'/></object>");
    int ends = 0, growths = 0; // so far
};

TEST_F(FadeAndGrowthTest, BeginAnewWhenTheyArePlayedAgain) {
    all.Play();
    RunTenths(5);
    // Starts over at 0.5 seconds. The 0.6 that follow stay below 0.9; if the first run went on as
    // well, it would be at 1.1 and have started the growth.
    all.Play();
    RunTenths(6);
    EXPECT_EQ(growths, 0) << "the first time line goes on";
}

TEST_F(FadeAndGrowthTest, StandStillDuringAPause) {
    all.Play();
    RunTenths(6);
    all.Pause();
    const float paused = Alpha();
    // Two seconds would be enough to finish everything if the pause let any part run on.
    RunTenths(20);
    EXPECT_EQ(Alpha(), paused);
    EXPECT_EQ(growths, 0);
    // Without an argument, Stop leaves things where they are: it counts as finished, but
    // onComplete isn't called.
    all.Stop();
    EXPECT_TRUE(all.IsFinished());
    EXPECT_EQ(ends, 0) << "it was given up";
}

TEST_F(FadeAndGrowthTest, CanBeCompletedAtOnce) {
    all.Play();
    RunTenths(2);
    // With true it jumps to the end at 0.2 seconds: the fade is full, the growth has its final 3
    // although its start lay at 0.9, and onComplete is called once.
    all.Stop(true);
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(Alpha(), 1);
    EXPECT_EQ(box->LocalScale().x, 3) << "also of what had not begun";
}

// ---- nothing keeps a window waiting

TEST_F(TransitionTest, WhatMovesNothingOrNeverEndsIsNotWaitedFor) {
    // A window waits for its transitions, so each of these must report an end. No target and a
    // target without a CanvasGroup both give 0 despite their duration of 1; beside an endless loop
    // only the fade of 0.5 counts.
    const struct {
        const char *name, *parts;
        float seconds;
    } cases[] = {
        {"empty", "", 0},
        {"nothing to move", "<FadeTransition duration='1'/>", 0},
        {"nothing to fade", "<FadeTransition target='enter' duration='1'/>", 0},
        {"endless",
         "<ScaleTransition target='box' loop='-1' duration='0.1'/><FadeTransition target='box' "
         "duration='0.5'/>",
         0.5f},
    };
    for (const auto& [name, parts, seconds] : cases) {
        auto& all = Build(parts);
        all.Play();
        // Allows two frames of 0.1 seconds and a little rounding.
        EXPECT_NEAR(SecondsUntilFinished(all), seconds, 0.21f) << name;
    }
}

TEST_F(TransitionTest, IsFinishedOnceSomebodyElseMovesTheTargetOrItIsOutOfSight) {
    // Lasts 9 seconds, so an early end can't come from the time running out.
    auto& all = Build("<FadeTransition target='box' duration='9'/>");
    all.Play();
    // Kills the tweens on the box without telling the combiner, which has to notice by itself.
    Tween::KillAll(*box);
    EXPECT_NEAR(SecondsUntilFinished(all), 0, 0.21f) << "somebody else moves it now";
    all.Owner().SetActive(false);
    // An object that is inactive gets no frames to play in, so Play has to leave it finished at
    // once.
    all.Play();
    EXPECT_TRUE(all.IsFinished()) << "out of sight";
}

TEST_F(TransitionTest, WhatDisappearsMeanwhileIsWholeWhenItIsBack) {
    auto& pop = Build("<ScaleTransition target='box' initValue='1.8' duration='1'/>");
    pop.Play();
    RunTenths(1);
    // Hidden at 0.1 of 1 second, when the box is still too large. It must come back at its normal
    // scale rather than stuck halfway.
    root->SetActive(false);
    root->SetActive(true);
    EXPECT_EQ(box->LocalScale(), Vec3::One());
}

// ---- again, and back

TEST_F(TransitionTest, IsAsLongAsAllItsRepetitions) {
    auto& fade = Build("<FadeTransition target='box' delay='0.2' duration='0.5' loop='2'/>");
    // The loop count comes on top of the first run, and the delay counts once: 0.2 + 3 * 0.5 =
    // 1.7.
    EXPECT_FLOAT_EQ(fade.Length(), 1.7f);
}

TEST_F(TransitionTest, CanComeFromItsEnd) {
    // Inverse swaps the ends: the width begins at 300 and goes to the 200 that the box has. After
    // a fifth of the time it is still above 250, and the height isn't touched.
    auto& size =
        Build("<RectSizeTransition target='box' axis='x' destValue='300' duration='0.5' inverse='true'/>");
    size.Play();
    RunTenths(1);
    EXPECT_GT(box->rect->SizeDelta().x, 250);
    EXPECT_EQ(box->rect->SizeDelta().y, 80);
    SecondsUntilFinished(size);
    EXPECT_EQ(box->rect->SizeDelta(), Vec2(200, 80));
}

TEST_F(TransitionTest, WhatGoesBackAndForthComesHome) {
    constexpr float kHome = 6;
    const auto height = [this] { return box->rect->AnchoredPosition().y; };
    // The finite counts are over within the 1.1 seconds that run below. The endless one is caught
    // away from home, and Stop(true) must bring it back there.
    for (const int loops : {1, 2, 3, -1}) { // -1: without an end
        SCOPED_TRACE(loops);
        Build(Concat("<object name='jump'><MoveTransition target='box' moveType='anchor-y' initValue='6'"
                     " destValue='46' duration='0.2' loopType='yoyo' loop='",
                     loops, "'/></object>"));
        auto& jump = NeedChild(*root, "enter/jump").Need<MonoTransition>();
        jump.Play();
        RunTenths(11);
        if (loops == -1) {
            EXPECT_GT(height(), kHome);
            jump.Stop(true);
        }
        EXPECT_EQ(height(), kHome);
        jump.Play();
        // One run takes 0.2 seconds, so the box is near its far end of 46 when its transition is
        // hidden. It has to be home at once, without another frame.
        RunTenths(2);
        jump.Owner().SetActive(false);
        EXPECT_EQ(height(), kHome) << "hidden on its way";
    }
}

// ---- kinds of transitions

TEST_F(TransitionTest, StretchesEachSideInItsOwnTime) {
    // Width and height keep their own clocks: the width is done at 0.2 + 0.3 = 0.5, the height at
    // 1, and the longer one gives the length.
    auto& all = Build("<StretchTransitionMono target='box' initSize='10 20' destSize='300 90' "
                      "horizonDelay='0.2' horizonDuration='0.3' verticalDuration='1'/>");
    EXPECT_FLOAT_EQ(all.Length(), 1);
    all.Play();
    EXPECT_EQ(box->rect->SizeDelta(), Vec2(10, 20));
    // At 0.7 seconds the width has arrived while the height still grows, so the whole isn't
    // finished.
    RunTenths(7);
    EXPECT_EQ(box->rect->SizeDelta().x, 300);
    EXPECT_LT(box->rect->SizeDelta().y, 90);
    EXPECT_FALSE(all.IsFinished());
    SecondsUntilFinished(all);
    EXPECT_EQ(box->rect->SizeDelta(), Vec2(300, 90));
}

TEST_F(TransitionTest, PlaysStatesOfAnimators) {
    constexpr float kHighest = 20, kEnd = 5;
    // The keys are pairs of time and height: up to 20 at half a second, then down to 5 at 1. The
    // last key gives the length, as the transition names no duration.
    auto& all = Build("<AnimationTransitionMono anim='box' clip='jump'/>",
                      "<Animator><states><state name='rest'/><state name='jump'><tracks>"
                      "<track property='y' keys='0 0; 0.5 20; 1 5' ease='linear'/>"
                      "</tracks></state></states></Animator>");
    EXPECT_FLOAT_EQ(all.Length(), 1);
    all.Play();
    EXPECT_NEAR(SecondsUntilFinished(all), 1, 0.21f) << "also when a combiner starts it";
    EXPECT_FLOAT_EQ(box->LocalPosition().y, kEnd);

    all.Play();
    // On the way up at about 0.3 seconds, where the height is near 12. This lies clearly between
    // the end and the peak, so a jump to either would show.
    RunTenths(3);
    all.Pause();
    const float paused = box->LocalPosition().y;
    EXPECT_GT(paused, kEnd);
    EXPECT_LT(paused, kHighest);
    RunTenths(9);
    EXPECT_EQ(box->LocalPosition().y, paused);
    // Completing must work out of a pause too. The frame after it lets the animator put the box in
    // place.
    all.Stop(true);
    RunTenths(1);
    EXPECT_FLOAT_EQ(box->LocalPosition().y, kEnd);
}

// Somewhere else each time.
struct TestPlace final : CustomGetter {
    Vec3 GetValue() override {
        // Counts the questions and makes the answer depend on them, so a place that was remembered
        // from before shows up as a wrong one.
        asked++;
        return {float(asked) * 100, 0, 0};
    }
    int asked = 0;
};
// Lets the layout below use the class as a tag.
REGISTER_COMPONENT(TestPlace)

TEST_F(TransitionTest, AsksWhereToGoEachTime) {
    // The getter sits on the object "enter" itself, next to the combiner, and destGetter finds it
    // by that name.
    auto& all = Build("<TestPlace/><MoveTransition target='box' moveType='anchor-x' initValue='0' "
                      "destGetter='enter' duration='0.2'/>");
    // The second round must reach 200. A kept answer would lead to 100 again, and asking twice in
    // one play would go too far.
    for (const float place : {100.f, 200.f}) {
        all.Play();
        SecondsUntilFinished(all);
        EXPECT_FLOAT_EQ(box->rect->AnchoredPosition().x, place);
    }
}

TEST_F(TransitionTest, MovesInDepthToo) {
    auto& all =
        Build("<MoveTransition target='box' moveType='anchored-3d' initValue='1 2 3' destValue='10 20 "
              "30' duration='0.2'/>");
    all.Play();
    // Holds before any frame has run, for all three axes.
    EXPECT_EQ(box->LocalPosition(), Vec3(1, 2, 3));
    SecondsUntilFinished(all);
    EXPECT_EQ(box->LocalPosition(), Vec3(10, 20, 30));
}

// A sequence plays the transitions of its own object, one after the other.
TEST_F(TransitionTest, ASequenceGoesBothWays) {
    // Here the parts sit on the box itself and the combiner stays empty. The target '.' means the
    // own object. Without autoKill='false' the sequence might be gone at its end, and it is needed
    // again to play backwards.
    Build("", "<TweenSequence autoPlay='false' autoKill='false'/>"
              "<MoveTransition target='.' moveType='anchor-x' destValue='100' duration='0.5'/>"
              "<ScaleTransition target='.' destValue='2' duration='0.5'/>");
    auto& sequence = box->Need<TweenSequence>();
    int plays = 0, ends = 0, rewinds = 0;
    sequence.onPlay.Connect(&sequence, [&] { plays++; });
    sequence.onComplete.Connect(&sequence, [&] { ends++; });
    sequence.onRewind.Connect(&sequence, [&] { rewinds++; });
    const auto placeAndScale = [this] { return Vec2{box->rect->AnchoredPosition().x, box->LocalScale().x}; };
    const Vec2 begin{0, 1}, end{100, 2};
    // Nothing may move yet, since autoPlay is off.
    RunTenths(3);
    EXPECT_EQ(placeAndScale(), begin);
    sequence.Play();
    // 0.4 of the move's 0.5 seconds: the place has changed, but the scale must wait for its turn.
    RunTenths(4);
    EXPECT_GT(placeAndScale().x, 0);
    EXPECT_EQ(placeAndScale().y, 1) << "one after the other";
    sequence.TogglePause();
    RunTenths(1);
    const Vec2 paused = placeAndScale();
    RunTenths(5);
    EXPECT_EQ(placeAndScale(), paused);
    sequence.TogglePause();
    // More than the 0.6 seconds that are left after the pause.
    RunTenths(12);
    EXPECT_EQ(placeAndScale(), end);
    EXPECT_EQ(ends, 1);
    sequence.PlayBackwards();
    // The way back takes 1 second as well. Reaching the start counts as a rewind, not as another
    // completion.
    RunTenths(14);
    EXPECT_EQ(placeAndScale(), begin);
    EXPECT_EQ(rewinds, 1);
    // Play, the end of the pause and PlayBackwards make three.
    EXPECT_EQ(plays, 3) << "each time it begins to move";
}
