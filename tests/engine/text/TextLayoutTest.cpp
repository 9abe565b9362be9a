/*
 * Lays out short texts and checks where their lines end, how large they get and which place
 * belongs to which letter. Room is mostly given as the width of another text, measured by the
 * layout itself, so the tests hold no widths of a certain font. Indexes count UTF-16 units of the
 * shown text, without its tags, and y grows upwards. Glyph pictures matter to the last test alone,
 * which has to wait for them.
 */
#include "engine/text/TextLayout.h"

#include "engine/base/Text.h"
#include "engine/text/GlyphAtlas.h"
#include "tests/engine/base/WaitUntil.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

// A box of height 0 sets no limit to the height here: the tight texts below shrink further only
// once they get a real one.
TextLayout Make(std::string_view text, const TextStyle& style = {}, Vec2 box = {}) {
    TextLayout layout;
    layout.SetText(text);
    layout.SetStyle(style);
    layout.SetBox(box);
    return layout;
}
float WidthOf(std::string_view text) { return Make(text).PreferredWidth(); }

const TextStyle kWrapped{.wrap = TextWrap::Words},
    kCentred{.align = TextAlign::Center, .wrap = TextWrap::Words};

// With as much room as another text takes in one line.
TextLayout MakeNarrow(std::string_view text, std::string_view room, const TextStyle& style = kWrapped) {
    return Make(text, style, {WidthOf(room), 0});
}
std::string LastLineOf(std::string_view text, std::string_view room, const TextStyle& style = kWrapped) {
    TextLayout layout = MakeNarrow(text, room, style);
    // The index found is that of the last line's first letter. It is used to cut the raw text, so
    // this works for texts without markup.
    const std::size_t begin = layout.IndexAt({0, 0}); // at the lower left corner
    return ToUtf8(ToUtf16(text).substr(begin));
}

TEST(TextLayout, EndsLinesOnlyWhereTheTextDoes) {
    EXPECT_EQ(Make("one two three").LineCount(), 1);
    // The line feed at the end opens a third, empty line.
    EXPECT_EQ(Make("one\ntwo\n").LineCount(), 3);
}

TEST(TextLayout, WrapsAtWords) {
    EXPECT_EQ(MakeNarrow("one two three", "one two").LineCount(), 2) << "the blank at the end takes no room";
    EXPECT_EQ(LastLineOf("one two three", "one two"), "three");
}

TEST(TextLayout, WrapsInsideAWordThatIsTooLong) {
    TextLayout narrow = MakeNarrow("unbreakable", "unbr");
    EXPECT_EQ(narrow.LineCount(), 3);
    // Both are asked without a width and tell of the text in one line, although the box has just
    // broken it into three.
    const float width = narrow.PreferredWidth(), height = narrow.PreferredHeight();
    EXPECT_FLOAT_EQ(narrow.PreferredHeight(width), Make("x").PreferredHeight());
    // The 5 is slack: a break falls between two letters, so one half is a little wider than the
    // other.
    EXPECT_FLOAT_EQ(narrow.PreferredHeight(width / 2 + 5), height * 2);
}

TEST(TextLayout, LeavesNoWordAlone) {
    const std::string text = "点击这个球来换位。", room = "点击这个球来换";
    // The room holds seven of the nine characters. Filling the first line would leave two below,
    // so more of them have to come down.
    EXPECT_GE(Utf16Length(LastLineOf(text, room)), 4u);
    EXPECT_EQ(LastLineOf("保龄球保龄球\n球", room), "球") << "it is a line of its own";
    EXPECT_EQ(LastLineOf("one two three four five", "one two three four"), "five")
        << "lines that begin at the left are filled";
    TextStyle ofPlayers = kCentred;
    ofPlayers.markup = false;
    // The same text and room as above, but without markup the first line is filled and the two
    // characters stay behind.
    EXPECT_EQ(LastLineOf(text, room, ofPlayers), "位。") << "what players write doesn't move";
}

TEST(TextLayout, CentredLinesAreAboutAsLong) {
    const char* room = "one two three four";
    TextLayout layout = MakeNarrow("one two three four five", room, kCentred);
    EXPECT_EQ(layout.LineCount(), 2);
    // A filled first line would be as wide as the room. Less than 80% of it shows that words have
    // moved down to even out the lines.
    EXPECT_LT(layout.Bounds().width, WidthOf(room) * 0.8f);
}

TEST(TextLayout, KeepsChineseWordsWhole) {
    const struct {
        const char *text, *room, *lastLine;
    } cases[] = {
        {"我来教你打保龄球", "我来教你打保龄", "保龄球"},
        {"最容易打出全中", "最容易打出全", "打出全中"}, // no dictionary has the last word
        {"打得不错，下次见！", "打得不错，", "下次见！"},
        {"今天还需要等待3小时再来", "今天还需要等待3小", "3小时再来"},
        {"可以把球进阶成为A级的好球", "可以把球进阶成为A", "A级的好球"},
        {"你的名次现在升到第3名啦！", "你的名次现在升到第", "第3名啦！"},
    };
    // The room ends inside the word or number phrase that must move down whole. In the fourth case
    // it would fit the 3 and the first half of "hours", yet the line has to end before the 3.
    for (const auto& [text, room, lastLine] : cases) EXPECT_EQ(LastLineOf(text, room), lastLine);
    // With room for one letter, even a word is broken, one letter to a line.
    EXPECT_EQ(MakeNarrow("保龄球", "保").LineCount(), 3) << "there is no room";
}

TEST(TextLayout, BeginsNoLineWithAFullStop) {
    TextLayout layout = MakeNarrow("保龄球。保龄球", "保龄球");
    const float secondLine = layout.CaretAt(2).bottom.y;
    // Three letters fit, so the full stop would come first in the next line. Were letter 2 still
    // in the first line, this would find 0 instead.
    EXPECT_EQ(layout.IndexAt({0, secondLine}), 2u) << "the letter before it comes along";
}

TEST(TextLayout, EndsLinesWherePhrasesDo) {
    const std::string text = "你赢得了一张牌！看看里面是什么。", room = "你赢得了一张牌！看看里面";
    for (const TextStyle& style : {kWrapped, kCentred}) {
        EXPECT_EQ(MakeNarrow(text, room, style).LineCount(), 2);
        // Twelve characters fit, but the line ends after the eighth, the exclamation mark, which
        // leaves the other eight together.
        EXPECT_EQ(LastLineOf(text, room, style), "看看里面是什么。");
    }
    const std::string longer = "好！从侧面切入更容易打出全中", roomForTwo = "好！从侧面切入更容易";
    EXPECT_EQ(MakeNarrow(longer, roomForTwo).LineCount(), 2);
    // A break after the exclamation mark would leave twelve characters for a room of ten, so the
    // first line is filled up to a word's end instead.
    EXPECT_EQ(LastLineOf(longer, roomForTwo), "打出全中") << "else there would be a third";
}

class TightTextTest : public testing::Test {
protected:
    const std::string text = "Play once more";
    const float width = WidthOf(text);
    const TextStyle style{.wrap = TextWrap::Late, .minScale = 0.75f};
};

TEST_F(TightTextTest, ShrinksFirst) {
    // 0.8 is above the smallest scale of 0.75, so shrinking is enough and the line stays whole.
    TextLayout tight = Make(text, style, {width * 0.8f, 0});
    EXPECT_EQ(tight.LineCount(), 1);
    EXPECT_NEAR(tight.Scale(), 0.8f, 1e-3);
    EXPECT_NEAR(tight.Bounds().width, width * 0.8f, 0.1);
}

TEST_F(TightTextTest, WrapsWhenItWouldBeTooSmall) {
    // One line would need a scale of 0.6. That is below 0.75, so the text stops shrinking there
    // and takes a second line.
    TextLayout tighter = Make(text, style, {width * 0.6f, 0});
    EXPECT_EQ(tighter.LineCount(), 2);
    EXPECT_FLOAT_EQ(tighter.Scale(), 0.75f);
    EXPECT_FALSE(tighter.IsTruncated());
    const float height = tighter.Bounds().height;
    EXPECT_FLOAT_EQ(tighter.PreferredHeight(width * 0.6f), height);
    EXPECT_LE(Make(text, style, {width * 0.6f, height * 0.8f}).Bounds().height, height * 0.8f + 0.1f)
        << "it shrinks further in a low box";
}

TEST_F(TightTextTest, NumbersStayWhole) {
    const std::string number = "1,234,567,890";
    // The same 0.6 that wraps words leaves a number in one line: its commas are no place to break.
    EXPECT_EQ(Make(number, style, {WidthOf(number) * 0.6f, 0}).LineCount(), 1);
}

TEST_F(TightTextTest, IsCutWhereItMayNotWrap) {
    TextStyle oneLine = style;
    oneLine.ellipsis = true;
    oneLine.maxLines = 1;
    TextLayout cut = Make(text, oneLine, {width * 0.6f, 0});
    EXPECT_TRUE(cut.IsTruncated());
    EXPECT_EQ(cut.LineCount(), 1);
    EXPECT_LE(cut.Bounds().width, width * 0.6f + 0.1f);
}

TEST(TextLayout, AlignsInItsBox) {
    const Vec2 box{500, 200};
    const Rect right = Make("abc", {.align = TextAlign::Right, .anchor = TextAnchor::Middle}, box).Bounds();
    EXPECT_FLOAT_EQ(right.Max().x, 500);
    EXPECT_FLOAT_EQ(right.Center().y, 100);
    EXPECT_FLOAT_EQ(Make("abc", {.align = TextAlign::Center}, box).Bounds().Center().x, 250);
}

TEST(TextLayout, FindsLinksUnderThePointer) {
    TextLayout layout =
        Make("See <link=url>www.<b>example</b>.com</link> or <link=\"shop\">the shop</link>.");
    const auto linkAt = [&](std::size_t letter) {
        // The caret stands at the letter's left edge on the bottom of the line; the offset moves
        // the point into the letter.
        const Vec2 place = layout.CaretAt(letter).bottom + Vec2{2, 10};
        return layout.LinkAt(place).value_or(TextLink{});
    };
    EXPECT_EQ(linkAt(1).id, "");
    EXPECT_EQ(linkAt(9).id, "url");
    EXPECT_EQ(linkAt(9).text, "www.example.com");
    // In the shown text, letter 24 is the h of "the shop"; counted with the tags it would be
    // elsewhere.
    EXPECT_EQ(linkAt(24).id, "shop");
    EXPECT_FALSE(layout.LinkAt({100, 500}));
}

// The letters of a one-line text as they stand from left to right.
std::string FromLeftToRight(std::string_view text) {
    TextLayout layout = Make(text);
    const std::u16string all = ToUtf16(text);
    // The map sorts by x, which turns the order of writing into the order on screen. Two letters
    // at the same x would replace each other, so the text must fit one line.
    std::map<float, std::u16string> byPlace;
    for (std::size_t begin = 0; begin < all.size(); begin = layout.NextIndex(begin)) {
        const float x = layout.Selection(begin, begin + 1).at(0).x;
        byPlace[x] = all.substr(begin, layout.NextIndex(begin) - begin);
    }
    std::u16string shown;
    for (const auto& [x, letter] : byPlace) shown += letter;
    return ToUtf8(shown);
}

TEST(TextLayout, ShowsRightToLeftTextInItsOrder) {
    // Digits keep their order inside Hebrew text, so 12 isn't turned round. The mark after it
    // stays at the right, while in the text of Hebrew letters alone it goes to the left end.
    for (const auto& [text, shown] : {std::pair{"abc", "abc"},
                                      {"שלום", "םולש"},
                                      {"to שלום 12!", "to 12 םולש!"},
                                      {"אב cd!\u05D0", "בא cd!א"},
                                      {"אב!", "!בא"}})
        EXPECT_EQ(FromLeftToRight(text), shown);
}

TEST(TextLayout, MovesTheCaretByLetters) {
    // A letter with an accent of its own, a character of two units, a line feed, and right to left.
    TextLayout layout = Make("fie\u0301😀\nשל");
    std::vector<std::size_t> stops{0};
    while (stops.back() < layout.Length()) stops.push_back(layout.NextIndex(stops.back()));
    // From 2 to 4 it passes the e with its accent, from 4 to 6 the two units of the emoji.
    EXPECT_THAT(stops, ElementsAre(0, 1, 2, 4, 6, 7, 8, 9));
    for (std::size_t i = 1; i < stops.size(); i++) EXPECT_EQ(layout.PreviousIndex(stops[i]), stops[i - 1]);
    for (const std::size_t stop : stops) {
        const TextLayout::Caret caret = layout.CaretAt(stop);
        // Half the caret's height up, the point lies well inside the line and not on the border to
        // the next.
        EXPECT_EQ(layout.IndexAt(caret.bottom + Vec2{0, caret.height / 2}), stop);
    }
    EXPECT_GT(layout.CaretAt(7).bottom.x, layout.CaretAt(9).bottom.x) << "it goes to the left there";
    EXPECT_GT(layout.CaretAt(6).bottom.y, layout.CaretAt(7).bottom.y) << "and stands in the next line";
    EXPECT_EQ(layout.Selection(1, 8).size(), 2u) << "one for each line";
}

TEST(TextLayout, TheCaretIsAsHighWithoutAText) {
    EXPECT_EQ(Make("").CaretAt(0).height, Make("x").CaretAt(0).height);
}

TEST(TextLayout, AppearsOnceItsGlyphsAreMade) {
    TextLayout layout = Make("Zq Zq", {.outline = 4});
    // Glyphs aren't there at once, so the quads are asked for until two for each of the four
    // letters have come. The check after it would catch any for the blank.
    ASSERT_TRUE(WaitUntil([&] { return layout.Quads().size() >= 8; }));
    ASSERT_EQ(layout.Quads().size(), 8u) << "four outlines, then four letters; blanks need none";
    EXPECT_GT(layout.Quads()[0].edge, 0);
    EXPECT_EQ(layout.Quads()[4].edge, 0);

    // The Z stands on the baseline, a spread above the lower end of its field.
    const TextQuad& letter = layout.Quads()[4];
    const int middle = int((letter.uv.x + letter.uv.width / 2) * Glyphs::kPageSize);
    // Rows count downwards here, so the greatest y is the lower end of the field. Adding 0.5
    // rounds to the nearest row.
    const int baseline = int(letter.uv.Max().y * Glyphs::kPageSize + 0.5f) - kGlyphSpread;
    const auto fieldAt = [&](int row) {
        return int(Glyphs::Page(letter.page)[row * Glyphs::kPageSize + middle]);
    };
    // The outline runs between these two rows, one inside the letter and one below it, so their
    // mean is the value of the edge.
    EXPECT_NEAR((fieldAt(baseline - 1) + fieldAt(baseline)) / 2, 128, 2) << "the outline";
    // From 128 at the outline the field falls to 0 a spread away, which makes 128 / kGlyphSpread
    // for a row.
    EXPECT_NEAR(fieldAt(baseline + 2) - fieldAt(baseline + 3), 128 / kGlyphSpread, 1) << "an even slope";
}

}
