/*
 * Holds the small helpers of Util and LocalizeKey against fixed results: digests, queries,
 * countdowns, clocks, versions, angles and translated texts. The tests don't build on each other.
 * Those that need texts import a small table of their own first, as the helpers look their words
 * up in the shared Localization. Where a helper has to complain and go on, a CaughtLog gathers
 * what it says.
 */
#include "game/core/util/Util.h"

#include "engine/base/Files.h"
#include "engine/base/TempFolder.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Times.h"
#include "tests/engine/base/CaughtLog.h"

#include <gtest/gtest.h>

using namespace game;

TEST(Util, DigestsTextsInUpperAndFilesInLowerCase) {
    engine::TempFolder folder;
    engine::WriteFile(folder / "abc", "abc");
    EXPECT_EQ(Util::Md5Hash("abc"), "900150983CD24FB0D6963F7D28E17F72");
    EXPECT_EQ(Util::Md5HashFile(folder / "abc"), "900150983cd24fb0d6963f7d28e17f72");
    EXPECT_EQ(Util::Sh1HashFile(folder / "abc"), "a9993e364706816aba3e25717850c26c9cd0d89d");
    // A missing file gives an empty text, not the digest of empty content, so the two can be told
    // apart.
    EXPECT_EQ(Util::Md5HashFile(folder / "none"), "");
    EXPECT_EQ(Util::Sh1HashFile(folder / "none"), "");
}

TEST(Util, UnpacksOnlyArchives) {
    engine::TempFolder folder;
    engine::WriteFile(folder / "abc", "abc");
    EXPECT_FALSE(Util::UnZip(folder / "abc", folder / "out"));
}

TEST(Util, ReadsQueries) {
    // Four keys are left of six parts: the empty one at the end is dropped, and the second x
    // replaces the first. Keys are found in upper and lower case, only the first "=" divides, and
    // a key without one has no value. With false, escapes stay as they are.
    Util::Query query = Util::GetQueryString("?request_ids=12&x=1&A=b=c&flag&x=%41&", false);
    EXPECT_EQ(query.size(), 4u);
    EXPECT_EQ(query["REQUEST_IDS"], "12");
    EXPECT_EQ(query["a"], "b=c");
    EXPECT_EQ(query["x"], "%41");
    EXPECT_EQ(query["flag"], std::nullopt);
    EXPECT_TRUE(Util::GetQueryString("", true).empty());
    // Escapes are read as UTF-8 where that is possible. C4 E3 isn't valid UTF-8 but is 你 in GBK,
    // so each value has to be judged by itself.
    EXPECT_EQ(Util::GetQueryString("n=%e4%bd%a0+%C3%A9&m=%C4%E3", true)["n"], "你 é");
    EXPECT_EQ(Util::MyUrlDeCode("%C4%E3"), "你");
}

TEST(Util, WritesCountdowns) {
    engine::Localization::Import(
        "Key\tType\tDesc\tEnglish\ntime_d\t\t\td\ntime_h\t\t\th\ntime_m\t\t\tm\ntime_s\t\t\ts");
    // At most two neighbouring units are shown, and a zero is left out. 90061 is 1 d, 1 h, 1 m and
    // 1 s and gives "1d1h"; 3601 has no minutes and gives "1h", without its second.
    for (auto [seconds, text] : {std::pair{0, ""},
                                 {-5, ""},
                                 {59, "59s"},
                                 {61, "1m1s"},
                                 {3601, "1h"},
                                 {90061, "1d1h"},
                                 {86459, "1d"}})
        EXPECT_EQ(Util::GetShortTimeString(seconds), text);
    // 59.2 s are rounded up, to "1m". Whole seconds below name every smaller unit, even at zero,
    // and a negative time counts as 0.
    EXPECT_EQ(Util::SecondsToTimeString(59.2f), "1m");
    EXPECT_EQ(Util::SecondsToTimeString(90061), "1d 1h 1m 1s");
    EXPECT_EQ(Util::SecondsToTimeString(3600), "1h 0m 0s");
    EXPECT_EQ(Util::SecondsToTimeString(-1), "0s");
}

TEST(Util, ConvertsClocks) {
    // The second of January 1970 is one day after the epoch only if the fields are read as UTC.
    // The way back gives local time, which is why mktime undoes it.
    EXPECT_EQ(Util::ConvertDateTimeToInt({.tm_mday = 2, .tm_year = 70}), 86400);
    std::tm local = Util::UnixTimeStampToDateTime(1'700'000'000);
    EXPECT_EQ(std::mktime(&local), 1'700'000'000);
    CaughtLog log;
    // No int can hold the year of this moment. A date after the year 2000 has to come back all the
    // same, and the log has to tell of it.
    EXPECT_GT(Util::UnixTimeStampToDateTime(INT64_MAX).tm_year, 100);
    EXPECT_NE(log.faults, "");
}

TEST(Util, KnowsNewerVersions) {
    // Parts are compared as numbers: 10 is more than 9, though not as text. A server's version
    // with fewer than three parts, or with one that is no number, is never newer.
    const std::tuple<const char*, const char*, bool> cases[] = {
        {"1.2.10", "1.2.9", true}, {"2.0.0", "1.9.9", true}, {"1.2.3", "1.2.3", false},
        {"1.2.3", "2.0.0", false}, {"1.3", "1.2.0", false},  {"1.2.4.1", "1.2.3", true},
        {"", "1.2.3", false},      {"1.x.3", "1.0.0", false}};
    for (auto [server, game, isNewer] : cases)
        EXPECT_EQ(Util::VersionCompareUpdate(server, game), isNewer) << server << " " << game;
}

TEST(Util, Measures) {
    EXPECT_FLOAT_EQ(Util::GetNormalizeAngle360(-30), 330);
    EXPECT_FLOAT_EQ(Util::GetNormalizeAngle360(720), 0);
    EXPECT_FLOAT_EQ(Util::GetNormalizeAngle360(359.5f), 359.5f);
    // -1e-9 + 360 is rounded to 360 in a float, which has to become 0 for the result to stay below
    // 360.
    EXPECT_FLOAT_EQ(Util::GetNormalizeAngle360(-1e-9f), 0);
    // The points differ by (0, 0, 2). The direction's length of 5 doesn't count, or the result
    // would be 10.
    EXPECT_FLOAT_EQ(Util::GetDirectionDistance({1, 2, 3}, {1, 2, 1}, {0, 0, 5}), 2);
}

TEST(LocalizeKey, FollowsTheLanguageAndForgivesTranslators) {
    CaughtLog log;
    engine::Localization::Import(
        "Key\tType\tDesc\tEnglish\tChinese\nstart\t\t\tGo\t开始\nlevel_num\t\t\tLevel {0}\t{0}{1}");
    engine::Localization::SetLanguage("English");
    EXPECT_EQ(LocalizeKey::levelNum(), "Level {0}");
    EXPECT_EQ(LocalizeKey::Format("level_num", 3), "Level 3");
    engine::Localization::SetLanguage("Chinese");
    EXPECT_EQ(LocalizeKey::Get("start"), "开始");
    // {1} has no value here and stays in the text as it is, so a translator's slip doesn't cost
    // the whole line.
    EXPECT_EQ(LocalizeKey::Format("level_num", 3), "3{1}");
    EXPECT_EQ(LocalizeKey::Format("level_num", 4), "4{1}");
    EXPECT_EQ(log.faults, "A placeholder can't be filled: {0}{1}\n") << "only the first time";
}
