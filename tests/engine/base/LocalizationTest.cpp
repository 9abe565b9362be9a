/*
 * Checks the terms imported from a tab-separated sheet and the texts they give in the current
 * language. Terms, language and the `changed` event are static, so the fixture clears the terms
 * and chooses English before each test, and clears again afterwards. The tests share one small
 * sheet with odd rows, and some import a second one over it to see what stays.
 */
#include "engine/base/Localization.h"

#include "tests/engine/base/CaughtLog.h"

#include <gmock/gmock.h>

using namespace engine;
using testing::ElementsAre;

namespace {

// Line ends are mixed on purpose, and a quoted cell holds a line break and doubled quotes, which
// stand for single ones.
constexpr const char* kSheet = "Key\tType\tDesc\tEnglish [en]\tChinese [zh-Hans]\r\n"
                               "ok\tText\tany\tOK\t好\r\n"
                               "two\tText\t\t\"a \"\"b\"\"\nc\"\t\r\n" // two lines, not translated
                               "\tText\n"                              // no term
                               "FontMaterial/font\tMaterial\t\tLatin\tHan\\nx\n"
                               "short"; // without any text

class LocalizationTest : public testing::Test {
protected:
    LocalizationTest() {
        Localization::Clear();
        Localization::SetLanguage("English");
    }
    ~LocalizationTest() override { Localization::Clear(); }

    const CaughtLog log;
};

TEST_F(LocalizationTest, BeforeTheSheetTermsStandForTheirTexts) {
    EXPECT_EQ(Localization::Get("ok"), "ok");
    EXPECT_EQ(log.faults, "") << "it will come";
}

TEST_F(LocalizationTest, GivesTheTextOfTheCurrentLanguage) {
    ASSERT_EQ(Localization::Import(kSheet), "");
    // A language goes by its name alone, without the code in brackets.
    EXPECT_THAT(Localization::Languages(), ElementsAre("English", "Chinese"));
    EXPECT_EQ(Localization::Get("ok"), "OK");
    Localization::SetLanguage("Chinese");
    EXPECT_EQ(Localization::Get("ok"), "好");
    EXPECT_EQ(Localization::Get("two"), "a \"b\"\nc") << "in the language that has it";
    // The cell has a backslash and an n, which come out as a line break.
    EXPECT_EQ(Localization::Get("FontMaterial/font"), "Han\nx");
    // A row without texts still makes a known term. So the text is empty, not the term itself, and
    // nothing is logged.
    EXPECT_EQ(Localization::Get("short"), "");
    // These are the letters of the Chinese texts and of the English one that stands in for `two`,
    // sorted by their codes. The O and K of the English `OK` aren't among them.
    EXPECT_EQ(Localization::Letters(), "\n \"Habcnx好") << "each once";
    EXPECT_EQ(log.faults, "");
}

TEST_F(LocalizationTest, TellsOfAnotherLanguageOnce) {
    ASSERT_EQ(Localization::Import(kSheet), "");
    int changes = 0;
    const Connection changed = Localization::changed.Add([&] { changes++; });
    // The fixture has chosen English, so the first call is a change and the second isn't.
    Localization::SetLanguage("Chinese");
    Localization::SetLanguage("Chinese");
    EXPECT_EQ(changes, 1);
}

TEST_F(LocalizationTest, LogsAMissingTermOnce) {
    ASSERT_EQ(Localization::Import(kSheet), "");
    Localization::Get("nowhere");
    EXPECT_EQ(Localization::Get("nowhere"), "nowhere");
    EXPECT_EQ(log.faults, "No text for the term nowhere\n");
}

TEST_F(LocalizationTest, KeepsItsTermsWhenASheetIsWrong) {
    ASSERT_EQ(Localization::Import(kSheet), "");
    EXPECT_EQ(Localization::Import("Term\tType\tDesc\tEnglish\nok\t\t\tno"),
              "Bad Spreadsheet Format.\nFirst columns should be 'Key', 'Type' and 'Desc'");
    // An empty sheet is refused as well. Only that there is a message counts here, not its
    // wording.
    EXPECT_NE(Localization::Import(""), "");
    EXPECT_TRUE(Localization::Has("ok"));
}

TEST_F(LocalizationTest, KeepsTermsThatANewerSheetLacks) {
    ASSERT_EQ(Localization::Import(kSheet), "");
    const std::string header = std::string(kSheet).substr(0, std::string(kSheet).find('\n') + 1);
    ASSERT_EQ(Localization::Import(header + "newer\t\t\tx\n"), "");
    EXPECT_TRUE(Localization::Has("ok"));
    EXPECT_TRUE(Localization::Has("newer"));

    // English stays the current language although this sheet has only Klingon, so older terms must
    // keep the columns they came with.
    ASSERT_EQ(Localization::Import("Key\tType\tDesc\tKlingon [tlh]\nnewer\t\t\tx\n"), "");
    EXPECT_EQ(Localization::Get("two"), "a \"b\"\nc") << "in a language that the newest one lacks";
    ASSERT_EQ(Localization::Import(kSheet), "");
    Localization::Clear();
    EXPECT_FALSE(Localization::Has("ok"));
}

}
