/*
 * Checks what depends on language and country: the choice of a language, names of countries,
 * numbers, money, dates and sorting. Most tests name the culture they want. Those for dates change
 * environment variables instead, since the device's country and time zone count there, and put
 * them back at the end.
 */
#include "engine/base/Culture.h"

#include "tests/engine/base/ChangedVariable.h"

#include <gtest/gtest.h>

using namespace engine;

TEST(Culture, FindsTheNearestLanguage) {
    // The empty entry may not win. For a language without any relative, such as "sw", the first
    // one is taken.
    const std::vector<std::string> languages = {"en", "zh-Hans", "zh-Hant", "pt", ""};
    // The country tells which Chinese script is meant: the simplified one for CN, the traditional
    // one for HK.
    for (const auto& [wanted, best] : {std::pair{"zh-CN", "zh-Hans"},
                                       {"zh-HK", "zh-Hant"},
                                       {"pt-BR", "pt"},
                                       {"en-GB", "en"},
                                       {"sw", "en"}})
        EXPECT_EQ(languages.at(Culture::BestMatch(wanted, languages)), best) << wanted;
}

TEST(Culture, NamesCountries) {
    for (const auto& [language, code, name] :
         {std::tuple{"en", "FI", "Finland"}, {"zh-Hans", "FI", "芬兰"}, {"en", "GB", "United Kingdom"}})
        EXPECT_EQ(Culture::Get(language).CountryName(code), name);
}

TEST(Culture, WritesNumbersItsOwnWay) {
    EXPECT_EQ(Culture::Get("de-DE").Number(1234567.5, "N2"), "1.234.567,50");
    // The groups are parted by a no-break space, which keeps a number on one line.
    EXPECT_EQ(Culture::Get("fr-FR").Number(std::int64_t(1234), "N0"), "1\u00a0234");
    // Western digits are expected here even for Arabic.
    EXPECT_EQ(Culture::Get("ar-EG").Number(std::int64_t(1234), "N0"), "1,234");
}

TEST(Culture, WritesMoneyByCurrencyCode) {
    EXPECT_EQ(FormatCurrency(4.99, "USD"), "$4.99");
    EXPECT_EQ(FormatCurrency(4.99, "usd"), "$4.99");
    EXPECT_EQ(FormatCurrency(4.99, "EUR"), "4,99\u00a0€");
    // Yen have no smaller unit, so no decimals are written.
    EXPECT_EQ(FormatCurrency(1200, "JPY"), "￥1,200");
    EXPECT_EQ(FormatCurrency(1, "XXX"), "") << "no country's money";
    EXPECT_EQ(FormatCurrency(1, ""), "");
}

TEST(Culture, WritesDatesAsTheDevicesCountry) {
    // Months count from 0 and years from 1900, so this is December 2026. With -1, mktime finds out
    // by itself about summer time. It takes local time, which is also what is written below, so
    // the test doesn't depend on the zone of the machine.
    std::tm evening{.tm_min = 49, .tm_hour = 21, .tm_mday = 28, .tm_mon = 11, .tm_year = 126, .tm_isdst = -1};
    const std::int64_t seconds = std::mktime(&evening);
    const ChangedVariable all("LC_ALL", nullptr); // it would count before LC_TIME
    ChangedVariable device("LC_TIME", nullptr);
    // The country sets the order and the clock of 12 or 24 hours, the language only the words. The
    // last case shows both: an American date with a Chinese word for the afternoon.
    for (const auto& [country, language, text] : {std::tuple{"en_US.UTF-8", "en", "12/28/26 9:49\u00a0PM"},
                                                  {"de_DE.UTF-8", "en", "28.12.26 21:49"},
                                                  {"fr_FR.UTF-8", "en", "28/12/2026 21:49"},
                                                  {"zh_CN.UTF-8", "en", "2026/12/28 21:49"},
                                                  {"en_US.UTF-8", "zh-Hans", "12/28/26 下午9:49"}}) {
        device.Set(country);
        EXPECT_EQ(Culture::DateAndTime(seconds, language), text) << country << ' ' << language;
    }
}

// Countries change their time zones sooner than libraries hear of it.
TEST(Culture, WritesTimesAsTheSystemsClock) {
    // The sign is reversed in this notation, so the zone is 5:45 ahead of UTC and second 0 falls
    // in the morning. It is a rule and not the name of a zone, so it can't be looked up in a table
    // of zones.
    const ChangedVariable zone("TZ", "<+0545>-5:45");
    EXPECT_EQ(Culture::DateAndTime(0, "en"), "1/1/70 5:45\u00a0AM");
}

TEST(Culture, ComparesAsPeopleSort) {
    const Culture& english = Culture::Get("en-US");
    // By their bytes both of these would be the other way round: "B" comes before "a", and "é"
    // after "f".
    EXPECT_LT(english.Compare("apple", "Banana"), 0);
    EXPECT_LT(english.Compare("é", "f"), 0);
    EXPECT_EQ(english.Compare("a", "a"), 0);
}
