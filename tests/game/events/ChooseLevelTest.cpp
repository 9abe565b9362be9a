#include "../ui/framework/GameWindowTest.h"

namespace game {

TEST_F(GameWindowTest, LevelsTellTheirRules) {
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
