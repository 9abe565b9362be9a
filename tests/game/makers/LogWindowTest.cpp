#include "engine/canvas/Canvas.h"
#include "engine/canvas/Image.h"
#include "engine/canvas/Text.h"
#include "engine/platform/Input.h"
#include "game/core/log/GameLog.h"
#include "tests/game/makers/MakersTest.h"

using namespace engine;
using namespace testing;

namespace game {

namespace {

class LogWindowTest : public MakersTest {
protected:
    LogWindowTest() {
        GameLog::isError = false;
        GameLog::SetFile(folder / "log.txt");
    }
    ~LogWindowTest() override {
        GameLog::SetFile({});
        GameLog::isError = false;
    }

    Object& Trigger() { return *ui->Owner().Find("logTrigger"); }
    void Hold(double seconds) {
        const Vec2 place = Canvas::Main().ToScreen(Trigger().Position());
        Input::Press(0, place);
        Run(seconds);
        Input::Release(0, place);
        Run(0);
    }
    std::vector<std::string> Texts() {
        std::vector<std::string> texts;
        for (Text* text : Find("lines").AllInChildren<Text>(false)) texts.push_back(text->Shown());
        return texts;
    }
    static std::size_t Count(const std::vector<std::string>& texts, std::string_view word) {
        std::size_t count = 0;
        for (const std::string& text : texts)
            for (std::size_t at = 0; (at = text.find(word, at)) != std::string::npos; at++) count++;
        return count;
    }
};

TEST_F(LogWindowTest, OpensOnceWhenItsButtonIsHeldForTwoSeconds) {
    Run(0.1);
    ASSERT_TRUE(Trigger().IsActive());
    Hold(1.9);
    EXPECT_FALSE(IsOpen(EWindow::Log));
    Hold(5);
    ASSERT_TRUE(IsOpen(EWindow::Log));
    TapAndWait("close");
    EXPECT_FALSE(IsOpen(EWindow::Log));
}

TEST_F(LogWindowTest, KeepsTheNewestHundredLines) {
    for (int i = 0; i < 130; i++) GameLog::Log(Concat("line <", i, ">"));
    Open(EWindow::Log);
    const auto texts = Texts();
    EXPECT_EQ(Count(texts, "line <"), 100u);
    EXPECT_EQ(Count(texts, "line <29>"), 0u);
    EXPECT_EQ(Count(texts, "line <30>"), 1u);
    GameLog::Log("while it is open");
    Run(0);
    EXPECT_EQ(Count(Texts(), "while it is open"), 0u);
    Open(EWindow::Log); // again: the same texts, packed anew
    EXPECT_EQ(Count(Texts(), "while it is open"), 1u);
    EXPECT_EQ(Count(Texts(), "\n"), 100u);
}

TEST_F(LogWindowTest, LongLinesEndTheirText) {
    for (int line = 0; line < 4; line++) GameLog::Log(std::string(400, 'x'));
    GameLog::Log("<color=#51FF3F>after</color> <color=green> it </color><b>");
    Open(EWindow::Log);
    const auto texts = Texts();
    ASSERT_EQ(texts.size(), 2u);
    EXPECT_THAT(texts[0], HasSubstr("xxx"));
    EXPECT_THAT(texts[1], AllOf(HasSubstr("after  it <b>"), Not(HasSubstr("xxx"))));
}

TEST_F(LogWindowTest, TheButtonFlashesUntilAnErrorWasRead) {
    const auto isRed = [&] {
        bool red = false;
        for (int i = 0; i < 20; i++, Run(0)) red = red || Trigger().Need<Image>().color.g < 0.5f;
        return red;
    };
    EXPECT_FALSE(isRed());
    GameLog::LogError("something broke");
    EXPECT_TRUE(isRed());
    Open(EWindow::Log);
    EXPECT_FALSE(isRed());
}

}

TEST_F(GameWindowTest, PlayersSeeNoMakersTools) { EXPECT_FALSE(ui->Owner().Find("logTrigger")->IsActive()); }

}
