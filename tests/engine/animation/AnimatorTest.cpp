/*
 * Runs an animator on a small tree of objects and checks how its states move them. The fixture
 * builds a box with a word in it and collects the names of the events that happen. The tests set
 * triggers or play a state, let frames of a given length pass, then read the word's alpha and
 * scale, the box's place and the events.
 */
#include "engine/animation/Animator.h"

#include "engine/canvas/Graphic.h"
#include "tests/engine/canvas/CanvasTest.h"

namespace engine {
namespace {

using testing::ElementsAre;

// A box at 10 with a word on it. Without a trigger, the word is hidden. "strike" makes the box run by 100
// units within a second while the word swells; "start" makes it roll for ever.
class AnimatorTest : public CanvasTest {
protected:
    // Keys are pairs of time and value. Values of "x" are added to where the box stood, while the
    // scale's keys multiply the word's own scale.
    Object& box = Build(R"(
        <box position="10 20"><image name="word" scale="2" color="#ffffff80"/>
            <Animator><states>
                <state name="hidden"><tracks><track target="word" property="alpha" keys="0 0"/></tracks></state>
                <state name="shout" on="strike" next="hidden">
                    <tracks>
                        <track property="x" keys="0 0; 1 100" ease="linear"/>
                        <track target="word" keys="0 0; 0.5 3; 1 1"/>
                    </tracks>
                    <events><event at="0" name="begins"/><event at="0.5" name="middle"/></events>
                </state>
                <state name="roll" on="start" loops="true">
                    <tracks><track property="turn-z" keys="0 0; 1 360" ease="linear"/></tracks>
                    <events><event at="0.9" name="round"/></events>
                </state>
            </states></Animator>
        </box>)");
    Object& word = PartOf(box, "word");
    Animator& animator = box.Need<Animator>();
    std::vector<std::string> events;
    // Members go in reverse order, so the connection is gone before the list that its listener
    // fills.
    Connection listening = animator.happened.Add([this](const std::string& name) { events.push_back(name); });

    float Alpha() const { return word.Need<Graphic>().color.a; }
    float Place() const { return box.rect->AnchoredPosition().x; }
};

TEST_F(AnimatorTest, MovesPartsFromHowTheyStoodAndBack) {
    EXPECT_EQ(Alpha(), 0) << "begins with the first state";
    animator.SetTrigger("strike");
    Frame(0.25f);
    // Only "hidden" has a track for alpha, so in "shout" the word has its own again: hexadecimal
    // 80 of ff, about 0.502.
    EXPECT_NEAR(Alpha(), 0.5f, 0.01f) << "the new state leaves it alone";
    // A quarter of the way to 100, on top of the 10 where the box stood.
    EXPECT_FLOAT_EQ(Place(), 35);
    Frame(0.25f);
    EXPECT_FLOAT_EQ(word.LocalScale().x, 6) << "three times its own";
    // With these, 1.25 seconds have passed. The state takes one second and then goes to its
    // `next`.
    Frames(3, 0.25f);
    EXPECT_TRUE(animator.IsIn("hidden"));
    EXPECT_EQ(Place(), 10);
    EXPECT_EQ(word.LocalScale().x, 2);
}

TEST_F(AnimatorTest, TellsEachEventOnce) {
    animator.SetTrigger("strike");
    // Two quarters reach 0.5 exactly, which is enough for "middle". The event at 0 counts too,
    // though no frame ends there.
    Frames(2, 0.25f);
    EXPECT_THAT(events, ElementsAre("begins", "middle"));
    Frames(3, 0.25f);
    EXPECT_EQ(events.size(), 2u);
}

TEST_F(AnimatorTest, LoopsUntilAnotherStateBegins) {
    animator.SetTrigger("start");
    // 2.1 seconds are two whole turns and a bit, which pass the event at 0.9 and again at 1.9.
    Frames(21, 0.1f);
    EXPECT_THAT(events, ElementsAre("round", "round"));
    EXPECT_TRUE(animator.IsIn("roll"));
    animator.SetTrigger("strike");
    Frame(0.1f);
    EXPECT_TRUE(animator.IsIn("shout"));
}

TEST_F(AnimatorTest, StandsWhereItIsPut) {
    animator.speed = 0;
    // The parts go forwards and then back, so Play must be able to return to an earlier place. At
    // speed 0 the frame in between may not change it.
    for (float part : {0.2f, 0.7f, 0.1f}) {
        animator.Play("shout", part);
        EXPECT_FLOAT_EQ(Place(), 10 + 100 * part) << "at once";
        Frame(0.1f);
        EXPECT_FLOAT_EQ(Place(), 10 + 100 * part);
    }
}

TEST_F(AnimatorTest, KnowsHowManySecondsAStateTakes) { EXPECT_EQ(animator.Length("shout"), 1); }

TEST_F(AnimatorTest, BeginsAnewWhenItsObjectAppears) {
    animator.SetTrigger("strike");
    Frame(0.25f);
    // Unlike switching off the animator alone, this starts it again with its first state. The box
    // must also return from 35 to 10.
    box.SetActive(false);
    box.SetActive(true);
    EXPECT_TRUE(animator.IsIn("hidden"));
    EXPECT_EQ(Place(), 10);
}

TEST_F(AnimatorTest, GoesOnWhenItIsSwitchedOnAgain) {
    animator.SetEnabled(false);
    // The state is chosen while the animator is off, and switching it on must not replace it with
    // the first one.
    animator.Play("shout", 0.5f);
    animator.SetEnabled(true);
    EXPECT_TRUE(animator.IsIn("shout"));
}

TEST_F(AnimatorTest, LeavesTheOthersAloneWhenAPartIsGone) {
    const Vec3 size = box.LocalScale();
    animator.SetTrigger("strike");
    Frame(0.25f);
    Destroy(word);
    Frame(0.25f);
    // The track of the lost word must not fall back on the box, which would grow instead. The
    // box's own track goes on: 10 + 100 * 0.5 is 60.
    EXPECT_EQ(box.LocalScale(), size);
    EXPECT_FLOAT_EQ(Place(), 60);
}

TEST_F(AnimatorTest, ListenersMayEndIt) {
    Connection ending = animator.happened.Add([this](const std::string&) { Destroy(box); });
    animator.SetTrigger("strike");
    // This one frame passes both events. The first ends the box and its animator, so "middle" may
    // not follow.
    Frame(0.7f);
    EXPECT_THAT(events, ElementsAre("begins"));
}

}
}
