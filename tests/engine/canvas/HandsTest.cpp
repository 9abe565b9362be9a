// What the hands do comes to the same, however long the frames are.
#include "tests/engine/platform/Hands.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/ScrollView.h"
#include "tests/engine/canvas/CanvasTest.h"

using namespace engine;

namespace {

// From a smooth 60 frames a second to 2 s, where the whole second of input in the first test falls
// into a single frame.
constexpr float kFrameSeconds[] = {1 / 60.f, 0.1f, 0.33f, 2.f};

TEST_F(CanvasTest, LettersKeysAndClicksCountInTheirOrder) {
    for (const float frame : kFrameSeconds) {
        SCOPED_TRACE(frame);
        Object& page = Build("<box anchor='fill'><input name='one'/><input name='two' position='0 -300'/>"
                             "<button name='send' position='0 300'/></box>");
        Object &one = PartOf(page, "one"), &two = PartOf(page, "two"), &send = PartOf(page, "send");
        std::string story;
        send.Need<Button>().clicked.Connect(&page, [&] {
            story += one.Need<InputField>().Value() + "," + two.Need<InputField>().Value() + " ";
        });
        const Connection back = CanvasInput::backPressed.Add([&] { story += "back "; });

        Hands hands;
        hands.Click(0.01, CenterOf(one));
        hands.Type(0.1, "bruni");
        // The last letter is taken back and replaced: "bruni" becomes "bruno". The "o" has the
        // same time as this key, so the order of the calls has to decide.
        hands.Key(0.2, {Key::Backspace});
        hands.Type(0.2, "o");
        hands.Click(0.3, CenterOf(two));
        hands.Type(0.4, "na");
        // Marks "na", so that "Anna" replaces it instead of being added.
        hands.Key(0.5, {.key = Key::A, .control = true});
        hands.Type(0.5, "Anna");
        hands.Click(0.6, CenterOf(send));
        hands.Click(0.7, CenterOf(send));
        // The click on `send` has already ended the typing, so this key has no field to leave and
        // reaches backPressed.
        hands.Key(0.8, {Key::Back});
        hands.Click(0.9, CenterOf(send));
        hands.Play(frame, 1);
        EXPECT_EQ(story, "bruno,Anna bruno,Anna back bruno,Anna ");
        // Pages of earlier rounds stay in the canvas, and would lie in the way of the next one.
        page.SetActive(false);
    }
}

TEST_F(CanvasTest, AFlickRollsAsFarOnASlowMachine) {
    constexpr float kLength = 9000, kSeen = 600, kWay = 200; // canvas units
    std::vector<float> scrolledBy;                           // with each length of frames
    for (const float frame : kFrameSeconds) {
        Object& list = Build("<scroll size='400 600' spacing='0'><box size='400 9000'/></scroll>");
        const Vec2 from = CenterOf(list), to = from + Vec2{0, kWay};
        Hands hands;
        hands.Press(0.1, from);
        // 200 units in 0.08 s make 2500 units a second, and the finger lifts 5 ms later, so the
        // list is let go at speed.
        hands.Draw(0.1, 0.08, from, to);
        hands.Release(0.185, to);
        hands.Play(frame, 6);
        // Position is 1 at the top and 0 at the bottom. The share that was scrolled is taken of
        // the 8400 units that don't fit into view.
        const float scrolled = (1 - list.Need<ScrollView>().Position().y) * (kLength - kSeen);
        scrolledBy.push_back(scrolled);
        list.SetActive(false);
    }
    // The shortest frames set the measure, and the longer ones may differ from it by a tenth.
    const float usual = scrolledBy.front();
    EXPECT_GT(usual, 3 * kWay) << "it rolls on";
    for (const float scrolled : scrolledBy) EXPECT_NEAR(scrolled, usual, usual / 10);
}

TEST_F(CanvasTest, PricesHearTapsOnASlowMachine) {
    for (const float frame : kFrameSeconds) {
        SCOPED_TRACE(frame);
        Object& page =
            Build("<box anchor='fill'><button name='pay' text='10'><DeliberateClick/></button></box>");
        Object& pay = PartOf(page, "pay");
        clicks = 0;
        CountClicks(pay.Need<Button>());
        Hands hands;
        // Five seconds before the first tap and four between the others are enough for the player
        // to read the price, even when a frame takes 2 s. None may be refused.
        for (const double at : {5.03, 9.03, 13.03}) hands.Click(at, CenterOf(pay));
        hands.Play(frame, 15);
        EXPECT_EQ(clicks, 3);
        page.SetActive(false);
    }
}

}
