/*
 * Feeds marked-up strings to the parser and looks at the two things it returns: the text without
 * its tags, and the spans that tell how parts of it look. The later tests turn to text that
 * players write, which is either escaped, so that it shows as typed, or stripped of everything but
 * links. Their results go through the parser again, as that decides what counts as a tag.
 */
#include "engine/text/Markup.h"

#include "engine/base/Text.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

std::string ShownOf(std::string_view text, const TextStyle& style = {}) {
    return ToUtf8(ParseMarkup(text, style).text);
}

TEST(Markup, IsNotShown) {
    // The second closing b has no partner and still vanishes.
    EXPECT_EQ(ShownOf("<color=#FF0000>a</color><b>b</b><i>c</i><size=50%>d</size></b><link>e</link>"),
              "abcde");
}

TEST(Markup, WhatIsNoneStaysText) {
    const std::string text = "1 < 2 > 1 <color=reddish>x <unknown> <size=0>";
    EXPECT_EQ(ShownOf(text), text);
    EXPECT_EQ(ShownOf("<color=red>Eve</color>", {.markup = false}), "<color=red>Eve</color>");
}

TEST(Markup, ChangesTheLookOfWhatItHolds) {
    const TextStyle style;
    const RichText rich = ParseMarkup("a<color=#00FF8040>b<size=200%>c</size></color>d", style);
    // One span for each change of look: a, b, c and d.
    ASSERT_EQ(rich.spans.size(), 4u);
    EXPECT_EQ(rich.spans[1].color, (Color{0, 1, 128 / 255.f, 64 / 255.f}));
    EXPECT_EQ(rich.spans[2].size, 2 * style.size);
    EXPECT_EQ(rich.spans[3].color, std::nullopt);
}

TEST(Markup, NestedSizesStayWithinBounds) {
    // Unbounded, thirty of them would multiply the size by 10 to the power of 30, or by 10 to the
    // power of -120, which a float can only hold as zero.
    for (const char* size : {"<size=1000%>", "<size=0.01%>"}) {
        std::string text;
        for (int i = 0; i < 30; i++) text += size;
        const float last = ParseMarkup(text + "a", {}).spans.back().size;
        EXPECT_TRUE(last > 0 && last <= 1000) << size << ": " << last;
    }
}

TEST(Markup, OfPlayersIsEscaped) {
    const std::string shown = ShownOf(EscapeMarkup("<b>I</b> <3 pins"));
    constexpr const char* kInvisible = "\u2060"; // which parts a bracket from what follows
    EXPECT_EQ(ReplaceAll(shown, kInvisible, ""), "<b>I</b> <3 pins");
}

// Others could make their words look like the game's own.
TEST(Markup, OfOthersIsTakenAwayButForLinks) {
    EXPECT_EQ(OnlyLinks("<size=200%><color=red>Big</color></size> <b>news</b><sprite=ico-coin>, <i>see</i> "
                        "<link=shop>the <b>shop</b></link>!",
                        "blue"),
              "Big news, see <link=shop><color=blue>the shop</color></link>!");
    // Taking out the inner b tag alone would join the rest into a new size tag.
    const std::string nested = OnlyLinks("<<b>size=90>I <3 pins", "blue");
    EXPECT_EQ(ParseMarkup(nested, {}).spans.size(), 1u) << "what is left is no markup: " << nested;
}

}
