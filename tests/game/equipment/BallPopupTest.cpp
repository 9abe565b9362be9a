/*
 * Puts the player's ball, coins and materials into a known state, opens the window about one ball
 * or the one that compares two, and reads back its texts, buttons and requests. Data goes into the
 * shared keepers before a window opens, and the server's answer is prepared before the tap that
 * asks for it. The fixture begins each test with the Pebble selected and 1000 coins, which pay for
 * its first level at 200. A last test checks the arithmetic behind the gauges by itself, without a
 * window.
 */
#include "engine/canvas/Image.h"
#include "engine/canvas/Slider.h"
#include "game/data/EquipValues.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/ui/cells/AttributeBars.h"
#include "tests/game/equipment/EquipmentWindowTest.h"

using namespace engine;
using namespace game;

namespace {

constexpr int kMercury = 12; // which the player doesn't have

class BallPopupTest : public EquipmentWindowTest {
protected:
    BallPopupTest() {
        Equipment().curSelectBallId = kPebble;
        Player().UpdateCurrencies(1000, 0);
    }
    // A changed copy: the keeper learns of it through UpdateItem or a prepared answer. Owned
    // throws if the player has no Pebble.
    static EquipItem Pebble(int level, int exp = 0) { // the player's, as it would be then
        EquipItem ball = Owned(kPebble);
        ball.level = level;
        ball.exp = exp;
        return ball;
    }
    // Both are needed for the end of the road: at level 5 with a lower quality, materials still
    // lead to a next class.
    static EquipItem BestPebble() {
        EquipItem ball = Owned(kPebble);
        ball.level = 5;
        ball.quality = int(RowOf<EquipmentData>(kPebble).upgradeQuality);
        return ball;
    }
    static void SetPebble(int level, int exp) { Equipment().UpdateItem(Pebble(level, exp)); }
    // The limit of 100 taps turns a button that stays for good into a failed expectation instead
    // of an endless loop.
    void PageTo(const char* end) { // "left" or "right", as far as it goes
        for (int page = 0; page < 100 && IsSeen(end); page++) Tap(end);
        EXPECT_FALSE(IsSeen(end));
    }
};

}

TEST_F(BallPopupTest, ABallWithEnoughExperienceLevelsUp) {
    // The first level takes 4 points, so 3 leave one to go, and the button then asks how to get it
    // instead of sending a request.
    SetPebble(1, 3);
    Open(EWindow::EquipBallPopup);
    EXPECT_EQ(TextOf("levelUp/label"), "1 more experience point, then:");
    TapAndWait("levelUp");
    EXPECT_THAT(TextOf("content"), testing::StartsWith("Fuse other balls"));
    EXPECT_EQ(TimesAsked("EquipmentUpLevel"), 0);
    // Back must differ from "no": it leaves the choice open, while "no" goes on to the window for
    // fusing.
    Back();
    EXPECT_EQ(Front(), EWindow::EquipBallPopup) << "neither way was chosen";
    TapAndWait("levelUp");
    TapAndWait("no");
    EXPECT_EQ(Front(), EWindow::EquipLevelup);
    Back();
    Back();
    SetPebble(1, 4);
    Open(EWindow::EquipBallPopup);
    ASSERT_TRUE(Reacts("levelUp"));

    // 1000 coins less the price of 200. The coins count as soon as the answer is there, but the
    // text of the level follows within the next two seconds.
    ReplyTo("EquipmentUpLevel", EquipLevelupResponse{Pebble(2), 800, 0});
    TapAndWait("levelUp");
    EXPECT_EQ(Player().coin, 800);
    EXPECT_EQ(TextOf("level"), "Level 1") << "the new level comes last";
    Run(2);
    EXPECT_EQ(TextOf("level"), "Level 2");
    EXPECT_EQ(TimesAsked("EquipmentUpLevel"), 1);
}

TEST_F(BallPopupTest, ALevelIsCelebratedOnItsBallOnly) {
    SetPebble(1, 4);
    Open(EWindow::EquipBallPopup);
    const EquipItem better = Pebble(2, 4);
    ReplyTo("EquipmentUpLevel", EquipLevelupResponse{better, 800, 0});
    ReplyTo("EquipmentLock", LockEquipResponse{better.uuid, true});
    // The short waits leave the ball while its celebration is still due; the 3 seconds after
    // paging give a late one time to show on the wrong ball.
    TapAndWait("levelUp", 0.2);
    TapAndWait("lock", 0.2); // leads to where all balls can be paged through
    // The way depends on where the Pebble stands: the last ball has no "right".
    TapAndWait(IsSeen("right") ? "right" : "left", 3);
    EXPECT_FALSE(IsSeen("upgradeEff"));
}

TEST_F(BallPopupTest, LevellingUpNeedsCoins) {
    SetPebble(1, 4);
    // One coin less than the 200 that the level costs, so a popup comes up and nothing is sent.
    Player().UpdateCurrencies(199, 0);
    Open(EWindow::EquipBallPopup);
    TapAndWait("levelUp");
    EXPECT_EQ(Front(), EWindow::CommonPopup);
    EXPECT_EQ(TimesAsked("EquipmentUpLevel"), 0);
}

TEST_F(BallPopupTest, AtTheTopLevelThereIsNoMore) {
    Equipment().UpdateItem(BestPebble());
    Open(EWindow::EquipBallPopup);
    EXPECT_EQ(TextOf("exp/label"), LocalizeKey::maxLevel());
    EXPECT_FALSE(IsSeen("levelUp"));
}

TEST_F(BallPopupTest, AllPagesSayAlikeWhatABallLacks) {
    SetPebble(1, 3);
    // With the Starling chosen, the Pebble is on the side of the ball in use, and its button must
    // read as it does in the popup for one ball.
    Equipment().curSelectBallId = kStarling; // beside it, the Pebble
    Open(EWindow::EquipBallCompare);
    EXPECT_EQ(TextOf("inUse/levelUp/label"), "1 more experience point, then:");
}

TEST_F(BallPopupTest, TheTopLevelIsToldWithItsValues) {
    Open(EWindow::EquipBallPopup);
    // The button switches back and forth: the first tap shows level 5, the second the real level.
    // Experience and the button to level up belong to the real one and are hidden in between.
    TapAndWait("preview", 0.5);
    EXPECT_EQ(TextOf("level"), "Level 5");
    EXPECT_FALSE(IsSeen("levelUp") || IsSeen("exp"));
    TapAndWait("preview", 0.5);
    EXPECT_EQ(TextOf("level"), "Level 1");
    EXPECT_TRUE(IsSeen("levelUp") && IsSeen("exp"));
}

TEST_F(BallPopupTest, TellsHowToGetABall) {
    Equipment().curSelectBallId = kMercury;
    Open(EWindow::EquipBallPopup);
    EXPECT_TRUE(IsSeen("unlock"));
    EXPECT_FALSE(IsSeen("equip"));
    EXPECT_FALSE(IsSeen("lock"));
    // For a ball that isn't owned, the label that otherwise tells the experience counts what has
    // been gathered towards getting it.
    EXPECT_EQ(TextOf("exp/label"), "0/2");
    TapAndWait("obtain");
    EXPECT_EQ(Front(), EWindow::GainEquipBox);
}

TEST_F(BallPopupTest, LeadsToAChestThatHoldsSuchBalls) {
    // The first two are ids of chests and the third that of a ball, so this 12 has nothing to do
    // with kMercury.
    constexpr int kTrail = 11, kCrown = 12, kAurora = 27;
    Shop().StoreShopData({.boxInfo = {{.id = kTrail}, {.id = kCrown}}});
    Equipment().curSelectBallId = kAurora;
    Open(EWindow::EquipBallPopup);
    TapAndWait("obtain");
    EXPECT_EQ(TextOf("name"), "Crown chest");
    // The chest is opened once more without coming from a ball, to see that the one for the Aurora
    // isn't remembered.
    ClosePopups();
    Open(EWindow::GainEquipBox);
    EXPECT_EQ(TextOf("name"), "Gear chest") << "for all others";
}

TEST_F(BallPopupTest, TheLockIsThatOfTheBallShown) {
    ReplyTo("EquipmentLock", LockEquipResponse{"8", true});
    Equipment().curSelectBallId = 8;
    Open(EWindow::EquipBallPopup);
    TapAndWait("lock");
    // The quotes are part of the search, so that an 8 within a longer uuid or number doesn't
    // count.
    EXPECT_THAT(received.back().json, testing::HasSubstr("\"8\""));
    EXPECT_TRUE(Owned(8).locked);
    EXPECT_FALSE(Owned(kPebble).locked);
    EXPECT_TRUE(IsSeen("points"));
    PageTo("right");
    EXPECT_TRUE(IsSeen("obtain")) << "those still to be won come last";
    PageTo("left");
    // Paging moves the selection along, so at the left end it has to be the first owned ball.
    EXPECT_EQ(Equipment().curSelectBallId, Equipment().GetOwnedBallList().front().id);
}

TEST_F(BallPopupTest, BothSidesPromiseTheSameTopLevel) {
    EquipItem ball = Owned(kPebble);
    ball.weight += 2; // a bonus that was paid for
    Equipment().UpdateItem(ball);
    ReplyTo("EquipmentLock", LockEquipResponse{ball.uuid, true});
    Open(EWindow::EquipBallPopup);
    TapAndWait("preview", 0.5);
    const std::string weight = TextOf("attributes/weight/value"), speed = TextOf("attributes/speed/value");
    // BestPebble copies the ball as it is now, so the 2 extra points of weight are in the expected
    // values too.
    const auto points = GetPoints(BestPebble());
    EXPECT_EQ(weight, std::to_string(points[1]));
    EXPECT_EQ(speed, std::to_string(points[2]));
    TapAndWait("lock"); // turns to the other side
    EXPECT_EQ(TextOf("points/weight/offset"), "(" + weight + ")");
    EXPECT_EQ(TextOf("points/speed/offset"), "(" + speed + ")");
}

TEST_F(BallPopupTest, BothSidesShowTheSameGauges) {
    ReplyTo("EquipmentLock", LockEquipResponse{Owned(kPebble).uuid, true});
    Open(EWindow::EquipBallPopup);
    // The parts are looked up by name at each call, so the same code reads whichever side is in
    // view, in the same order.
    const auto gauges = [&] {
        std::vector<float> all;
        for (const char* arc : {"aimNow", "aimNext"}) all.push_back(Find(arc).Need<Image>().fill);
        for (const char* bar : {"speedNow", "speedNext"}) all.push_back(Find(bar).Need<Slider>().Value());
        return all;
    };
    const std::vector<float> seen = gauges();
    TapAndWait("lock"); // turns to the other side
    // Without this, a popup that didn't turn would be compared with itself and pass.
    ASSERT_TRUE(IsSeen("points"));
    EXPECT_EQ(gauges(), seen);
}

TEST_F(BallPopupTest, MaterialsLeadToTheNextClass) {
    // At level 5 experience no longer helps: this step takes 10 of material 1 and 2,000 coins.
    // With 9 the button leads to where the tenth is sold; with 10 it sends the request.
    SetPebble(5, 0);
    Player().UpdateCurrencies(2000, 0);
    Player().UpdateMaterials({{1, 9}});
    Open(EWindow::EquipBallPopup);
    EXPECT_EQ(TextOf("exp/label"), "9/10");
    EXPECT_EQ(TextOf("levelUp/label"), "Maple resin: 1 more needed, then:");
    EXPECT_TRUE(IsSeen("levelUp/price"));
    EXPECT_EQ(TextOf("levelUp/price/cost"), "2,000");
    TapAndWait("levelUp");
    EXPECT_EQ(Front(), EWindow::EquipLevelup) << "which sells it";
    Back();
    Player().UpdateMaterials({{1, 10}});
    EquipItem better = Owned(kPebble);
    better.quality = 1;
    ReplyTo("EquipmentUpStage", EquipUpgradeResponse{better, 0, 0, {}});
    TapAndWait("levelUp", 0.5);
    EXPECT_EQ(Owned(kPebble).quality, 1);
    EXPECT_EQ(Player().coin, 0);
}

TEST_F(BallPopupTest, AComparisonLeadsToBothBalls) {
    Equipment().curSelectBallId = kMercury;
    Open(EWindow::EquipBallCompare);
    EXPECT_FALSE(IsSeen("use")) << "it isn't owned";
    SetPebble(1, 4);
    Equipment().curSelectBallId = kPebble;
    // The comparison stays open and has to take up the new choice from the signal.
    SignalMgr::Raise<EGameEvent::ChangeBall>();
    Run(1); // until it is seen
    TapAndWait("chosen/levelUp");
    ASSERT_EQ(Front(), EWindow::EquipBallPopup);
    EXPECT_EQ(Equipment().compareBallId, kPebble);
    Back();
    // Stays empty unless the signal is raised, which tells a tap without effect from one that
    // equips the wrong ball.
    std::optional<EquipItem> chosen;
    auto equips =
        SignalMgr::Subscribe<EGameEvent::ChangeEquipBall>([&](const EquipItem& ball) { chosen = ball; });
    TapAndWait("use");
    ASSERT_TRUE(chosen);
    EXPECT_EQ(chosen->id, kPebble);
}

TEST_F(BallPopupTest, AnotherTryIsTheSameRequest) {
    SetPebble(1, 4);
    Open(EWindow::EquipBallPopup);
    // The first answer arrives but can't be read, so the second request goes out with the same
    // number, by which a repetition can be told from a new order.
    transport.SpoilNext("EquipmentUpLevel", Spoil::Garble);
    ReplyTo("EquipmentUpLevel", EquipLevelupResponse{Owned(kPebble), 800, 0});
    TapAndWait("levelUp");
    const int first = lastRequest;
    errors.clear(); // that the answer can't be read
    TapAndWait("ok");
    EXPECT_EQ(TimesAsked("EquipmentUpLevel"), 2);
    EXPECT_EQ(lastRequest, first) << "the server may have paid already";
}

TEST(AttributeValue, IsFullOnAScaleWithoutLength) {
    // From 10 to 10 the share would be 0 divided by 0, which counts as full. From 10 to 30, 15 is
    // 5 of 20, so 0.25, and 99 is held at 1.
    EXPECT_EQ((AttributeValue{.lowest = 10, .highest = 10}.Share(10)), 1);
    EXPECT_EQ((AttributeValue{.lowest = 10, .highest = 30}.Share(15)), 0.25f);
    EXPECT_EQ((AttributeValue{.lowest = 10, .highest = 30}.Share(99)), 1);
}
