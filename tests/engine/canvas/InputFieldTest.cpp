/*
 * Types into input fields through simulated touches, keys and input methods, and checks their
 * value, their focus and what they tell. `changed` and `ended` write into `story`, so a message
 * that is doubled, missing or out of turn fails a test just as a wrong value does. Further tests
 * watch the moment when a field loses its focus: to a button, to empty space, to the Back key, or
 * with its page.
 */
#include "engine/canvas/InputField.h"

#include "engine/canvas/Button.h"
#include "tests/engine/canvas/CanvasTest.h"

using namespace engine;
using testing::ElementsAre;

namespace {

constexpr const char* kFace = "\xF0\x9F\x98\x80"; // a character of two units

class InputFieldTest : public CanvasTest {
protected:
    // `story` has what it tells.
    InputField& BuildField(const std::string& text) {
        InputField& field = Build(text).Need<InputField>();
        field.changed.Connect(&field, [this](const std::string& value) { story.push_back(value); });
        field.ended.Connect(&field, [this](const std::string& value) { story.push_back("end " + value); });
        return field;
    }
    // The frame lets the field take in the text. Tests that call Input::Type directly put several
    // inputs into one frame instead.
    void Type(const std::string& text) {
        Input::Type(text);
        Frame();
    }

    std::vector<std::string> story;
};

// A field, and a button that tells what it hears from it.
class SentFieldTest : public InputFieldTest {
protected:
    SentFieldTest() {
        send.Need<Button>().clicked.Connect(&field, [this] {
            // Tells apart whether the field was left before the click was heard or only after it.
            sent = InputField::Focused() ? "still typing" : field.Need<InputField>().Value();
        });
    }

    // `field` and `send` are looked up in `page`, which therefore has to stay before them.
    Object& page =
        Build("<box anchor='fill'><input name='field'/><button name='send' position='0 300'/></box>");
    Object &field = PartOf(page, "field"), &send = PartOf(page, "send");
    std::string sent;
};

TEST_F(InputFieldTest, CountsUnitsAndFilters) {
    InputField& field = BuildField("<input limit='6'/>");
    // Returning a zero unit refuses the one that was typed.
    field.validate = [](const std::u16string&, std::size_t, char16_t unit) {
        return unit == u'x' ? u'\0' : unit;
    };
    Tap(field.Owner());
    ASSERT_EQ(InputField::Focused(), &field);
    Type("axb");
    // The face, the step to the left and the deletion come in one frame. The step passes both
    // units of the face at once, so Backspace takes the "b" and not half a character.
    Input::Type(kFace);
    Input::PressKey({Key::Left});
    PressKey({Key::Backspace}); // the b
    // "a" and the face use three of the six units, which leaves room for "cde"; the "f" is
    // dropped. They go in at the caret, before the face.
    Type("cdef");
    const std::string face = kFace;
    EXPECT_EQ(field.Value(), "acde" + face);
    EXPECT_THAT(story, ElementsAre("ab", "ab" + face, "a" + face, "acde" + face));
}

TEST_F(InputFieldTest, TakesNoHalfCharacters) {
    InputField& field = BuildField("<input/>");
    field.validate = [](const std::u16string&, std::size_t, char16_t unit) {
        // The range of the surrogates. Both halves of the face are in it, so it is refused as a
        // whole, while the "y" behind it still gets in.
        const bool isHalf = unit >= 0xd800 && unit < 0xe000;
        return isHalf ? u'\0' : unit;
    };
    field.Set("z");
    field.Focus();
    Type(std::string(kFace) + "y");
    EXPECT_EQ(field.Value(), "zy");
}

TEST_F(InputFieldTest, ShowsItsHintWhileItIsEmpty) {
    // In an input, the attribute `text` is the hint and not the value.
    InputField& field = BuildField("<input text='Name'/>");
    const Object& hint = PartOf(field.Owner(), "hint");
    EXPECT_TRUE(hint.IsActive());
    Tap(field.Owner());
    Type("a");
    EXPECT_FALSE(hint.IsActive());
}

TEST_F(InputFieldTest, TellsOfEachChangeOnce) {
    InputField& field = BuildField("<input/>");
    field.Set("z");
    // The value is the same already, so nothing is told.
    field.Set("z");
    EXPECT_THAT(story, ElementsAre("z"));
}

TEST_F(InputFieldTest, ReplacesWhatIsMarked) {
    InputField& field = BuildField("<input/>");
    field.Set("old");
    Tap(field.Owner());
    Input::PressKey({.key = Key::A, .control = true});
    // Must leave the marked text alone; otherwise `story` would have an empty value between "old"
    // and "z".
    Type(""); // which replaces nothing
    Type("z");
    EXPECT_THAT(story, ElementsAre("old", "z"));
}

TEST_F(InputFieldTest, ADoubleClickMarksWhatOneClickDoes) {
    InputField& field = BuildField("<input marksAll='true'/>");
    field.Set("1");
    Tap(field.Owner());
    // Soon enough for a double click: the second tap keeps the mark of the first one, so "5"
    // replaces the "1".
    Frame(0.1f);
    Tap(field.Owner());
    Type("5");
    EXPECT_EQ(field.Value(), "5");
}

TEST_F(InputFieldTest, ALaterClickPlacesTheCaret) {
    InputField& field = BuildField("<input marksAll='true'/>");
    field.Set("5");
    Tap(field.Owner());
    // After a second the tap stands for itself. It takes the mark away and sets the caret, so the
    // "0" joins the "5".
    Frame(1);
    Tap(field.Owner());
    Type("0");
    EXPECT_THAT(field.Value(), testing::SizeIs(2)) << "before the 5, or behind it";
}

TEST_F(InputFieldTest, TheBackKeyEndsTypingFirst) {
    int backs = 0;
    const Connection listening = CanvasInput::backPressed.Add([&] { backs++; });
    BuildField("<input/>").Focus();
    PressKey({Key::Back});
    EXPECT_FALSE(InputField::Focused());
    EXPECT_THAT(story, ElementsAre("end "));
    // The field used up the first press, and only the next one gets to those who listen for Back.
    EXPECT_EQ(backs, 0);
    PressKey({Key::Back});
    EXPECT_EQ(backs, 1);
}

TEST_F(SentFieldTest, IsLeftBeforeAButtonHearsItsClick) {
    Tap(field);
    Type("a");
    // A tap on the field that is being typed in must not end the typing.
    Tap(field);
    EXPECT_TRUE(InputField::Focused());
    Tap(send);
    EXPECT_EQ(sent, "a");
}

TEST_F(SentFieldTest, IsLeftByATouchWhereNothingIs) {
    Tap(field);
    EXPECT_TRUE(InputField::Focused());
    // 400 below the field there is neither the field nor the button, which is 300 above it.
    Tap(CenterOf(field) - Vec2{0, 400});
    EXPECT_FALSE(InputField::Focused());
}

TEST_F(SentFieldTest, TellsNobodyWhenItGoesWithItsPage) {
    Tap(field);
    EXPECT_TRUE(InputField::Focused());
    int told = 0;
    // The listener is tied to the page's own rectangle, which goes in the same Destroy as the
    // field. Losing the focus this way must not call it.
    field.Need<InputField>().ended.Connect(&page.Need<RectTransform>(), [&](const std::string&) { told++; });
    Destroy(page);
    EXPECT_FALSE(InputField::Focused());
    EXPECT_EQ(told, 0) << "those who would be told are half gone";
}

// Input methods compose some letters of several keys, and send them once they are finished: some of them only
// when the next field has been touched.
TEST_F(InputFieldTest, WhatIsComposedStaysInTheFieldThatIsLeft) {
    Object& page =
        Build("<box anchor='fill'><input name='one'/><input name='other' position='0 300'/></box>");
    Object &one = PartOf(page, "one"), &other = PartOf(page, "other");
    const auto finish = [this] {
        // The unfinished letter is cleared before the finished one arrives, as otherwise both
        // would be there for a moment.
        Input::Compose({});
        Type("글");
    };
    Tap(one);
    Input::Type("한");
    Input::Compose("글");
    Frame();
    Tap(other);
    // The focus has moved on by now, but the letter was begun in `one` and has to end up there.
    finish();
    EXPECT_EQ(one.Need<InputField>().Value(), "한글");
    EXPECT_EQ(other.Need<InputField>().Value(), "");
    Input::Compose("글");
    finish();
    EXPECT_EQ(other.Need<InputField>().Value(), "글") << "it is typed there, too";
}

}
