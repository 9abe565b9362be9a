#include "common/records/MailRecords.h"
#include "engine/canvas/Text.h"
#include "game/core/settings/Preferences.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;

namespace game {

using LanguageSettingTest = GameWindowTest;

TEST_F(LanguageSettingTest, ChangesAllTextsAtOnceAndTellsTheServerAtTheEnd) {
    ReplyTo("UploadSetting", EErrorCode::None);
    ReplyTo("InboxList", std::vector<Mail>{});
    Preferences::defaultLanguage = "English";
    Open(EWindow::LanguageSetting);
    EXPECT_EQ(TextOf("title"), "Language");
    Tap(FindText("简体中文"));
    EXPECT_EQ(TextOf("title"), "语言");
    EXPECT_EQ(Preferences::defaultLanguage.Get(), "Chinese");
    EXPECT_TRUE(received.empty());
    TapAndWait("close");
    ASSERT_EQ(received.size(), 2u);
    EXPECT_THAT(received[0].json, testing::HasSubstr("Chinese"));
    EXPECT_EQ(received[1].route, "InboxList") << "letters come in the new language";
}

TEST_F(LanguageSettingTest, TakesASecondTapOnItsButtonForNoChoice) {
    ReplyTo("UploadSetting", EErrorCode::None);
    ReplyTo("InboxList", std::vector<Mail>{});
    Open(EWindow::BattleSetting);
    const Vec2 button = MiddleOf(Find("language"));
    const struct {
        std::vector<double> pauses; // in seconds, before each further tap
        bool chooses;
    } cases[] = {{{0.3}, false}, {{0.5}, false}, {{0.8}, false}, {{1}, true}, {{0.6, 0.5}, true}};
    for (const auto& [pauses, chooses] : cases) {
        SCOPED_TRACE(testing::PrintToString(pauses));
        Preferences::defaultLanguage = "English";
        Run(3);
        Tap(button);
        for (const double pause : pauses) {
            Run(pause - 0.1);
            Tap(button);
        }
        EXPECT_EQ(Preferences::defaultLanguage.Get() == "Chinese", chooses);
        Run(1);
        Back();
    }
}

// Windows are kept once they were made: none may come back in the language of before.
TEST_F(LanguageSettingTest, IsSpokenByWindowsThatComeAgain) {
    const auto isLatin = [](unsigned char letter) { return std::isalpha(letter); };
    const auto latinTexts = [&](EWindow id) {
        std::vector<std::string> texts;
        const WindowBase* window = ui->ShowSample(id);
        Run(1);
        for (auto* text : window->Owner().AllInChildren<engine::Text>())
            if (std::ranges::count_if(text->Shown(), isLatin) > 1) texts.push_back(text->Shown());
        return texts;
    };
    Reply(EErrorCode::None);
    for (EWindow id : {EWindow::MatchMode, EWindow::MapChooseWnd, EWindow::ChooseNation,
                       EWindow::ClubManagerWnd, EWindow::BowlingRace, EWindow::TokenWnd}) {
        Preferences::defaultLanguage = "English";
        latinTexts(id);
        ui->CloseAllPopupWindow();
        Open(EWindow::ChooseLevel);
        Preferences::defaultLanguage = "Chinese";
        const auto again = latinTexts(id);
        ui->ClearAll();
        Run(0.5);
        EXPECT_EQ(again, latinTexts(id)) << NameOf(id);
        ui->ClearAll();
    }
}

using ContactTest = GameWindowTest;

TEST_F(ContactTest, TakesOnlyAddressesThatCanBeAnswered) {
    ReplyTo("Feedback", EErrorCode::None);
    for (const char* wrong :
         {"ada", "ada@lanes", "ada@lanes.e", "a da@lanes.example", "@lanes.example", "ada@.example",
          "ada@lanes..example", "ada.b@lanes", "ada@@lanes.example", "ada@la:nes.example"}) {
        Open(EWindow::ContactUs);
        EXPECT_FALSE(IsSeen("invalid"));
        Write("email", "");
        Type("content", "Nice pins!");
        Type("email", wrong);
        TapAndWait("send", 0.5);
        EXPECT_EQ(Tip(), "Please enter a valid e-mail address.") << wrong;
        EXPECT_TRUE(IsSeen("invalid"));
        Back(4);
    }
    for (const char* right : {"a.d+a@lanes-2.pins.example", "ada@lanes.ex"}) {
        Open(EWindow::ContactUs);
        Write("email", "");
        Write("content", "");
        Type("email", right);
        TapAndWait("send", 0.5);
        EXPECT_EQ(Tip(), "Please write a few words first.") << right;
        Back(4);
    }
    EXPECT_TRUE(received.empty());
}

TEST_F(ContactTest, KeepsWhatCouldNotBeSent) {
    ReplyTo("Feedback", EErrorCode::ServerInnerError);
    Open(EWindow::ContactUs);
    Type("email", "ada@lanes.example");
    Type("content", "Nice pins!");
    ui->ClearAll(); // by a new sign-in
    Run(1);
    Open(EWindow::ContactUs);
    TapAndWait("send");
    ReplyTo("Feedback", EErrorCode::None);
    TapAndWait("ok"); // again
    ExpectError("error_popup ServerInnerError");
    EXPECT_EQ(Tip(), "Thank you for writing to us!");
    ASSERT_EQ(received.size(), 2u);
    EXPECT_THAT(received[1].json, testing::HasSubstr(R"("content":"Nice pins!")"));
}

}
