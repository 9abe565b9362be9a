#include "engine/text/TextLayout.h"

#include "engine/base/MainThread.h"
#include "engine/base/Text.h"
#include "engine/text/GlyphAtlas.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

TextLayout Make(std::string_view text, const TextStyle& style = {}, Vec2 box = {}) {
    TextLayout layout;
    layout.SetText(text);
    layout.SetStyle(style);
    layout.SetBox(box);
    return layout;
}

TextStyle Wrapped() {
    TextStyle style;
    style.wrap = TextWrap::Words;
    return style;
}

// The letters of a one-line text as they stand from left to right.
std::string Shown(std::string_view text) {
    TextLayout layout = Make(text);
    std::u16string all = ToUtf16(text);
    std::map<float, std::u16string> byPlace;
    for (std::size_t i = 0; i < all.size(); i = layout.NextIndex(i))
        byPlace[layout.Selection(i, i + 1).at(0).x] = all.substr(i, layout.NextIndex(i) - i);
    std::u16string shown;
    for (auto& [x, letter] : byPlace) shown += letter;
    return ToUtf8(shown);
}

TEST(Markup, LeavesOnlyLinksToWhoCouldPretend) {
    EXPECT_EQ(OnlyLinks("<size=200%><color=red>Big</color></size> <b>news</b><sprite=ico-coin>, <i>see</i> "
                        "<link=shop>the <b>shop</b></link>!",
                        "blue"),
              "Big news, see <link=shop><color=blue>the shop</color></link>!");
    EXPECT_EQ(ParseMarkup(OnlyLinks("<<b>size=90>I <3 pins", "blue"), {}).spans.size(), 1u);
}

TEST(Markup, BecomesSpansAndTheRestStaysText) {
    TextStyle style;
    auto shown = [&](std::string_view text) { return ToUtf8(ParseMarkup(text, style).text); };
    EXPECT_EQ(shown("<color=#FF0000>a</color><b>b</b><i>c</i><size=50%>d</size></b>"), "abcd");
    EXPECT_EQ(shown("1 < 2 > 1 <color=reddish>x <unknown> <size=0>"),
              "1 < 2 > 1 <color=reddish>x <unknown> <size=0>");

    EXPECT_EQ(ReplaceAll(shown(EscapeMarkup("<b>I</b> <3 pins")), "\u2060", ""), "<b>I</b> <3 pins");
    RichText rich = ParseMarkup("a<color=#00FF8040>b<size=200%>c</size></color>d", style);
    ASSERT_EQ(rich.spans.size(), 4u);
    EXPECT_EQ(rich.spans[1].color, (Color{0, 1, 128 / 255.f, 64 / 255.f}));
    EXPECT_EQ(rich.spans[2].size, 2 * style.size);
    EXPECT_EQ(rich.spans[3].color, std::nullopt);

    style.markup = false;
    EXPECT_EQ(shown("<color=red>Eve</color>"), "<color=red>Eve</color>");
}

TEST(Fonts, StandInsHaveWhatLatoLacks) {
    for (char32_t character : {U'A', U'é', U'ß', U'€', U'Ж'})
        EXPECT_EQ(Fonts::ForCharacter(Fonts::kBody, character), Fonts::kBody) << std::uint32_t(character);
    for (char32_t character : {U'球', U'ク', U'크', U'ب', U'ש', U'ก', U'न', U'😀', U'★'})
        EXPECT_GT(Fonts::ForCharacter(Fonts::kBody, character), Fonts::kNote) << std::uint32_t(character);
}

TEST(TextLayout, ShowsRightToLeftTextInItsOrder) {
    EXPECT_EQ(Shown("abc"), "abc");
    EXPECT_EQ(Shown("שלום"), "םולש");
    EXPECT_EQ(Shown("to שלום 12!"), "to 12 םולש!");
    EXPECT_EQ(Shown("אב cd!\u05D0"), "בא cd!א");
    EXPECT_EQ(Shown("אב!"), "!בא");
}

TEST(TextLayout, WrapsAtWordsAndOnlyThenInsideThem) {
    EXPECT_EQ(Make("one two three").LineCount(), 1);
    EXPECT_EQ(Make("one\ntwo\n").LineCount(), 3);

    TextLayout words = Make("one two three", Wrapped(), {Make("one two").PreferredWidth(), 0});
    EXPECT_EQ(words.LineCount(), 2) << "the blank at the end takes no room";
    EXPECT_EQ(words.IndexAt({0, 0}), 8u) << "the second line begins with 'three'";

    TextLayout chinese = Make("保龄球。保龄球", Wrapped(), {Make("保龄球").PreferredWidth(), 0});
    EXPECT_EQ(chinese.IndexAt({0, chinese.CaretAt(2).bottom.y}), 2u) << "no line begins with a full stop";

    TextLayout narrow = Make("unbreakable", Wrapped(), {Make("unbr").PreferredWidth(), 0});
    EXPECT_EQ(narrow.LineCount(), 3);
    EXPECT_FLOAT_EQ(narrow.PreferredHeight(narrow.PreferredWidth()), Make("x").PreferredHeight());
    EXPECT_FLOAT_EQ(narrow.PreferredHeight(narrow.PreferredWidth() / 2 + 5), narrow.PreferredHeight() * 2);
}

TEST(TextLayout, LeavesNoWordAlone) {
    const auto lastLine = [](TextLayout layout) { return layout.Length() - layout.IndexAt({0, 0}); };
    constexpr std::string_view kText = "点击这个球来换位。";
    const float width = Make("点击这个球来换").PreferredWidth();
    TextStyle style = Wrapped();
    EXPECT_GE(lastLine(Make(kText, style, {width, 0})), 4u);
    EXPECT_EQ(lastLine(Make("保龄球保龄球\n球", style, {width, 0})), 1u) << "it is a line of its own";

    const float words = Make("one two three four").PreferredWidth();
    EXPECT_EQ(lastLine(Make("one two three four five", style, {words, 0})), 4u) << "left lines are filled";
    style.align = TextAlign::Center;
    EXPECT_EQ(Make("one two three four five", style, {words, 0}).LineCount(), 2);
    EXPECT_LT(Make("one two three four five", style, {words, 0}).Bounds().width, words * 0.8f);

    style.markup = false;
    EXPECT_EQ(lastLine(Make(kText, style, {width, 0})), 2u) << "what players write doesn't move";
}

TEST(TextLayout, KeepsChineseWordsWhole) {
    const auto secondLine = [](std::string_view text, std::string_view room) {
        TextLayout layout = Make(text, Wrapped(), {Make(room).PreferredWidth(), 0});
        return ToUtf8(ToUtf16(text).substr(layout.IndexAt({0, 0})));
    };
    EXPECT_EQ(secondLine("我来教你打保龄球", "我来教你打保龄"), "保龄球");
    EXPECT_EQ(secondLine("最容易打出全中", "最容易打出全"), "打出全中") << "no dictionary has the last word";
    EXPECT_EQ(secondLine("打得不错，下次见！", "打得不错，"), "下次见！");
    EXPECT_EQ(secondLine("今天还需要等待3小时再来", "今天还需要等待3小"), "3小时再来");
    EXPECT_EQ(secondLine("可以把球进阶成为A级的好球", "可以把球进阶成为A"), "A级的好球");
    EXPECT_EQ(secondLine("你的名次现在升到第3名啦！", "你的名次现在升到第"), "第3名啦！");
    EXPECT_EQ(Make("保龄球", Wrapped(), {Make("保").PreferredWidth(), 0}).LineCount(), 3)
        << "there is no room";
}

TEST(TextLayout, EndsLinesWherePhrasesDo) {
    TextStyle style = Wrapped();
    const auto secondLine = [&](std::string_view text, std::string_view room) {
        TextLayout layout = Make(text, style, {Make(room).PreferredWidth(), 0});
        EXPECT_EQ(layout.LineCount(), 2);
        return ToUtf8(ToUtf16(text).substr(layout.IndexAt({0, 0})));
    };
    for (const TextAlign align : {TextAlign::Left, TextAlign::Center}) {
        style.align = align;
        EXPECT_EQ(secondLine("你赢得了一张牌！看看里面是什么。", "你赢得了一张牌！看看里面"),
                  "看看里面是什么。");
    }
    style.align = TextAlign::Left;
    EXPECT_EQ(secondLine("好！从侧面切入更容易打出全中", "好！从侧面切入更容易"), "打出全中")
        << "there is no room for a third";
}

TEST(TextLayout, ShrinksThenWrapsThenIsCut) {
    TextStyle style;
    style.minScale = 0.75f;
    style.wrap = TextWrap::Late;
    float width = Make("Play once more").PreferredWidth();

    TextLayout tight = Make("Play once more", style, {width * 0.8f, 0});
    EXPECT_EQ(tight.LineCount(), 1);
    EXPECT_NEAR(tight.Scale(), 0.8f, 1e-3);
    EXPECT_NEAR(tight.Bounds().width, width * 0.8f, 0.1);

    TextLayout tighter = Make("Play once more", style, {width * 0.6f, 0});
    EXPECT_EQ(tighter.LineCount(), 2);
    EXPECT_FLOAT_EQ(tighter.Scale(), 0.75f);
    EXPECT_FALSE(tighter.IsTruncated());
    EXPECT_FLOAT_EQ(tighter.PreferredHeight(width * 0.6f), tighter.Bounds().height);

    const float number = Make("1,234,567,890").PreferredWidth();
    EXPECT_EQ(Make("1,234,567,890", style, {number * 0.6f, 0}).LineCount(), 1) << "numbers stay whole";
    const float low = tighter.Bounds().height * 0.8f;
    EXPECT_LE(Make("Play once more", style, {width * 0.6f, low}).Bounds().height, low + 0.1f);

    style.ellipsis = true;
    style.maxLines = 1;
    TextLayout cut = Make("Play once more", style, {width * 0.6f, 0});
    EXPECT_TRUE(cut.IsTruncated());
    EXPECT_EQ(cut.LineCount(), 1);
    EXPECT_LE(cut.Bounds().width, width * 0.6f + 0.1f);
}

TEST(Fonts, WriteMarksAsTheLanguageDoes) {
    const auto dots = [] { return Fonts::ForCharacter(Fonts::kBody, U'…'); };
    EXPECT_EQ(dots(), Fonts::kBody);
    Fonts::SetLanguage("zh-Hans");
    EXPECT_EQ(dots(), Fonts::ForCharacter(Fonts::kBody, U'球'));
    EXPECT_EQ(Fonts::ForCharacter(Fonts::kBody, U'’'), Fonts::kBody) << "an apostrophe";
    Fonts::SetLanguage("en");
}

TEST(TextLayout, AlignsInItsBox) {
    TextStyle style;
    style.align = TextAlign::Right;
    style.anchor = TextAnchor::Middle;
    Rect bounds = Make("abc", style, {500, 200}).Bounds();
    EXPECT_FLOAT_EQ(bounds.Max().x, 500);
    EXPECT_FLOAT_EQ(bounds.Center().y, 100);
    style.align = TextAlign::Center;
    EXPECT_FLOAT_EQ(Make("abc", style, {500, 200}).Bounds().Center().x, 250);
}

TEST(TextLayout, FindsLinksUnderThePointer) {
    TextLayout layout =
        Make("See <link=url>www.<b>example</b>.com</link> or <link=\"shop\">the shop</link>.");
    auto at = [&](std::size_t index) {
        return layout.LinkAt(layout.CaretAt(index).bottom + Vec2{2, 10}).value_or(TextLink{});
    };
    EXPECT_EQ(at(1).id, "");
    EXPECT_EQ(at(9).id, "url");
    EXPECT_EQ(at(9).text, "www.example.com");
    EXPECT_EQ(at(24).id, "shop");
    EXPECT_FALSE(layout.LinkAt({100, 500}));
}

TEST(TextLayout, MovesTheCaretByLetters) {
    // A letter with an accent of its own, a character of two units, a line feed, and right to left.
    TextLayout layout = Make("fie\u0301😀\nשל");
    std::vector<std::size_t> stops{0};
    while (stops.back() < layout.Length()) stops.push_back(layout.NextIndex(stops.back()));
    EXPECT_THAT(stops, ElementsAre(0, 1, 2, 4, 6, 7, 8, 9));
    for (std::size_t i = stops.size() - 1; i > 0; i--)
        EXPECT_EQ(layout.PreviousIndex(stops[i]), stops[i - 1]);
    for (std::size_t stop : stops) {
        TextLayout::Caret caret = layout.CaretAt(stop);
        EXPECT_EQ(layout.IndexAt(caret.bottom + Vec2{0, caret.height / 2}), stop);
    }
    EXPECT_GT(layout.CaretAt(7).bottom.x, layout.CaretAt(9).bottom.x);
    EXPECT_GT(layout.CaretAt(6).bottom.y, layout.CaretAt(7).bottom.y);
    EXPECT_EQ(layout.Selection(1, 8).size(), 2u);
    EXPECT_EQ(Make("").CaretAt(0).height, Make("x").CaretAt(0).height);
}

TEST(TextLayout, AppearsOnceItsGlyphsAreMade) {
    TextStyle style;
    style.outline = 4;
    TextLayout layout = Make("Zq Zq", style);
    for (int i = 0; i < 5000 && layout.Quads().size() < 8; i++) {
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        MainThread::RunPosted();
    }
    ASSERT_EQ(layout.Quads().size(), 8u) << "four outlines, then four letters; blanks need none";
    EXPECT_GT(layout.Quads()[0].edge, 0);
    EXPECT_EQ(layout.Quads()[4].edge, 0);

    // The Z stands on the baseline, a spread above the lower end of its field.
    const TextQuad& letter = layout.Quads()[4];
    int middle = int((letter.uv.x + letter.uv.width / 2) * Glyphs::kPageSize);
    int bottom = int(letter.uv.Max().y * Glyphs::kPageSize + 0.5f) - kGlyphSpread;
    auto field = [&](int row) { return int(Glyphs::Page(letter.page)[row * Glyphs::kPageSize + middle]); };
    EXPECT_NEAR((field(bottom - 1) + field(bottom)) / 2, 128, 2);
    EXPECT_NEAR(field(bottom + 2) - field(bottom + 3), 128 / kGlyphSpread, 1);
}

}
