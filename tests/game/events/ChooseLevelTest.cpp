/*
 * Opens the choice of levels and checks that a level's rules appear on a tap, and that going back
 * hides them before the window itself.
 */
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

using ChooseLevelTest = GameWindowTest;

TEST_F(ChooseLevelTest, TellsTheRulesOfALevel) {
    Open(EWindow::ChooseLevel);
    EXPECT_FALSE(IsSeen("panel"));
    TapAndWait(FindText("1"));
    EXPECT_EQ(TextOf("panel/sheet/title"), "Level 1");
    EXPECT_EQ(TextOf("panel/sheet/prize"), "Reward: 200");
    Back();
    EXPECT_FALSE(IsSeen("panel"));
    EXPECT_TRUE(ui->Front()->IsShown()) << "the key closes only the rules";
}

}
