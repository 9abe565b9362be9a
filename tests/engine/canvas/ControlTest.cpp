#include "CanvasTest.h"

#include "engine/base/Localization.h"
#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/InputField.h"
#include "engine/canvas/ScrollView.h"
#include "engine/canvas/Slider.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/Toggle.h"

using namespace engine;
using testing::ElementsAre;

TEST_F(CanvasTest, TouchesReachTheTopmostControl) {
    Object& page = Build("<box anchor='fill'><image name='back' anchor='fill' color='well'>"
                         "<button name='a'/></image><box name='cover'><image size='50'/></box></box>");
    Button& button = page.FindDeep("a")->Need<Button>();
    int clicks = 0;
    std::string sounds;
    button.clicked.Connect(&button, [&] { clicks++; });
    button.clickSound = [&] { sounds += clicks ? "late" : "click"; };
    Vec2 center = CenterOf(button.Owner()), side = center + Vec2{100, 0};
    Tap(center);
    EXPECT_EQ(clicks, 0) << "covered";
    Tap(side);
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(sounds, "click");
    EXPECT_TRUE(CanvasInput::IsOverInterface(center));

    auto& group = page.Find("cover")->Add<CanvasGroup>();
    group.blocksTouches = false;
    Tap(center);
    EXPECT_EQ(clicks, 2);
    auto& above = page.Find("back")->Add<CanvasGroup>();
    above.interactable = false;
    Tap(side);
    above.interactable = true;
    button.SetInteractable(false);
    Tap(side);
    EXPECT_EQ(clicks, 2);
    button.SetInteractable(true);

    Input::Press(0, side);
    Frame();
    EXPECT_TRUE(CanvasInput::BeganOnInterface(0));
    Frame(1);
    EXPECT_GT(button.Look().contentDrop, 0);
    Input::Move(0, {1, 1});
    Frame();
    Input::Release(0, {1, 1});
    Frame();
    EXPECT_EQ(clicks, 2) << "released elsewhere";
    page.SetActive(false);
    EXPECT_FALSE(CanvasInput::IsOverInterface(center));
}

TEST_F(CanvasTest, ADoubleClickMeansWhatItBeganOn) {
    Object& page = Build("<box anchor='fill'><button name='accept' size='300 120'/>"
                         "<button name='challenge' size='300 120' active='false'/>"
                         "<button name='beside' size='100 120' position='110 0' active='false'/></box>");
    Object *accept = page.Find("accept"), *challenge = page.Find("challenge"), *beside = page.Find("beside");
    std::string story;
    accept->Need<Button>().clicked.Connect(&page, [&] {
        story += "accept ";
        accept->SetActive(false);
        challenge->SetActive(true);
    });
    challenge->Need<Button>().clicked.Connect(&page, [&] { story += "challenge "; });
    beside->Need<Button>().clicked.Connect(&page, [&] { story += "beside "; });
    const Vec2 place = CenterOf(*accept);
    Tap(place);
    Frame(0.3f);
    Tap(place);
    EXPECT_EQ(story, "accept ");
    Frame(0.1f);
    Tap(place);
    EXPECT_EQ(story, "accept challenge ") << "whoever has seen it isn't held up";

    beside->SetActive(true);
    Frame(1);
    for (int taps = 0; taps < 3; taps++) {
        Tap(place);
        Tap(CenterOf(*beside));
    }
    EXPECT_EQ(story, "accept challenge challenge beside challenge beside challenge beside ");
}

TEST_F(CanvasTest, ListsThatAreMadeAnewHearEachTap) {
    Object& list = Build("<box size='300 120'/>");
    int clicks = 0;
    const std::function<void()> fill = [&] {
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
    for (int taps = 0; taps < 5; taps++) Tap(CenterOf(list));
    EXPECT_EQ(clicks, 5);
}

TEST_F(CanvasTest, AnswersToTapsDontAddUp) {
    Button& button = Build("<button/>").Need<Button>();
    button.SetInteractable(false);
    const float rest = button.Look().scale, light = button.Look().brightness;
    float widest = 0;
    for (int taps = 0; taps < 10; taps++) {
        Tap(CenterOf(button.Owner()));
        for (int i = 0; i < 8; i++) {
            Frame();
            widest = std::max(widest, button.Look().scale);
        }
    }
    EXPECT_GT(widest, rest + 0.03f);
    EXPECT_LT(widest, rest + 0.1f);
    Frame(1);
    EXPECT_EQ(button.Look().scale, rest);
    EXPECT_EQ(button.Look().brightness, light);
}

TEST_F(CanvasTest, ButtonsKeepThePictureThatOthersGaveThem) {
    Object& card = Build("<image sprite='card' size='90'><Button/></image>");
    card.Need<Image>().SetSprite(Assets::FindSprite("well"));
    Tap(CenterOf(card));
    EXPECT_EQ(card.Need<Image>().SpriteName(), "") << "not the first one again";
}

TEST_F(CanvasTest, TogglesOfAGroupTakeTurns) {
    Object& row =
        Build("<row size='900 100'><ToggleGroup/><check name='a' on='true'/><check name='b'/></row>");
    std::vector<std::string> story;
    for (const char* name : {"a", "b"}) {
        Toggle& toggle = row.Find(name)->Need<Toggle>();
        toggle.changed.Connect(
            &toggle, [&story, name](bool on) { story.push_back(name + std::string(on ? "+" : "-")); });
    }
    Toggle &a = row.Find("a")->Need<Toggle>(), &b = row.Find("b")->Need<Toggle>();
    a.Set(true);
    Tap(CenterOf(a.Owner())); // the last one stays on
    EXPECT_TRUE(story.empty());
    Tap(CenterOf(b.Owner()));
    EXPECT_THAT(story, ElementsAre("a-", "b+"));
}

TEST_F(CanvasTest, TheLastSwitchThatWasTouchedTakesEnter) {
    Object& page = Build("<box size='900 100'><check name='switch' size='64'/>"
                         "<image name='cover' anchor='fill' active='false'/></box>");
    Toggle& toggle = page.Find("switch")->Need<Toggle>();
    const auto enter = [&] {
        Input::PressKey({Key::Enter});
        Frame();
        return toggle.IsOn();
    };
    EXPECT_FALSE(enter());
    Tap(CenterOf(toggle.Owner()));
    EXPECT_FALSE(enter());
    EXPECT_TRUE(enter());
    page.Find("cover")->SetActive(true);
    EXPECT_TRUE(enter()) << "covered";
    page.Find("cover")->SetActive(false);
    Tap({1, 1});
    EXPECT_TRUE(enter()) << "the player is elsewhere";
}

TEST_F(CanvasTest, SlidersFollowTheFinger) {
    Object& object = Build("<slider size='416 44' max='10' wholeNumbers='true'/>");
    Slider& slider = object.Need<Slider>();
    std::vector<float> values;
    slider.changed.Connect(&slider, [&](float value) { values.push_back(value); });
    Vec2 center = CenterOf(object);
    Input::Press(0, center);
    Frame();
    for (float x : {43.f, 79.f, 500.f}) {
        Input::Move(0, center + Vec2{x, 0});
        Frame();
    }
    EXPECT_THAT(values, ElementsAre(5, 6, 7, 10));
    EXPECT_EQ(object.FindDeep("fill")->rect->Size().x, 400);
    slider.Set(10);
    slider.Set(99);
    EXPECT_EQ(values.size(), 4u);
}

TEST_F(CanvasTest, ListsScrollUnderTheirButtons) {
    Object& object = Build("<scroll size='400 300' spacing='0'><button name='a' size='400 200'/>"
                           "<box size='400 500'/></scroll>");
    ScrollView& scroll = object.Need<ScrollView>();
    Button& button = object.FindDeep("a")->Need<Button>();
    int clicks = 0, drags = 0;
    button.clicked.Connect(&button, [&] { clicks++; });
    scroll.dragBegan.Connect(&scroll, [&] { drags++; });
    EXPECT_FLOAT_EQ(scroll.Position().y, 1);

    Vec2 center = CenterOf(button.Owner());
    auto drag = [&](Vec2 way) {
        Input::Press(0, center);
        Frame();
        for (int i = 1; i <= 10; i++) {
            Input::Move(0, center + way * (float(i) / 10));
            Frame();
        }
        for (int i = 0; i < 10; i++) Frame(); // held still
        Input::Release(0, center + way);
        Frame();
    };
    drag({0, 200});
    EXPECT_NEAR(scroll.Position().y, 0.55, 0.01) << "it follows from where the way became a drag";
    EXPECT_EQ(drags, 1);
    drag({15, 0});
    EXPECT_EQ(clicks, 0) << "the button has moved away";
    scroll.SetPosition({0, 1});
    Input::Hover(center);
    Input::Scroll(-1);
    Frame();
    EXPECT_LT(scroll.Position().y, 1) << "the wheel goes on when it is turned down";
    Input::Scroll(1);
    Frame();
    EXPECT_FLOAT_EQ(scroll.Position().y, 1);
    drag({200, 0});
    EXPECT_EQ(drags, 1) << "only up and down";
    EXPECT_EQ(clicks, 0);
    Tap(center);
    EXPECT_EQ(clicks, 1);

    scroll.SetPosition({0, -0.02f});
    EXPECT_NEAR(scroll.Position().y, -0.02, 1e-5);
    for (int i = 0; i < 100; i++) Frame();
    EXPECT_NEAR(scroll.Position().y, 0, 1e-4) << "goes back by itself";
    Vec2 below = CenterOf(object) - Vec2{0, 400};
    EXPECT_FALSE(CanvasInput::IsOverInterface(below)) << "what the mask hides takes no touches";
}

TEST_F(CanvasTest, StrokesMoveListsAndClickNothing) {
    Object& object = Build("<scroll size='900 300' spacing='0'><button size='900 300'/><box size='900 500'/>"
                           "</scroll>");
    ScrollView& scroll = object.Need<ScrollView>();
    int clicks = 0;
    auto& button = *object.GetInChildren<Button>();
    button.clicked.Connect(&button, [&] { clicks++; });
    const struct {
        const char* name;
        std::vector<Vec2> way;
        bool scrolls, clicks;
    } cases[] = {
        {"a tap", {{0, 0}}, false, true},
        {"a tap that trembles", {{9, -8}, {-7, 9}, {10, 8}}, false, true},
        {"upwards", {{2, 30}, {-3, 90}}, true, false},
        {"upwards, begun aslant", {{25, 5}, {35, 30}, {30, 90}}, true, false},
        {"a little upwards", {{2, 30}}, true, false},
        {"downwards at its top", {{2, -30}, {-3, -90}}, false, false},
        {"a tap that slips down there", {{2, -30}}, false, true},
        {"across", {{30, 4}, {90, -5}}, false, false},
        {"across, and back", {{45, 4}, {2, 1}}, false, false},
        {"a tap that slips", {{30, 4}}, false, true},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        scroll.SetPosition({0, 1});
        clicks = 0;
        const Vec2 from = CenterOf(object);
        Input::Press(0, from);
        Frame();
        for (const Vec2 way : each.way) {
            Input::Move(0, from + way);
            Frame();
        }
        EXPECT_EQ(scroll.Position().y < 1, each.scrolls);
        Input::Release(0, from + each.way.back());
        Frame();
        EXPECT_EQ(clicks, each.clicks);
        for (int i = 0; i < 60; i++) Frame();
    }
}

TEST_F(CanvasTest, HandsMaySlipOnAButtonOutsideOfLists) {
    Button& button = Build("<button size='900 300'/>").Need<Button>();
    int clicks = 0;
    button.clicked.Connect(&button, [&] { clicks++; });
    const Vec2 from = CenterOf(button.Owner()), to = from + Vec2{30, -40};
    Input::Press(0, from);
    Frame();
    Input::Move(0, to);
    Frame();
    Input::Release(0, to);
    Frame();
    EXPECT_EQ(clicks, 1);
}

TEST_F(CanvasTest, HandsMaySlipInAListWithoutMoreToSee) {
    Object& object = Build("<scroll size='900 600'><button size='900 300'/></scroll>");
    int clicks = 0;
    auto& button = *object.GetInChildren<Button>();
    button.clicked.Connect(&button, [&] { clicks++; });
    for (const float way : {30.f, -30.f, 60.f, -60.f}) {
        clicks = 0;
        const Vec2 from = CenterOf(button.Owner()), to = from + Vec2{0, way};
        Input::Press(0, from);
        Frame();
        Input::Move(0, to);
        Frame();
        Input::Release(0, to);
        for (int i = 0; i < 60; i++) Frame();
        EXPECT_EQ(clicks, std::abs(way) < 40) << way;
    }
}

TEST_F(CanvasTest, ATouchStopsAListThatGlides) {
    std::string rows;
    for (int row = 0; row < 90; row++) rows += "<button size='400 100'/>";
    Object& object = Build("<scroll size='400 1000' spacing='0'>" + rows + "</scroll>");
    ScrollView& list = object.Need<ScrollView>();
    int clicks = 0;
    for (Button* button : object.AllInChildren<Button>()) button->clicked.Connect(button, [&] { clicks++; });
    const Vec2 place = CenterOf(object) + Vec2{0, 20};
    const auto wait = [&](float seconds) {
        for (; seconds > 0; seconds -= 0.02f) Frame();
    };
    const struct {
        const char* name;
        float rolls;           // seconds, until the first tap
        std::vector<float> at; // seconds after it
        int clicks;
    } cases[] = {
        {"it passes by", 0.3f, {}, 0},
        {"twice, to be sure", 0.3f, {0.15f}, 0},
        {"what stands there now", 0.3f, {0.5f}, 1},
        {"it hardly moves any more", 1.5f, {}, 1},
        {"it rests", 4, {0.1f, 0.2f}, 3},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.name);
        list.SetPosition({0, 1});
        clicks = 0;
        Input::Press(0, place);
        Frame();
        for (float way = 0; way <= 100; way += 20) { // a flick
            Input::Move(0, place + Vec2{0, way});
            Frame();
        }
        Input::Release(0, place + Vec2{0, 100});
        Frame();
        wait(each.rolls);
        Tap(place);
        const float stopped = list.Position().y;
        for (const float at : each.at) {
            wait(at - 0.04f);
            Tap(place);
        }
        wait(1);
        EXPECT_EQ(clicks, each.clicks);
        EXPECT_EQ(list.Position().y, stopped);
    }
    clicks = 0;
    list.SetPosition({0, -0.02f}); // pulled over its end, it goes back
    wait(0.06f);
    Tap(place);
    EXPECT_EQ(clicks, 0);
    wait(1);
    Tap(place);
    EXPECT_EQ(clicks, 1);
}

TEST_F(CanvasTest, TheLastFingerMovesAList) {
    Object& object = Build("<scroll size='400 800' spacing='0'><box size='400 5000'/></scroll>");
    ScrollView& list = object.Need<ScrollView>();
    const auto scrolled = [&] { return (1 - list.Position().y) * (5000 - 800); };
    const Vec2 one = CenterOf(object) - Vec2{0, 300}, two = one + Vec2{0, 250};
    const auto move = [&](int finger, Vec2 from, float to) {
        for (float way = 0; way <= to; way += 20) {
            Input::Move(finger, from + Vec2{0, way});
            Frame();
        }
    };
    Input::Press(0, one);
    Frame();
    move(0, one, 120);
    EXPECT_NEAR(scrolled(), 100, 1);
    for (int i = 0; i < 10; i++) Frame();
    Input::Press(1, two);
    Frame();
    move(1, two, 120);
    EXPECT_NEAR(scrolled(), 200, 1) << "it jumps";
    Input::Release(0, one);
    Frame();
    move(1, two + Vec2{0, 120}, 100);
    EXPECT_NEAR(scrolled(), 300, 1) << "the other one has gone";
    Input::Cancel(1);
}

TEST_F(CanvasTest, WheelsTurnRowsWhereNothingGoesUpAndDown) {
    const std::string row = "<scroll-row name='row' size='400 200'><box size='900 100'/></scroll-row>";
    for (const bool isInList : {false, true}) {
        Object& outer = Build(isInList ? "<scroll size='400 300'>" + row + "<box size='400 900'/></scroll>"
                                       : "<box size='400 300'>" + row + "</box>");
        const ScrollView& moving = (isInList ? outer : *outer.FindDeep("row")).Need<ScrollView>();
        const Vec2 before = moving.Position();
        Input::Hover(CenterOf(*outer.FindDeep("row")));
        Input::Scroll(-1);
        Frame();
        EXPECT_NE(moving.Position(), before) << isInList;
        outer.SetActive(false);
    }
}

TEST_F(CanvasTest, FingersLetGoOfWhatIsNoLongerThere) {
    Object& page = Build("<box size='900'><image name='area' size='400'><TouchArea takesDrag='true'/></image>"
                         "<button name='button' position='0 400'/></box>");
    TouchArea& area = page.Find("area")->Need<TouchArea>();
    std::string story;
    area.dragged.Connect(&area, [&](const CanvasTouch&) { story += page.IsActive() ? "d" : "hidden "; });
    area.dragEnded.Connect(&area, [&](const CanvasTouch&) { story += " end "; });
    Input::Press(0, CenterOf(page));
    Frame();
    for (float way : {40.f, 60.f, 80.f}) {
        if (way == 80) page.SetActive(false);
        Input::Move(0, CenterOf(page) + Vec2{way, 0});
        Frame();
    }
    Input::Release(0, CenterOf(page));
    Frame();
    EXPECT_EQ(story, "dd end ");
    page.SetActive(true);

    Button& button = page.Find("button")->Need<Button>();
    int clicks = 0;
    button.clicked.Connect(&button, [&] { clicks++; });
    Input::Press(0, CenterOf(button.Owner()));
    Frame();
    Input::CancelAll();
    for (int i = 0; i < 2; i++) Input::NextFrame(); // no frames while it is minimised
    Tap(CenterOf(button.Owner()));
    EXPECT_EQ(clicks, 1);
}

TEST_F(CanvasTest, RowsThatFitLeaveTheDragToWhatTheyLieIn) {
    for (const auto& [cards, moves] : {std::pair("300", "outer"), {"900", "inner"}}) {
        SCOPED_TRACE(cards);
        Object& outer = Build("<scroll-row size='400 200'><scroll-row size='380 200'><box size='" +
                              std::string(cards) + " 100'/></scroll-row><box size='300 100'/></scroll-row>");
        std::string moved;
        for (ScrollView* row : outer.AllInChildren<ScrollView>())
            row->dragBegan.Connect(
                row, [&moved, isOuter = &row->Owner() == &outer] { moved += isOuter ? "outer" : "inner"; });
        Frame();
        const Vec2 begin = CenterOf(outer);
        Input::Press(0, begin);
        for (float way : {0.f, 40.f, 80.f}) {
            Input::Move(0, begin - Vec2{way, 0});
            Frame();
        }
        Input::Release(0, begin);
        Frame();
        EXPECT_EQ(moved, moves);
        outer.SetActive(false);
    }
}

TEST_F(CanvasTest, InputFieldsCountUnitsAndFilter) {
    Object& object = Build("<input limit='6' text='Name'/>");
    InputField& field = object.Need<InputField>();
    std::vector<std::string> story;
    field.changed.Connect(&field, [&](const std::string& value) { story.push_back(value); });
    field.ended.Connect(&field, [&](const std::string& value) { story.push_back("end " + value); });
    field.validate = [](const std::u16string&, std::size_t, char16_t unit) {
        return unit == u'x' ? u'\0' : unit;
    };
    EXPECT_TRUE(object.Find("hint")->IsActive());
    Tap(CenterOf(object));
    ASSERT_EQ(InputField::Focused(), &field);
    Input::Type("axb");
    Frame();
    EXPECT_FALSE(object.Find("hint")->IsActive());
    Input::Type("\xF0\x9F\x98\x80"); // two units
    Input::PressKey({Key::Left});
    Input::PressKey({Key::Backspace});
    Frame();
    Input::Type("cdef");
    Frame();
    EXPECT_EQ(field.Value(), "acde\xF0\x9F\x98\x80");
    Input::PressKey({Key::A, false, true});
    Input::Type("");
    Frame();
    Input::Type("z");
    Frame();
    Input::PressKey({Key::Back});
    Frame();
    EXPECT_FALSE(InputField::Focused());
    EXPECT_THAT(story, ElementsAre("ab", "ab\xF0\x9F\x98\x80", "a\xF0\x9F\x98\x80", "acde\xF0\x9F\x98\x80",
                                   "z", "end z"));
    field.Set("z");
    EXPECT_EQ(story.size(), 6u);

    field.validate = [](const std::u16string&, std::size_t, char16_t unit) {
        return unit >= 0xd800 && unit < 0xe000 ? u'\0' : unit;
    };
    field.Focus();
    Input::Type("\xF0\x9F\x98\x80y");
    Frame();
    EXPECT_EQ(field.Value(), "zy") << "no half characters";
    field.EndEdit();
}

TEST_F(CanvasTest, ADoubleClickMarksWhatOneClickDoes) {
    Object& object = Build("<input marksAll='true'/>");
    InputField& field = object.Need<InputField>();
    field.Set("1");
    Tap(CenterOf(object));
    Frame(0.1f);
    Tap(CenterOf(object));
    Input::Type("5");
    Frame();
    EXPECT_EQ(field.Value(), "5");
    field.EndEdit();
    Tap(CenterOf(object));
    Frame(1);
    Tap(CenterOf(object));
    Input::Type("0");
    Frame();
    EXPECT_THAT(field.Value(), testing::SizeIs(2)) << "a later click places the caret";
    field.EndEdit();
}

TEST_F(CanvasTest, TouchesElsewhereEndTyping) {
    Object& page =
        Build("<box anchor='fill'><input name='field'/><button name='send' position='0 300'/></box>");
    Object& input = *page.FindDeep("field");
    std::string sent;
    page.FindDeep("send")->Need<Button>().clicked.Connect(
        &input, [&] { sent = InputField::Focused() ? "still typing" : input.Need<InputField>().Value(); });
    Tap(CenterOf(input));
    Input::Type("a");
    Frame();
    Tap(CenterOf(input));
    EXPECT_TRUE(InputField::Focused());
    Tap(CenterOf(*page.FindDeep("send")));
    EXPECT_EQ(sent, "a");
    Tap(CenterOf(input));
    Tap(CenterOf(input) - Vec2{0, 400});
    EXPECT_FALSE(InputField::Focused()) << "where nothing is";

    Tap(CenterOf(input));
    int told = 0;
    input.Need<InputField>().ended.Connect(&page.Need<RectTransform>(), [&](const std::string&) { told++; });
    Destroy(page);
    EXPECT_FALSE(InputField::Focused());
    EXPECT_EQ(told, 0) << "those who would be told are half gone";
}

TEST_F(CanvasTest, WhatIsComposedStaysInTheFieldThatIsLeft) {
    Object& page =
        Build("<box anchor='fill'><input name='one'/><input name='other' position='0 300'/></box>");
    const auto value = [&](const char* field) { return page.FindDeep(field)->Need<InputField>().Value(); };
    Tap(CenterOf(*page.FindDeep("one")));
    Input::Type("한");
    Input::Compose("글");
    Frame();
    Tap(CenterOf(*page.FindDeep("other")));
    const auto send = [this] { // as input methods do, some only once the next field is there
        Input::Compose({});
        Input::Type("글");
        Frame();
    };
    send();
    EXPECT_EQ(value("one"), "한글");
    EXPECT_EQ(value("other"), "");
    Input::Compose("글");
    send();
    EXPECT_EQ(value("other"), "글") << "it is typed there, too";
}

TEST_F(CanvasTest, TweensMoveWhatIsOnIt) {
    Object& page =
        Build("<box anchor='fill'><text name='text' color='value' text='old'/><slider name='slider'/>"
              "<scroll name='scroll' size='100'><box size='100 300'/></scroll></box>");
    Text& text = page.Find("text")->Need<Text>();
    Tween::Fade(text, 0.5f, 0.1f);
    Tween::Scramble(text, "<b>Score</b> 12", 0.1f);
    Tween::Slide(page.Find("slider")->Need<Slider>(), 1, 0.1f);
    Tween::Scroll(page.Find("scroll")->Need<ScrollView>(), {kKeep, 0.25f}, 0.1f);
    Tween::Anchored(*page.Find("slider")->rect, {kKeep, 7}, 0.1f);
    Frame();
    Frame(0.05f);
    EXPECT_TRUE(text.Shown().starts_with("<b>S")) << text.Shown();
    Frame(0.05f);
    EXPECT_FLOAT_EQ(text.color.a, 0.5f);
    EXPECT_LT(text.color.b, 0.5f);
    EXPECT_EQ(text.Shown(), "<b>Score</b> 12");
    EXPECT_EQ(page.Find("slider")->Need<Slider>().Value(), 1);
    EXPECT_EQ(page.Find("slider")->rect->AnchoredPosition().y, 7);
    EXPECT_NEAR(page.Find("scroll")->Need<ScrollView>().Position().y, 0.25, 1e-4);
}

TEST_F(CanvasTest, LinksInTextsCanBeTouched) {
    Object& object =
        Build("<text size='600 60' align='left' text='&lt;link=club7>Join&lt;/link> us'><TextLinks/></text>");
    std::string clicked;
    TextLinks& links = object.Need<TextLinks>();
    links.clicked.Connect(&links, [&](const TextLink& link) { clicked += link.id + " " + link.text; });
    Vec2 center = CenterOf(object);
    Tap(center + Vec2{250, 0});
    EXPECT_EQ(clicked, "");
    Tap(center - Vec2{280, 0});
    EXPECT_EQ(clicked, "club7 Join");
}

TEST_F(CanvasTest, TextsFollowTheLanguage) {
    Localization::Import("Key,Type,Desc,English [en],Chinese [zh]\nplay,,,Play,\xE5\xBC\x80\xE5\xA7\x8B\n",
                         ',');
    Localization::SetLanguage("English");
    Object& page =
        Build("<row size='900 100'><button name='a' key='play'/><text name='b' text='Marlow'/></row>");
    Text& label = page.FindDeep("label")->Need<Text>();
    EXPECT_EQ(label.Shown(), "Play");
    Localization::SetLanguage("Chinese");
    EXPECT_EQ(label.Shown(), "\xE5\xBC\x80\xE5\xA7\x8B");
    EXPECT_EQ(Fonts::Language(), "zh");
    EXPECT_EQ(page.Find("b")->Need<Text>().Shown(), "Marlow");
    Localization::SetLanguage("English");
    Localization::Clear();
}

TEST_F(CanvasTest, TheBackKeyEndsTypingFirst) {
    Object& object = Build("<input/>");
    int backs = 0;
    Connection listening = CanvasInput::backPressed.Add([&] { backs++; });
    object.Need<InputField>().Focus();
    for (int expected : {0, 1}) {
        Input::PressKey({Key::Back});
        Frame();
        EXPECT_EQ(backs, expected);
    }
}
