#include "engine/base/Text.h"

#include "engine/base/Culture.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

TEST(Text, CountsAndCutsInUtf16Units) {
    std::string text = "aé中😀b";
    EXPECT_EQ(Utf16Length(text), 6u);
    EXPECT_EQ(Utf16Substring(text, 1, 2), "é中");
    EXPECT_EQ(Utf16Substring(text, 2, 2), "中") << "half a character is left out";
    EXPECT_EQ(Utf16Substring(text, 4), "b");
    EXPECT_EQ(Utf16Substring(text, 9), "");
    EXPECT_EQ(ToUtf8(ToUtf16("a\xff"
                             "b")),
              "a\uFFFDb");
    EXPECT_FALSE(IsUtf8("\xc3"));
}

TEST(Text, ReadsOtherEncodings) {
    EXPECT_EQ(DecodeText("\xc4\xe3\xba\xc3", "GB2312"), "你好");
    EXPECT_EQ(DecodeText(std::string_view("\xff\xfe\0\0a\0\0\0\x00\xf6\x01\0", 12), "UTF-32LE"), "a😀");
    EXPECT_EQ(DecodeText(EncodeText("a你😀", "UTF-32LE"), "UTF-32LE"), "a你😀");
    EXPECT_EQ(UrlDecode("a%C4%e3+%2B%zz%4"), "a\xc4\xe3 +%zz%4");
    EXPECT_EQ(UrlDecode(UrlEncode("a b&=/é~")), "a b&=/é~");
}

TEST(Text, SplitsReplacesAndTrims) {
    EXPECT_EQ(Split("a、、b", "、"), (std::vector<std::string>{"a", "", "b"}));
    EXPECT_EQ(Split("", ","), (std::vector<std::string>{""}));
    EXPECT_EQ(ReplaceAll("a++b+", "+", "("), "a((b(");
    EXPECT_EQ(Trim(" \t a b\n"), "a b");
    EXPECT_EQ(Trim("  "), "");
    EXPECT_EQ(ParseNumber<int>("12x"), std::nullopt);
    EXPECT_EQ(ParseNumber<int>("-12"), -12);
}

TEST(Format, FillsPlaceholders) {
    Culture::SetCurrent("en-US");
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
    for (auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}

TEST(Format, KeepsWhatATranslatorGotWrong) {
    for (const char* format :
         {"{1}", "{", "}", "a { b", "{x}", "{-1}", "{99999999999999999999}", "{ {", "{}"})
        EXPECT_EQ(Format(format, 5), format);
    EXPECT_EQ(Format("{ {0}", 5), "{ 5");
    EXPECT_EQ(Format("{0 {0}", 5), "{0 5");
}

TEST(Culture, WritesNumbersItsOwnWay) {
    const Culture& german = Culture::Get("de-DE");
    EXPECT_EQ(german.Number(1234567.5, "N2"), "1.234.567,50");
    EXPECT_EQ(Culture::Get("fr-FR").Number(std::int64_t(1234), "N0"), "1\u00a0234");
    EXPECT_EQ(Culture::Get("ar-EG").Number(std::int64_t(1234), "N0"), "1,234");
}

TEST(Culture, WritesMoneyByCurrencyCode) {
    EXPECT_EQ(FormatCurrency(4.99, "USD"), "$4.99");
    EXPECT_EQ(FormatCurrency(4.99, "usd"), "$4.99");
    EXPECT_EQ(FormatCurrency(4.99, "EUR"), "4,99\u00a0€");
    EXPECT_EQ(FormatCurrency(1200, "JPY"), "￥1,200");
    EXPECT_EQ(FormatCurrency(1, "XXX"), "");
    EXPECT_EQ(FormatCurrency(1, ""), "");
}

TEST(Culture, WritesDatesAsTheDevicesCountry) {
    std::tm evening{.tm_min = 49, .tm_hour = 21, .tm_mday = 28, .tm_mon = 11, .tm_year = 126, .tm_isdst = -1};
    const std::int64_t seconds = std::mktime(&evening);
    unsetenv("LC_ALL");
    for (auto [country, language, text] : {std::tuple{"en_US.UTF-8", "en", "12/28/26 9:49\u00a0PM"},
                                           {"de_DE.UTF-8", "en", "28.12.26 21:49"},
                                           {"fr_FR.UTF-8", "en", "28/12/2026 21:49"},
                                           {"zh_CN.UTF-8", "en", "2026/12/28 21:49"},
                                           {"en_US.UTF-8", "zh-Hans", "12/28/26 下午9:49"}}) {
        setenv("LC_TIME", country, 1);
        EXPECT_EQ(Culture::DateAndTime(seconds, language), text) << country << ' ' << language;
    }
    unsetenv("LC_TIME");
}

// Countries change their time zones sooner than libraries hear of it.
TEST(Culture, WritesTimesAsTheSystemsClock) {
    const std::string before = std::getenv("TZ");
    setenv("TZ", "<+0545>-5:45", 1);
    tzset();
    EXPECT_EQ(Culture::DateAndTime(0, "en"), "1/1/70 5:45\u00a0AM");
    setenv("TZ", before.c_str(), 1);
    tzset();
}

TEST(Culture, ComparesAsPeopleSort) {
    const Culture& english = Culture::Get("en-US");
    EXPECT_LT(english.Compare("apple", "Banana"), 0);
    EXPECT_LT(english.Compare("é", "f"), 0);
    EXPECT_EQ(english.Compare("a", "a"), 0);
}

}
