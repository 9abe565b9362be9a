// What the hands do gives the same, however long the frames are.
#include "tests/engine/platform/Hands.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/ScrollView.h"
#include "tests/engine/canvas/CanvasTest.h"

using namespace engine;

namespace {
constexpr float kFrames[] = {1 / 60.f, 0.1f, 0.33f, 2.f};
}

TEST_F(CanvasTest, LettersKeysAndClicksCountInTheirOrder) {
    for (const float frame : kFrames) {
        SCOPED_TRACE(frame);
        Object& page = Build("<box anchor='fill'><input name='one'/><input name='two' position='0 -300'/>"
                             "<button name='send' position='0 300'/></box>");
        auto& one = page.FindDeep("one")->Need<InputField>();
        auto& two = page.FindDeep("two")->Need<InputField>();
        auto& send = page.FindDeep("send")->Need<Button>();
        std::string story;
        send.clicked.Connect(&page, [&] { story += one.Value() + "," + two.Value() + " "; });
        const Connection back = CanvasInput::backPressed.Add([&] { story += "back "; });

        Hands hands;
        hands.Click(0.01, CenterOf(one.Owner()));
        hands.Type(0.1, "bruni");
        hands.Key(0.2, {Key::Backspace});
        hands.Type(0.2, "o");
        hands.Click(0.3, CenterOf(two.Owner()));
        hands.Type(0.4, "na");
        hands.Key(0.5, {Key::A, false, true});
        hands.Type(0.5, "Anna");
        hands.Click(0.6, CenterOf(send.Owner()));
        hands.Click(0.7, CenterOf(send.Owner()));
        hands.Key(0.8, {Key::Back});
        hands.Click(0.9, CenterOf(send.Owner()));
        hands.Play(frame, 1);
        EXPECT_EQ(story, "bruno,Anna bruno,Anna back bruno,Anna ");
        page.SetActive(false);
    }
}

TEST_F(CanvasTest, AFlickRollsAsFarOnASlowMachine) {
    constexpr float kLength = 9000, kSeen = 600, kWay = 200;
    std::vector<float> places;
    for (const float frame : kFrames) {
        Object& list = Build("<scroll size='400 600' spacing='0'><box size='400 9000'/></scroll>");
        const Vec2 from = CenterOf(list), to = from + Vec2{0, kWay};
        Hands hands;
        hands.Press(0.1, from);
        hands.Draw(0.1, 0.08, from, to);
        hands.Release(0.185, to);
        hands.Play(frame, 6);
        places.push_back((1 - list.Need<ScrollView>().Position().y) * (kLength - kSeen));
        list.SetActive(false);
    }
    EXPECT_GT(places[0], 3 * kWay);
    for (const float place : places) EXPECT_NEAR(place, places[0], places[0] / 10);
}

TEST_F(CanvasTest, PricesHearTapsOnASlowMachine) {
    for (const float frame : kFrames) {
        SCOPED_TRACE(frame);
        Object& page =
            Build("<box anchor='fill'><button name='pay' text='10'><DeliberateClick/></button></box>");
        auto& pay = page.FindDeep("pay")->Need<Button>();
        int paid = 0;
        pay.clicked.Connect(&page, [&] { paid++; });
        Hands hands;
        for (const double at : {5.03, 9.03, 13.03}) hands.Click(at, CenterOf(pay.Owner()));
        hands.Play(frame, 15);
        EXPECT_EQ(paid, 3);
        page.SetActive(false);
    }
}
