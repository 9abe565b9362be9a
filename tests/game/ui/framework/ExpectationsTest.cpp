// What the tools expect of the game, on a question in which something is wrong.
#include "engine/canvas/Button.h"
#include "engine/canvas/TouchTarget.h"
#include "game/core/audio/AudioManager.h"
#include "tests/game/ui/framework/GameWindowTest.h"
#include "tools/stage/Suppose.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;

// Each is defined in the file of tools/stage/expectations that is named after it.
std::unique_ptr<Expectation> MakeBackKey(), MakeLitButtonsAnswer(), MakeNoRealMoney(), MakeNothingMisplaced(),
    MakeRestingTellsWhy();

namespace game {

// Each test hands over one expectation and a way to spoil a question, and names the words that the
// expectation must then use.
class ExpectationsTest : public GameWindowTest {
protected:
    static void SetUpTestSuite() { PrepareToSuppose(); }

    // Of a question as it should be, the expectation tells nothing; once `spoil` has changed it, this fault.
    void Expect(std::unique_ptr<Expectation> expectation, const std::function<void()>& spoil,
                const char* fault) {
        std::string told;
        expectation->tell = [&](const std::string& words) { told += words; };
        // The expectation looks at the question, the change is made, and it looks again at the
        // same screen. It has to be silent at the first look, so whatever it tells comes from the
        // change alone.
        const auto lookTwice = [&](const std::function<void()>& changeBetween) {
            Open(EWindow::ChooseLevel);
            ui->ShowCommonPopup("", "Well done?", "OK", "No");
            Run(1);
            expectation->AtRest();
            EXPECT_EQ(told, "");
            changeBetween();
            Run(0);
            expectation->AtRest();
            ui->CloseAllPopupWindow();
            Run(1);
        };
        // A round without a change comes first. It shows that looking twice is no fault in itself,
        // and that nothing remembered from one round disturbs the next.
        lookTwice([] {});
        EXPECT_EQ(told, "");
        lookTwice(spoil);
        EXPECT_THAT(told, testing::HasSubstr(fault));
    }
};

TEST_F(ExpectationsTest, LitButtonsAnswer) {
    // Without its handlers the button still looks as if it could be pressed, but a press does
    // nothing.
    Expect(
        MakeLitButtonsAnswer(), [this] { Find("ok").Need<Button>().clicked.Clear(); },
        "ok changes nothing that can be seen");
}

TEST_F(ExpectationsTest, RestingButtonsTellWhy) {
    Expect(
        MakeRestingTellsWhy(),
        [this] {
            // A resting button needs a reason on the screen. There is a text here, but it must not
            // be taken for the reason merely because it is there.
            Find("ok").Need<Button>().SetInteractable(false);
            Find("content").Need<engine::Text>().SetText("5 of 7"); // of something else
        },
        "rests, and doesn't say why");
}

TEST_F(ExpectationsTest, TheBackKeyEndsOneThingAtATime) {
    // Declared outside the lambda, so that the connections last until the expectation has looked
    // again.
    Connection key, button;
    Expect(
        MakeBackKey(),
        [&] {
            // The key and the close button get the same handler, so they agree with each other.
            // What is wrong is that one press ends both the popup and the question beneath it.
            const auto closeAll = [this] { ui->CloseAllPopupWindow(); };
            ui->ShowPopupWindow(EWindow::ContactUs); // above the question
            Run(1);
            key = CanvasInput::backPressed.Add(closeAll);
            button = Find("close").Need<Button>().clicked.Add(closeAll);
        },
        "the back key leads from");
}

TEST_F(ExpectationsTest, TheBackKeySaysNo) {
    Connection key;
    Expect(
        MakeBackKey(),
        [&] {
            ui->CloseAllPopupWindow();
            Run(1);
            ui->ShowCommonPopup("", "Silence?", "OK", "No");
            Run(1);
            // The key still answers the question, but also turns the sound off, which pressing No
            // does not.
            key = CanvasInput::backPressed.Add([] { AudioManager::Instance().SetSoundVolume(0); });
        },
        "the back key does more than");
}

TEST_F(ExpectationsTest, NothingIsPrintedOnAnothersButton) {
    const auto spoil = [this] {
        Object& text = Find("content");
        text.Need<engine::Text>().SetText("v1");
        text.SetParent(&ui->Front()->Owner()); // above the buttons
        // A corner of the button is enough: the text now overlaps ok without being a part of it.
        text.SetPosition(Find("ok").rect->WorldCorners()[0]);
    };
    Expect(MakeNothingMisplaced(), spoil, "is printed on");
}

TEST_F(ExpectationsTest, NobodyPaysInDollarsWithoutAStore) {
    // The amount stands in an ordinary question, so the expectation has to find it by the text and
    // not by the kind of window.
    Expect(
        MakeNoRealMoney(), [this] { Find("content").Need<engine::Text>().SetText("For $0.99"); },
        "a price in real money");
}

}
