#include "engine/base/Localization.h"

#include "engine/base/Culture.h"

#include "CaughtLog.h"

#include <gtest/gtest.h>

using namespace engine;

namespace {

constexpr const char* kSheet = "Key\tType\tDesc\tEnglish [en]\tChinese [zh-Hans]\r\n"
                               "ok\tText\tany\tOK\t好\r\n"
                               "two\tText\t\t\"a \"\"b\"\"\nc\"\t\r\n"
                               "\tText\n"
                               "FontMaterial/font\tMaterial\t\tLatin\tHan\\nx\n"
                               "short";

TEST(Localization, GivesTheTextOfTheCurrentLanguage) {
    CaughtLog log;
    Localization::Clear();
    EXPECT_EQ(Localization::Get("ok"), "ok") << "it comes with the sheet";
    Localization::SetLanguage("English");
    ASSERT_EQ(Localization::Import(kSheet), "");
    EXPECT_EQ(Localization::Languages(), (std::vector<std::string>{"English", "Chinese"}));
    EXPECT_EQ(Localization::Get("ok"), "OK");
    int changes = 0;
    Connection changed = Localization::changed.Add([&] { changes++; });
    Localization::SetLanguage("Chinese");
    Localization::SetLanguage("Chinese");
    EXPECT_EQ(changes, 1);
    EXPECT_EQ(Localization::Get("ok"), "好");
    EXPECT_EQ(Localization::Get("two"), "a \"b\"\nc") << "untranslated";
    EXPECT_EQ(Localization::Get("FontMaterial/font"), "Han\nx");
    EXPECT_EQ(Localization::Get("short"), "");
    EXPECT_EQ(Localization::Letters(), "\n \"Habcnx好") << "each once";
    EXPECT_EQ(log.faults, "");
    Localization::Get("nowhere");
    EXPECT_EQ(Localization::Get("nowhere"), "nowhere");
    EXPECT_EQ(log.faults, "No text for the term nowhere\n");
}

TEST(Localization, KeepsItsTermsWhenASheetIsWrong) {
    ASSERT_EQ(Localization::Import(kSheet), "");
    EXPECT_EQ(Localization::Import("Term\tType\tDesc\tEnglish\nok\t\t\tno"),
              "Bad Spreadsheet Format.\nFirst columns should be 'Key', 'Type' and 'Desc'");
    EXPECT_NE(Localization::Import(""), "");
    EXPECT_TRUE(Localization::Has("ok"));
    const std::string header = std::string(kSheet).substr(0, std::string(kSheet).find('\n') + 1);
    ASSERT_EQ(Localization::Import(header + "newer\t\t\tx\n"), "");
    EXPECT_TRUE(Localization::Has("ok") && Localization::Has("newer"));
    ASSERT_EQ(Localization::Import("Key\tType\tDesc\tKlingon [tlh]\nnewer\t\t\tx\n"), "");
    EXPECT_EQ(Localization::Get("two"), "a \"b\"\nc") << "in another language";
    ASSERT_EQ(Localization::Import(kSheet), "");
    Localization::Clear();
    EXPECT_FALSE(Localization::Has("ok"));
}

TEST(Culture, FindsTheNearestLanguage) {
    const std::vector<std::string> languages = {"en", "zh-Hans", "zh-Hant", "pt", ""};
    for (auto [wanted, best] : {std::pair{"zh-CN", 1}, {"zh-HK", 2}, {"pt-BR", 3}, {"en-GB", 0}, {"sw", 0}})
        EXPECT_EQ(Culture::BestMatch(wanted, languages), std::size_t(best)) << wanted;
}

TEST(Culture, NamesCountries) {
    for (auto [language, code, name] :
         {std::tuple{"en", "FI", "Finland"}, {"zh-Hans", "FI", "芬兰"}, {"en", "GB", "United Kingdom"}})
        EXPECT_EQ(Culture::Get(language).CountryName(code), name);
}

}
