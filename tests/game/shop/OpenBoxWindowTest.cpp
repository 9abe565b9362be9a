/*
 * Opens chests and follows their rewards from the first tap to the summary. Every chest starts
 * closed with a counter of what is left; a tap brings out one reward, and a tap after the last
 * shows them all together, with buttons to close or to buy another. Chests that come while one is
 * open wait for their turn. The purse in the window lags behind the player's real balance, which
 * already has the rewards in it.
 */
#include "game/core/signal/SignalMgr.h"
#include "game/data/GameDataHub.h"
#include "game/ui/openings/ShopWindowData.h"
#include "tests/game/ui/framework/GameWindowTest.h"

using namespace engine;

namespace game {

namespace {

constexpr int kTrailChest = 11;                  // in Shop
constexpr int kFirstBox = 101, kSecondBox = 102; // in Box

class OpenBoxWindowTest : public GameWindowTest {
protected:
    UserInfoKeeper& player = Player();

    // Builds that many equal rewards: Coins(3) is three times 500. The braces choose the
    // constructor of count and value, since a number can't become a RewardItem.
    static std::vector<RewardItem> Coins(int rewards) {
        return {std::size_t(rewards), RewardItem{.type = ERewardItemType::Coin, .num = 500}};
    }
    // A shop id of 0 means that the chest was given and not bought, so nothing is offered for sale
    // afterwards.
    void OpenChest(int rewards, int shopId = 0) {
        Open(EWindow::OpenBox, ShowOption::Data(OpenBoxWindowData{Coins(rewards), shopId, kFirstBox}));
    }
    void Touch() { TapAndWait("tap"); }
};

TEST_F(OpenBoxWindowTest, EachTapBringsOneAndTheLastAll) {
    // Declared before the connection, whose handler writes to it, so it also outlives the
    // connection.
    bool closed = false;
    const Connection listens = SignalMgr::Subscribe<EGameEvent::OnCloseOpenBox>([&] { closed = true; });
    OpenChest(10);
    EXPECT_EQ(TextOf("left"), "10");
    // Ten taps take the counter from 9 down to 0, and the window can't be closed in between.
    for (int left = 9; left >= 0; left--) {
        Touch();
        EXPECT_EQ(TextOf("left"), std::to_string(left));
        EXPECT_TRUE(IsSeen("display"));
        EXPECT_FALSE(IsSeen("close"));
    }
    EXPECT_FALSE(IsSeen("all"));
    Back(2); // goes on like a tap
    EXPECT_EQ(Find("cells").Children().size(), 10);
    EXPECT_FALSE(IsSeen("one")) << "nobody sells what was given";
    EXPECT_FALSE(closed);
    Run(2);
    Back(2);
    EXPECT_TRUE(closed);
}

TEST_F(OpenBoxWindowTest, TapsBeforeItIsOpenBringNothingMore) {
    OpenChest(3);
    // Three taps in a row while the lid still opens count as one, so 2 of the 3 rewards are left.
    for (int i = 0; i < 3; i++) Tap("tap");
    Run(1);
    EXPECT_EQ(TextOf("left"), "2");
}

// The purse shows the balance without the rewards, of 500 each, that are still to be seen.
TEST_F(OpenBoxWindowTest, CoinsCountToTheNewBalance) {
    // Of the 1,700 coins 1,500 are still to be seen: two rewards here and one in the waiting
    // chest. The purse goes from 200 to 700 to 1,200, and the last 500 belong to the other chest.
    player.UpdateCurrencies(200 + 3 * 500, 0);
    OpenChest(2);
    ui->ShowBoxReward({{kFirstBox, Coins(1)}}); // which waits for its turn
    TapAndWait("tap", 0.6);
    EXPECT_EQ(TextOf("purse/value"), "200");
    Run(2);
    EXPECT_EQ(TextOf("purse/value"), "700");
    TapAndWait("tap", 2.6);
    EXPECT_EQ(TextOf("purse/value"), "1,200");
}

TEST_F(OpenBoxWindowTest, NobodyPaysWithATapTooMany) {
    player.UpdateCurrencies(9'000, 0);
    OpenChest(1, kTrailChest);
    Touch();
    // After 0.3 seconds the summary has only just come up, so a hurried tap on its button for ten
    // more must not buy.
    TapAndWait("tap", 0.3);
    TapAndWait("ten");
    EXPECT_EQ(player.coin, 9'000);
    EXPECT_EQ(TimesAsked("ShopUnlockBox"), 0);
}

TEST_F(OpenBoxWindowTest, OpenOneMoreBeginsAnew) {
    player.UpdateCurrencies(900, 0);
    OpenChest(1, kTrailChest);
    Touch();
    Touch();
    ReplyTo("ShopUnlockBox", GetShopBoxResponse{.rewardItems = Coins(4)});
    TapAndWait("one");
    EXPECT_EQ(TextOf("left"), "4");
    EXPECT_FALSE(IsSeen("all"));
    // The 900 coins are gone and four rewards of 500 have come in.
    EXPECT_EQ(player.coin, 2'000);
}

TEST_F(OpenBoxWindowTest, AChestWithoutPicturesShowsAllAtOnce) {
    // Points the row to pictures that don't exist. The window must then skip the opening, show
    // both rewards with the way out, and log the error.
    const_cast<BoxData&>(RowOf<BoxData>(kFirstBox)).resource = "chest_nowhere"; // the tables go with `game`
    OpenChest(2);
    EXPECT_EQ(Find("cells").Children().size(), 2);
    EXPECT_TRUE(IsSeen("close"));
    ExpectError("cannot get chest prefab");
    errors.clear(); // the package may tell of it too
}

TEST_F(OpenBoxWindowTest, ChestsWaitForEachOther) {
    ui->ShowBoxReward({{.id = kFirstBox, .items = Coins(1)}, {.id = kSecondBox, .items = Coins(2)}});
    Run(1);
    Touch();
    Touch();
    // Closes the summary of the first chest. The second must follow by itself, with both of its
    // rewards still inside.
    Back(2);
    EXPECT_EQ(TextOf("left"), "2");
}

}

}
