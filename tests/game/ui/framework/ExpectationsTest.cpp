// What the tools expect of the game, on a message in which something is wrong.
#include "engine/canvas/Button.h"
#include "engine/canvas/Text.h"
#include "engine/canvas/TouchTarget.h"
#include "tests/game/ui/framework/GameWindowTest.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;

std::unique_ptr<Expectation> MakeBackKey(), MakeLitButtonsAnswer(), MakeNoRealMoney(), MakeRestingTellsWhy();

namespace game {

class ExpectationsTest : public GameWindowTest {
protected:
    static void SetUpTestSuite() { PrepareToSuppose(); }

    // What it tells of a message, then of the same once `spoil` has changed it.
    void Expect(std::unique_ptr<Expectation> expectation, const std::function<void()>& spoil,
                const char* fault) {
        std::string told;
        expectation->tell = [&](const std::string& words) { told += words; };
        for (bool isSpoilt : {false, true}) {
            Open(EWindow::ChooseLevel);
            ui->ShowCommonPopupOK("", "Well done!", "OK");
            Run(1);
            expectation->AtRest();
            EXPECT_EQ(told, "");
            if (isSpoilt) spoil();
            Run(0);
            expectation->AtRest();
            EXPECT_THAT(told, testing::HasSubstr(isSpoilt ? fault : ""));
            EXPECT_EQ(told.empty(), !isSpoilt);
            ui->CloseAllPopupWindow();
            Run(1);
        }
    }
};

TEST_F(ExpectationsTest, LitButtonsAnswer) {
    Expect(
        MakeLitButtonsAnswer(), [this] { Find("ok").Need<Button>().clicked.Clear(); },
        "ok changes nothing that can be seen");
}

TEST_F(ExpectationsTest, RestingButtonsTellWhy) {
    Expect(
        MakeRestingTellsWhy(), [this] { Find("ok").Need<Button>().SetInteractable(false); },
        "rests, and doesn't say why");
}

TEST_F(ExpectationsTest, TheBackKeyAnswersWhatIsInFront) {
    Connection another;
    Expect(
        MakeBackKey(),
        [&] {
            another = CanvasInput::backPressed.Add([this] { ui->CloseAllPopupWindow(); });
            ui->ShowPopupWindow(EWindow::ContactUs); // above the message
            Run(1);
        },
        "the back key leads from");
}

TEST_F(ExpectationsTest, NobodyPaysInDollarsWithoutAStore) {
    Expect(
        MakeNoRealMoney(), [this] { Find("content").Need<engine::Text>().SetText("For $0.99"); },
        "a price in real money");
}

}
