/*
 * Plays taps, drags and keys on pages built from markup and checks what buttons, touch areas,
 * toggles and sliders make of them. Handlers connected to the controls count in `clicks` or append
 * to a local story, and the tests compare that record, so the order of events and missing or
 * doubled ones show up as well. Several tests change or destroy the touched objects from within a
 * handler or in the middle of a touch.
 */
#include "tests/engine/canvas/CanvasTest.h"

#include "engine/assets/Assets.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Toggle.h"

using namespace engine;
using testing::ElementsAre;

namespace {

// A wide button, whose middle lies under a small picture.
class CoveredButtonTest : public CanvasTest {
protected:
    CoveredButtonTest() { CountClicks(button); }

    // Members are initialised in the order of their declaration: `button` is looked up in `page`,
    // and `center` is computed from `button`. Keep them in this order; the constructor's body runs
    // after all of them.
    Object& page = Build("<box anchor='fill'><image name='back' anchor='fill' color='well'>"
                         "<button name='a'/></image><box name='cover'><image size='50'/></box></box>");
    Button& button = PartOf(page, "a").Need<Button>();
    // The picture is 50 wide and so reaches 25 to each side of the middle. 100 to the right is
    // clear of it, but still on the button.
    const Vec2 center = CenterOf(button.Owner()), side = center + Vec2{100, 0};
};

// ---- buttons

TEST_F(CoveredButtonTest, TouchesReachTheTopmost) {
    Tap(center);
    // The picture has no handler of its own, yet it keeps the touch from the button below.
    EXPECT_EQ(clicks, 0);
    Tap(side);
    EXPECT_EQ(clicks, 1);
}

TEST_F(CoveredButtonTest, SoundsBeforeAnythingElseHappens) {
    std::vector<int> clicksBefore;
    // The sound notes the count at the moment it plays: 0 means that it ran before the handler
    // that raises `clicks` to 1.
    button.clickSound = [&] { clicksBefore.push_back(clicks); };
    Tap(side);
    EXPECT_EQ(clicks, 1);
    EXPECT_THAT(clicksBefore, ElementsAre(0));
}

TEST_F(CoveredButtonTest, IsReachedThroughAGroupThatBlocksNothing) {
    // The group sits on the parent of the picture, so its setting has to count for what is inside
    // it, too.
    PartOf(page, "cover").Add<CanvasGroup>().blocksTouches = false;
    Tap(center);
    EXPECT_EQ(clicks, 1);
}

TEST_F(CoveredButtonTest, RestsByItselfAndWithItsGroup) {
    Tap(side);
    EXPECT_EQ(clicks, 1);
    auto& group = PartOf(page, "back").Add<CanvasGroup>();
    group.interactable = false;
    Tap(side);
    // The group is set back first, so that the next tap is refused by the button's own switch and
    // not by the group again.
    group.interactable = true;
    button.SetInteractable(false);
    Tap(side);
    EXPECT_EQ(clicks, 1);
}

TEST_F(CoveredButtonTest, IsPressedButNotClickedByAFingerThatLeaves) {
    Press(side);
    EXPECT_TRUE(CanvasInput::BeganOnInterface(0));
    // A second gives the pressed look time to show before the finger leaves.
    Frame(1);
    EXPECT_GT(button.Look().contentDrop, 0);
    const Vec2 elsewhere{1, 1};
    Move(elsewhere);
    Release(elsewhere);
    EXPECT_EQ(clicks, 0);
}

TEST_F(CoveredButtonTest, IsInNobodysWayWhileItIsHidden) {
    EXPECT_TRUE(CanvasInput::IsOverInterface(center));
    page.SetActive(false);
    EXPECT_FALSE(CanvasInput::IsOverInterface(center));
}

TEST_F(CanvasTest, ADoubleClickMeansWhatItBeganOn) {
    Object& page = Build("<box anchor='fill'><button name='accept' size='300 120'/>"
                         "<button name='challenge' size='300 120' active='false'/></box>");
    Object &accept = PartOf(page, "accept"), &challenge = PartOf(page, "challenge");
    std::string story;
    accept.Need<Button>().clicked.Connect(&page, [&] {
        story += "accept ";
        accept.SetActive(false);
        challenge.SetActive(true); // in the same place
    });
    challenge.Need<Button>().clicked.Connect(&page, [&] { story += "challenge "; });
    const Vec2 place = CenterOf(accept);
    Tap(place);
    // 0.3 s after the first tap, the second one still counts as part of a double click.
    // `challenge` already lies under the finger, but must not hear a tap that began on `accept`.
    Frame(0.3f);
    Tap(place);
    EXPECT_EQ(story, "accept ");
    // The ignored tap doesn't start the wait anew: only about 0.1 s has passed since it, but more
    // than 0.4 s since the one that was heard.
    Frame(0.1f);
    Tap(place);
    EXPECT_EQ(story, "accept challenge ") << "whoever has seen it isn't held up";
}

TEST_F(CanvasTest, NeighboursHearTapsInTurn) {
    // `one` reaches from -150 to 150 and `beside` from 60 to 160, so they overlap, and the middle
    // of `beside` at 110 lies within `one`. Quick taps that change between them must still count,
    // as each belongs to a button of its own.
    Object& page = Build("<box anchor='fill'><button name='one' size='300 120'/>"
                         "<button name='beside' size='100 120' position='110 0'/></box>");
    std::string story;
    PartOf(page, "one").Need<Button>().clicked.Connect(&page, [&] { story += "one "; });
    PartOf(page, "beside").Need<Button>().clicked.Connect(&page, [&] { story += "beside "; });
    for (int taps = 0; taps < 3; taps++) {
        Tap(PartOf(page, "one"));
        Tap(PartOf(page, "beside"));
    }
    EXPECT_EQ(story, "one beside one beside one beside ");
}

TEST_F(CanvasTest, ListsThatAreMadeAnewHearEachTap) {
    Object& list = Build("<box size='300 120'/>");
    // A std::function, because the lambda calls itself by name from the click handler.
    const std::function<void()> fill = [&] {
        // From the second call on, this destroys the button whose click is just being handled. The
        // new one in the same place has to hear the very next tap, without the wait that a double
        // click would bring.
        DestroyChildren(list);
        Object& row = Object::Create("row", &list);
        RectTransform::Of(row).SetSize({300, 120});
        row.Add<Image>();
        row.Add<Button>().clicked.Connect(&list, [&] {
            clicks++;
            fill();
        });
    };
    fill();
    for (int taps = 0; taps < 5; taps++) Tap(list);
    EXPECT_EQ(clicks, 5);
}

// A button that rests swells a little when it is tapped, so that the player sees that the tap was felt.
TEST_F(CanvasTest, AnswersToTapsDontAddUp) {
    Button& button = Build("<button/>").Need<Button>();
    button.SetInteractable(false);
    // Taken after the button was switched off, since resting may itself change the look.
    const float usualScale = button.Look().scale, usualBrightness = button.Look().brightness;
    float largest = 0;
    for (int taps = 0; taps < 10; taps++) {
        Tap(button.Owner());
        for (int frame = 0; frame < 8; frame++) {
            Frame();
            largest = std::max(largest, button.Look().scale);
        }
    }
    EXPECT_GT(largest, usualScale + 0.03f);
    // Ten taps follow each other before the swelling has to be over. If each one added its more
    // than 0.03 to what was left of the last, the sum could reach 0.3 and break this limit.
    EXPECT_LT(largest, usualScale + 0.1f);
    Frame(1);
    // Compared exactly: the answer has to end on the old values, not just come near them.
    EXPECT_EQ(button.Look().scale, usualScale);
    EXPECT_EQ(button.Look().brightness, usualBrightness);
}

TEST_F(CanvasTest, ButtonsKeepThePictureThatOthersGaveThem) {
    Object& card = Build("<image sprite='card' size='90'><Button/></image>");
    card.Need<Image>().SetSprite(Assets::FindSprite("well"));
    // The tap takes the button through its pressed look and back, which must not restore the
    // sprite from the markup.
    Tap(card);
    EXPECT_EQ(card.Need<Image>().SpriteName(), "") << "not the first one again";
}

TEST_F(CanvasTest, HandsMaySlipOnAButtonOutsideOfLists) {
    Button& button = Build("<button size='900 300'/>").Need<Button>();
    CountClicks(button);
    // The finger slips by 50 units, but stays on the button, which reaches 450 to the side and 150
    // down. With no list around it, this is still a click and not a scroll.
    const Vec2 from = CenterOf(button.Owner()), to = from + Vec2{30, -40};
    Press(from);
    Move(to);
    Release(to);
    EXPECT_EQ(clicks, 1);
}

TEST_F(CanvasTest, ATouchThatWasCutOffLeavesTheButtonReady) {
    Button& button = Build("<button/>").Need<Button>();
    CountClicks(button);
    Press(CenterOf(button.Owner()));
    // The press ends without a release, so it must neither click nor leave the button waiting for
    // one. Only the tap below counts.
    Input::CancelAll();
    for (int i = 0; i < 2; i++) Input::NextFrame(); // while the window is minimised, the world has no frames
    Tap(button.Owner());
    EXPECT_EQ(clicks, 1);
}

TEST_F(CanvasTest, ADragEndsWhenItsPageCloses) {
    Object& page =
        Build("<box size='900'><image name='area' size='400'><TouchArea takesDrag='true'/></image></box>");
    TouchArea& area = PartOf(page, "area").Need<TouchArea>();
    std::string story;
    // Would write "hidden " if a move still came through after the page was closed.
    area.dragged.Connect(&area, [&](const CanvasTouch&) { story += page.IsActive() ? "drag " : "hidden "; });
    area.dragEnded.Connect(&area, [&](const CanvasTouch&) { story += "end "; });
    const Vec2 from = CenterOf(page);
    Press(from);
    Move(from + Vec2{40, 0});
    Move(from + Vec2{60, 0});
    page.SetActive(false);
    Move(from + Vec2{80, 0});
    // The drag has ended with its page, so this release must not add a second "end ".
    Release(from);
    EXPECT_EQ(story, "drag drag end ");
}

// ---- toggles and sliders

TEST_F(CanvasTest, TogglesOfAGroupTakeTurns) {
    Object& row =
        Build("<row size='900 100'><ToggleGroup/><check name='a' on='true'/><check name='b'/></row>");
    std::vector<std::string> story;
    for (const char* name : {"a", "b"}) {
        Toggle& toggle = PartOf(row, name).Need<Toggle>();
        // `name` is captured by value, as the loop variable is gone by the time that the toggle
        // changes.
        toggle.changed.Connect(&toggle, [&story, name](bool isOn) {
            story.push_back(name + std::string(isOn ? " on" : " off"));
        });
    }
    Object &a = PartOf(row, "a"), &b = PartOf(row, "b");
    a.Need<Toggle>().Set(true); // as it is
    Tap(a);                     // one stays on
    EXPECT_TRUE(story.empty());
    Tap(b);
    // The old one goes off before the new one goes on, so a listener never hears of two that are
    // on.
    EXPECT_THAT(story, ElementsAre("a off", "b on"));
}

TEST_F(CanvasTest, TheLastSwitchThatWasTouchedTakesEnter) {
    Object& page = Build("<box size='900 100'><check name='switch' size='64'/>"
                         "<image name='cover' anchor='fill' active='false'/></box>");
    Toggle& toggle = PartOf(page, "switch").Need<Toggle>();
    // Enter flips the switch if it gets there, so the answer shows whether it did. The tap turns
    // it on, the next two presses turn it off and on, and the last two leave it on because they
    // don't reach it.
    const auto isOnAfterEnter = [&] {
        PressKey({Key::Enter});
        return toggle.IsOn();
    };
    EXPECT_FALSE(isOnAfterEnter());
    Tap(toggle.Owner());
    EXPECT_FALSE(isOnAfterEnter());
    EXPECT_TRUE(isOnAfterEnter());
    PartOf(page, "cover").SetActive(true);
    EXPECT_TRUE(isOnAfterEnter()) << "covered";
    PartOf(page, "cover").SetActive(false);
    Tap(Vec2{1, 1});
    EXPECT_TRUE(isOnAfterEnter()) << "the player is elsewhere";
}

TEST_F(CanvasTest, SlidersFollowTheFinger) {
    Object& object = Build("<slider size='416 44' max='10' wholeNumbers='true'/>");
    Slider& slider = object.Need<Slider>();
    std::vector<float> values;
    slider.changed.Connect(&slider, [&](float value) { values.push_back(value); });
    const Vec2 center = CenterOf(object);
    Press(center);
    for (const float way : {43.f, 79.f, 500.f}) Move(center + Vec2{way, 0});
    // The filled part is 400 wide at 10, so a step takes 40. The press alone gives 5; 43 further
    // is 6.075, which becomes 6; 79 is 6.975, rounded to 7; and 500 lies beyond the end, which
    // holds it at 10.
    EXPECT_THAT(values, ElementsAre(5, 6, 7, 10));
    EXPECT_EQ(PartOf(object, "fill").rect->Size().x, 400);
    slider.Set(10);
    slider.Set(99);
    EXPECT_EQ(values.size(), 4u) << "it is 10 already, and can't be more";
}

}
