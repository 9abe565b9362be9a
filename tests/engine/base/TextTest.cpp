/*
 * Checks the helpers for text: cuts counted in UTF-16 units although the strings are UTF-8, other
 * encodings, parts of addresses, splitting, numbers, and placeholders. How a number is formatted
 * depends on the current culture, which is shared, so the fixture of the `Format` tests sets en-US
 * and afterwards goes back to the device's language.
 */
#include "engine/base/Text.h"

#include "engine/base/Culture.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

TEST(Text, CountsAndCutsInUtf16Units) {
    // The units are a 0, é 1, 中 2, the face 3 and 4, b 5. So a cut from 2 with two units ends
    // within the face, and one from 4 begins within it; both leave the face out.
    const std::string text = "aé中😀b"; // the face has two units
    EXPECT_EQ(Utf16Length(text), 6u);
    EXPECT_EQ(Utf16Substring(text, 1, 2), "é中");
    EXPECT_EQ(Utf16Substring(text, 2, 2), "中") << "half a character is left out";
    EXPECT_EQ(Utf16Substring(text, 4), "b");
    EXPECT_EQ(Utf16Substring(text, 9), "");
}

TEST(Text, ShowsDamageAsASign) {
    const std::string damaged = {'a', '\xff', 'b'};
    EXPECT_EQ(ToUtf8(ToUtf16(damaged)), "a\uFFFDb");
    EXPECT_FALSE(IsUtf8("\xc3")) << "half a character";
}

TEST(Text, ReadsOtherEncodings) {
    EXPECT_EQ(DecodeText("\xc4\xe3\xba\xc3", "GB2312"), "你好");
    // The length is given because the text holds zero bytes, at the first of which a C string
    // would end.
    EXPECT_EQ(DecodeText(std::string_view("\xff\xfe\0\0a\0\0\0\x00\xf6\x01\0", 12), "UTF-32LE"), "a😀");
    EXPECT_EQ(DecodeText(EncodeText("a你😀", "UTF-32LE"), "UTF-32LE"), "a你😀");
}

TEST(Text, ReadsAndWritesPartsOfAddresses) {
    // Codes become raw bytes, even where these aren't UTF-8. Hex digits may be of either case, and
    // a plus is a space.
    EXPECT_EQ(UrlDecode("a%C4%e3+%2B%zz%4"), "a\xc4\xe3 +%zz%4") << "what is no code stays";
    EXPECT_EQ(UrlDecode(UrlEncode("a b&=/é~")), "a b&=/é~");
}

TEST(Text, SplitsAndKeepsEmptyPieces) {
    EXPECT_EQ(Split("a、、b", "、"), (std::vector<std::string>{"a", "", "b"}));
    EXPECT_EQ(Split("", ","), (std::vector<std::string>{""}));
}

TEST(Text, ReplacesAndTrims) {
    EXPECT_EQ(ReplaceAll("a++b+", "+", "("), "a((b(");
    EXPECT_EQ(Trim(" \t a b\n"), "a b");
    EXPECT_EQ(Trim("  "), "");
}

TEST(Text, IsANumberAsAWholeOrNotAtAll) {
    EXPECT_EQ(ParseNumber<int>("-12"), -12);
    EXPECT_EQ(ParseNumber<int>("12x"), std::nullopt);
}

class FormatTest : public testing::Test {
protected:
    FormatTest() { Culture::SetCurrent("en-US"); }
    ~FormatTest() override { Culture::SetCurrent(Culture::DeviceLanguage()); }
};

TEST_F(FormatTest, FillsPlaceholders) {
    // Halves are rounded up here: 1.25 gives 1.3, and 12.5% gives 13%. With bars the value chooses
    // a word: 1 takes the first, also when it is given as a text, while 0 and "1,001" take the
    // second.
    const std::pair<std::string, std::string> cases[] = {
        {Format("{0:D2}:{1:D2}:{2:D2}", 0, 7, 123), "00:07:123"},
        {Format("({2:F1}K/{3:F1}K) {0}{0}", 1, 2, 1.25, 1234.0), "(1.3K/1234.0K) 11"},
        {Format("{0} {1} {2}", 0.1f, 2.0, "x"), "0.1 2 x"},
        {Format("{0:N0} {0:N}", 1234567), "1,234,567 1,234,567.00"},
        {Format("{0:P0} {0:P} {1:F}%", 0.125, 2.5f), "13% 12.50% 2.50%"},
        {Format("{0:C} {1:C2}", 0.99, 1e3), "$0.99 $1,000.00"},
        {Format("LevelConfig_{0:000}", 7), "LevelConfig_007"},
        {Format("{0:F1}", "text"), "text"},
        {Format("{0:Pins 0}", 3), "Pins 3"}, // a pattern, though P stands for percent
        {Format("{{0}} {0}", -5), "{0} -5"},
        {Format("{0} {0|pin|pins}, {1} {1|try|tries}", 1, "1,001"), "1 pin, 1,001 tries"},
        {Format("{0} {0|pin|pins}{1|.|}", 0, "1"), "0 pins."},
    };
    for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}

TEST_F(FormatTest, KeepsWhatATranslatorGotWrong) {
    // There is one argument, so {1} has no value, and the long number fits no index. Such texts
    // come out unchanged instead of throwing.
    for (const char* format :
         {"{1}", "{", "}", "a { b", "{x}", "{-1}", "{99999999999999999999}", "{ {", "{}"})
        EXPECT_EQ(Format(format, 5), format);
    // The first brace opens no placeholder and is copied. Reading goes on right after it, so the
    // {0} is still filled.
    EXPECT_EQ(Format("{ {0}", 5), "{ 5");
    EXPECT_EQ(Format("{0 {0}", 5), "{0 5");
}

}
