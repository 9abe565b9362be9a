/*
 * Fills one card with a ball, a reward or a ball still to be won, and reads its parts back by
 * their names. The fixture makes the card straight from its layout, without a window around it.
 * Several tests fill the same card more than once, so each filling must also take away what the
 * last one left.
 */
#include "game/ui/cells/EquipItemView.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "tests/game/ui/framework/GameWindowTest.h"

namespace game {

class EquipItemViewTest : public GameWindowTest {
protected:
    bool Has(const char* path) { return NeedChild(cell.Owner(), path).IsActive(); }
    // A hidden part reads as empty, so comparing with a text also checks that the part is seen.
    std::string Shown(const char* path) {
        return Has(path) ? NeedInside<engine::Text>(NeedChild(cell.Owner(), path)).Shown() : "";
    }

    EquipItemView& cell = NeedNew("Cell/EquipCard", engine::Canvas::Main().Owner()).Need<EquipItemView>();
    // A copy, so the tests may change its level, class or lock without touching the player's own
    // list.
    EquipItem ball = Equipment().GetOwnedBallList().at(0); // needs 4, 10, 20 and 40 of itself for its levels
};

TEST_F(EquipItemViewTest, ShowsHowFarABallIs) {
    const struct {
        int level, exp;
        const char* text;
        bool isReady;
    } cases[] = {
        {1, 3, "3/4", false}, {1, 4, "4/4", true}, {3, 900, "900/20", true}, {5, 900, "Top level", false}};
    // The need follows the level: 4 at level 1, and 20 at level 3, where 900 is shown uncut. Four
    // needs lead from level 1 to 5, so at 5 nothing is left to count and no arrow shows.
    for (const auto& [level, exp, text, isReady] : cases) {
        ball.level = level;
        ball.exp = exp;
        cell.SetNewEquipItemInList(ball);
        EXPECT_EQ(Shown("exp"), text);
        EXPECT_EQ(Shown("corner/level"), std::to_string(level));
        EXPECT_EQ(Has("arrow"), isReady) << text;
        EXPECT_TRUE(Has("corner/use"));
    }
}

TEST_F(EquipItemViewTest, ShowsTheClassThatABallHasRisenTo) {
    cell.SetNewEquipItemInList(ball);
    EXPECT_EQ(Shown("crest"), "D");
    ball.quality = int(EquipQuality::B);
    cell.SetNewEquipItemInList(ball);
    EXPECT_EQ(Shown("crest"), "B");
}

TEST_F(EquipItemViewTest, ShowsWhatARewardIs) {
    // The item's id changes the name even for coins. For pins the duration takes the place of the
    // count: 90 is a minute and a half, and none at all means forever. Shards with 17 belong to
    // one ball, with 202 to a whole class.
    const struct {
        RewardItem reward;
        const char *name, *count;
    } cases[] = {
        {{.type = ERewardItemType::Coin, .num = 1234567}, "Coins", "x1,234,567"},
        {{.type = ERewardItemType::Coin, .itemId = 17, .num = 800}, "Pumpkin in coins", "x800"},
        {{.type = ERewardItemType::Equip, .itemId = 17, .num = 3}, "Pumpkin", "x3"},
        {{.type = ERewardItemType::Equip,
          .itemId = 35,
          .equipItem = EquipItem{.id = 35, .remainDuration = 90}},
         "Sailor pins",
         "1m 30s"},
        {{.type = ERewardItemType::Equip, .itemId = 35, .equipItem = EquipItem{.id = 35}},
         "Sailor pins",
         "Yours forever"},
        {{.type = ERewardItemType::Material, .itemId = 2, .num = 5}, "Core dust", "x5"},
        {{.type = ERewardItemType::Fragment, .itemId = 17, .num = 12}, "Pumpkin shards", "x12"},
        {{.type = ERewardItemType::Fragment, .itemId = 202, .num = 2}, "Class B shards", "x2"},
    };
    for (const auto& [reward, name, count] : cases) {
        cell.SetNewEquipItemInList(ball); // whose marks go
        cell.SetNewRewardItem(reward);
        EXPECT_EQ(Shown("name"), name);
        EXPECT_EQ(Shown("count"), count);
        EXPECT_FALSE(Has("exp") || Has("corner/use")) << name;
    }
}

TEST_F(EquipItemViewTest, TellsHowToGetABall) {
    cell.SetNewEquipmentData(&RowOf<EquipmentData>(13));
    // Takes no ball itself, so the data must be set first.
    cell.SetLockInfo();
    EXPECT_EQ(Shown("unlock"), "Crest League or chests");
    EXPECT_TRUE(Has("league"));
    // On the same card, so the league's badge from the ball before has to go.
    cell.SetNewEquipmentData(&RowOf<EquipmentData>(60));
    cell.SetLockInfo();
    EXPECT_EQ(Shown("unlock"), "From packs and the season pass");
    EXPECT_FALSE(Has("league"));
}

TEST_F(EquipItemViewTest, TellsWhoWasPressed) {
    int pressed = 0;
    cell.clickHandler = [&](EquipItemBase& which) {
        // The card passes itself, and equipItem may be empty, so that is asked before the id is
        // read.
        if (which.equipItem && which.equipItem->id == ball.id) pressed++;
    };
    cell.SetNewEquipItemInList(ball);
    Run(0.1);
    Tap(cell.Owner());
    EXPECT_EQ(pressed, 1);
    ball.locked = true;
    cell.SetEquipLevelupItem(ball);
    Tap(cell.Owner());
    EXPECT_EQ(pressed, 1) << "a locked one is silent";
}

}
