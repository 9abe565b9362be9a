/*
 * Plays through the window in which other balls are used up to give one ball experience, and in
 * which its levels and materials are paid for. Fuse sets up a player with a small set of balls and
 * opens the window; a test then chooses balls, taps, and compares the request and the keeper with
 * what the answer said. Choosing changes just the preview, and the owned balls change once the
 * server has answered. The last two tests follow the older guide through the same steps.
 */
#include "common/records/ShopRecords.h"
#include "common/tables/GlobalConfigData.h"
#include "engine/canvas/Image.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/ui/guide/Guide.h"
#include "tests/game/equipment/EquipmentWindowTest.h"

using namespace engine;
using namespace game;
using testing::HasSubstr;

namespace {

constexpr int kIcefloe = 3, kApricot = 4, kDaybreak = 20; // of the classes C, C and S; the Pebble is of D
constexpr int kBlaze = 61;                                // of B, only to use up

class EquipLevelupWindowTest : public EquipmentWindowTest {
protected:
    // The player has no balls but this one, which is in the line-up, and the others.
    void Fuse(int id, int level, int exp, const std::vector<int>& others) {
        // The ball to improve goes first, as its experience is set by index. The others start at
        // level 1, and since uuids are made from ids, an id given twice would stand for the same
        // ball.
        std::vector<EquipItem> owned{Item(id, level)};
        owned[0].exp = exp;
        for (int other : others) owned.push_back(Item(other, 1));
        owned.push_back(Item(kHousePins, 1));
        // All six places hold the ball to improve, so none of the others is in the line-up and
        // each is free to be used up.
        Equipment().UpdateEquipmentInfo(std::vector<std::string>(6, std::to_string(id)),
                                        std::to_string(kHousePins));
        Equipment().UpdateEquipmentList(owned);
        Open(EWindow::EquipLevelup, ShowOption::Data(Owned(id)));
    }
    // The uuid is the id as text, which is why the tests expect "42" for the Pebble. The quality
    // is the one the table gives the ball at first.
    static EquipItem Item(int id, int level) {
        return {.uuid = std::to_string(id),
                .id = id,
                .level = level,
                .remainDuration = -1,
                .quality = int(RowOf<EquipmentData>(id).equipQuality)};
    }
    // What the server says: how the ball is now, and which others are gone.
    void AnswerLevelUp(const EquipItem& ball, std::vector<std::string> used) {
        // Coins and cash are read when the answer is prepared, so a test that changes them has to
        // do so before.
        ReplyTo("EquipmentUpLevel",
                EquipLevelupResponse{ball, Player().coin, Player().cash, std::move(used)});
    }
    // The newest request was for this ball alone.
    void ExpectUsedUp(std::string_view uuid) const {
        // The bracket right after the uuid rules out further balls in the list.
        EXPECT_THAT(LastSent("EquipmentUpLevel"),
                    HasSubstr(Concat(R"("materialEquipList":[")", uuid, R"("])")));
    }
    void FuseAll() {
        Tap("all");
        TapAndWait("fuse");
    }
    std::string Look(const char* button) { return Find(button).Need<Image>().SpriteName(); }

    static constexpr int kHousePins = 30;
};

}

TEST_F(EquipLevelupWindowTest, BallsAreUsedUpForExperience) {
    Fuse(kIcefloe, 1, 0, {kApricot, kPebble, kDaybreak}); // it needs 4; a Pebble gives 1
    EXPECT_EQ(TextOf("progress"), "0/4");
    EXPECT_FALSE(Reacts("fuse"));
    EXPECT_EQ(Look("fuse"), "btn-disabled");
    // Of the three, the Pebble alone is of a lower class than the Icefloe; the Apricot is its
    // equal and the Daybreak better, so neither is suggested.
    Tap("suggested");
    EXPECT_EQ(TextOf("progress"), "1/4");
    EXPECT_EQ(Owned(kIcefloe).exp, 0) << "that is only a preview";

    EquipItem better = Owned(kIcefloe);
    better.exp = 1;
    AnswerLevelUp(better, {"42"});
    EXPECT_FALSE(IsSeen("gained"));
    TapAndWait("fuse");
    EXPECT_TRUE(IsSeen("gained"));
    ExpectUsedUp("42");
    EXPECT_FALSE(Equipment().GetBall(kPebble));
    EXPECT_TRUE(Equipment().GetBall(kApricot));
    EXPECT_EQ(TextOf("progress"), "1/4");
    // The Pebble is gone now and the two that are left are too good to suggest, so a tip comes
    // instead.
    Tap("suggested");
    EXPECT_EQ(Tip(), LocalizeKey::noRecommandTip());
}

TEST_F(EquipLevelupWindowTest, BallsToUseUpAreChosenByHand) {
    Fuse(kIcefloe, 1, 0, {kApricot, kPebble});
    const auto tap = [&](const char* ball) { TapAndWait(Card(ball), 0.2); };
    tap("Pebble");
    EXPECT_EQ(TextOf("progress"), "1/4");
    // A sync may rebuild the list in the middle of choosing, which must not undo what was tapped.
    SignalMgr::Raise<EGameEvent::OnSyncData>(); // it comes by itself
    EXPECT_EQ(TextOf("progress"), "1/4") << "the choice is kept";
    tap("Apricot");
    // A second tap takes a ball out again, so the Apricot, with the uuid "4", is all that is sent.
    tap("Pebble"); // not after all
    EXPECT_NE(TextOf("progress"), "1/4");
    AnswerLevelUp(Owned(kIcefloe), {"4"});
    TapAndWait("fuse");
    ExpectUsedUp("4");
    EXPECT_FALSE(Equipment().GetBall(kApricot));
    EXPECT_TRUE(Equipment().GetBall(kPebble));
}

TEST_F(EquipLevelupWindowTest, ALevelIsPaidOnTheOtherSide) {
    // One coin short of the 500 for this level. Fusing itself is free: it fills the bar and turns
    // to the side where the level is paid for.
    Player().UpdateCurrencies(499, 0);
    Shop().StoreShopData({}); // or coins would be offered
    Fuse(kIcefloe, 1, 0, {kDaybreak});
    FuseAll(); // the other ball is better
    ASSERT_EQ(Front(), EWindow::CommonPopup);
    TapAndWait("ok");
    TapAndWait("levelUp");
    EXPECT_EQ(Front(), EWindow::CommonPopup) << "it costs 500";
    // Neither the fusing nor the refused payment may have sent anything; the balls go with the
    // request that pays.
    EXPECT_NE(received.back().route, "EquipmentUpLevel");
    Back();
    Player().UpdateCurrencies(500, 0);
    EquipItem better = Owned(kIcefloe);
    better.level = 2;
    // The 500 coins are spent and the Daybreak is used up, so no other ball is left and the bar
    // starts anew with 8 to go for level 2.
    ReplyTo("EquipmentUpLevel", EquipLevelupResponse{better, 0, 0, {"20"}});
    TapAndWait("levelUp", 3);
    EXPECT_EQ(TextOf("progress"), "0/8");
    EXPECT_TRUE(IsSeen("none"));
}

TEST_F(EquipLevelupWindowTest, LevelsThatWerePaidForAreNotUsedUpUnasked) {
    Fuse(kDaybreak, 1, 0, {kPebble});
    // A Pebble at level 1 goes without a question; at level 2 somebody has paid for it, so the
    // player is asked first.
    for (const int level : {1, 2}) {
        std::vector<EquipItem> owned = {Item(kDaybreak, 1), Item(kPebble, level), Item(kHousePins, 1)};
        Equipment().UpdateEquipmentList(owned);
        Open(EWindow::EquipLevelup, ShowOption::Data(owned[0]));
        FuseAll();
        EXPECT_EQ(Front() == EWindow::CommonPopup, level > 1);
    }
}

TEST_F(EquipLevelupWindowTest, TrainingBallsAreUsedUpWithoutAQuestion) {
    // The Blaze is of a better class than the Icefloe, which would call for a question with an
    // ordinary ball.
    Fuse(kIcefloe, 1, 0, {kBlaze});
    FuseAll(); // which costs nothing yet, however soon
    EXPECT_EQ(Front(), EWindow::EquipLevelup);
    EXPECT_TRUE(IsSeen("levelUp"));
}

TEST_F(EquipLevelupWindowTest, TheBestBallHasNothingLeftToDo) {
    // Class S at level 5 has neither a level nor a class ahead, so the choice of balls is hidden
    // although a Pebble is there.
    Fuse(kDaybreak, 5, 0, {kPebble});
    EXPECT_TRUE(IsSeen("finished"));
    EXPECT_FALSE(IsSeen("fodder"));
    EXPECT_FALSE(IsSeen("fuse"));
}

TEST_F(EquipLevelupWindowTest, MaterialsAreBoughtByTheNumber) {
    Player().UpdateCurrencies(1'000'000, 0);
    // The Icefloe needs 10 of material 2, so one more has to be bought. The button for the step
    // looks secondary and answers a tap with a tip.
    Player().UpdateMaterials({{2, 9}});
    Fuse(kIcefloe, 5, 0, {});
    EXPECT_EQ(TextOf("progress"), "9/10");
    EXPECT_EQ(Look("fuse"), "btn-secondary");
    Tap("fuse");
    EXPECT_EQ(Tip(), LocalizeKey::lackMaterial());
    // What is typed ends up between 1 and 1000, and text without a number counts as 1.
    for (auto [typed, number] : {std::pair("0", "1"), {"-3", "1"}, {"a", "1"}, {"5000", "1000"}}) {
        Find("number").Need<InputField>().ended.Raise(typed);
        EXPECT_EQ(TextOf("number/window/label"), number) << typed;
    }
    const auto price = [&] { return TextOf(Find("buy"), "cost"); };
    Tap("plus");
    // One piece costs 900, so after the 1000 typed last the plus makes it 1001 pieces: 900,900.
    EXPECT_EQ(price(), "900,900");
    Type("number", "7"); // in place of what was there
    EXPECT_EQ(TextOf("number/window/label"), "7");
    EXPECT_EQ(price(), "6,300") << "while typing goes on";
    // Full-width digits count like plain ones, and a letter in front or a comma between digits is
    // skipped. A sign in front gives the least number, 1, and a point or a minus after digits ends
    // the number, so "7.5" and "7-2" are 7. The plain 7 comes last because it is what gets bought
    // below.
    for (const auto& [typed, cost] : {std::pair("１２", "10,800"),
                                      {"x1,000", "900,000"},
                                      {"-5", "900"},
                                      {"－5", "900"},
                                      {"7.5", "6,300"},
                                      {"7-2", "6,300"},
                                      {"7", "6,300"}}) {
        // Ends the typing before, so that each text replaces the former one instead of being added
        // to it.
        Find("number").Need<InputField>().EndEdit();
        Type("number", typed);
        EXPECT_EQ(price(), cost) << typed;
    }
    // The answer grants 1 although 7 were asked for: the bar goes by the answer, 9 + 1, while the
    // request has to carry the typed number.
    ReplyTo(
        "ShopBuyMaterial",
        BuyShopMaterialResponse{RewardItem{.type = ERewardItemType::Material, .itemId = 2, .num = 1}, 0, 0});
    TapAndWait("buy");
    EXPECT_THAT(LastSent("ShopBuyMaterial"), HasSubstr(R"("num":7)"));
    EXPECT_EQ(TextOf("progress"), "10/10");
    EXPECT_EQ(Look("fuse"), "btn-primary");
}

TEST_F(EquipLevelupWindowTest, ShowsWhatTheNextStepAddsToAnAttribute) {
    const int price = Tables().GlobalConfig()->resetAttrCost;
    Player().guideEquip = false;
    Player().UpdateCurrencies(0, price - 1);
    // With 4 points the level is already earned, so "fuse" turns to the other side without any
    // ball chosen.
    Fuse(kPebble, 1, 4, {});
    TapAndWait("fuse");
    EXPECT_FALSE(IsSeen("speed/light"));
    TapAndWait("reset");
    ASSERT_EQ(Front(), EWindow::CommonPopup) << "one is missing";
    Back();
    Player().UpdateCurrencies(0, price);
    EquipItem other = Owned(kPebble);
    other.curAttr = EquipAttribute::Speed;
    other.curAttrValue = 2;
    ReplyTo("EquipmentResetAttr", ResetEquipAttrResponse{other, 0, 0});
    TapAndWait("reset");
    EXPECT_TRUE(IsSeen("speed/light"));
    // The next level's gain in speed from the table plus the 2 that the answer has put on speed.
    const std::string gain = Concat("+", RowOf<EquipmentData>(kPebble).lvlupSpeed.front() + 2);
    EXPECT_EQ(TextOf("speed/offset"), gain);
    Equipment().curSelectBallId = kPebble;
    Open(EWindow::EquipBallPopup);
    EXPECT_EQ(TextOf("attributes/speed/gain"), gain) << "the same step";
}

TEST_F(EquipLevelupWindowTest, TheOlderGuideLeadsToTheNextLevel) {
    const auto follow = [&] { TapAndWait(Spotlight(), 2); };
    ReplyTo("UserFinishTutorial", EErrorCode::None);
    GuideManager::StartGuideEquip();
    GuideManager::guideEquipStage = GuideManager::GUIDE_EQUIP_CHOOSE_FUSE;
    // 3 points and the Pebble's 1 make the 4 that are needed, so the guide can go on after a
    // single ball.
    Fuse(kIcefloe, 1, 3, {kPebble}); // a Pebble is what it lacks
    Run(1);
    follow();
    EXPECT_EQ(TextOf("progress"), "4/4");
    follow();
    EXPECT_TRUE(IsSeen("upgradePanel"));
    EquipItem better = Owned(kIcefloe);
    // This answer is made before the level is raised below: resetting an attribute must give the
    // ball back at level 1.
    ReplyTo("EquipmentResetAttr", ResetEquipAttrResponse{better, Player().coin, Player().cash});
    follow();
    better.level = 2;
    better.exp = 0;
    AnswerLevelUp(better, {"42"});
    follow();
    EXPECT_EQ(Owned(kIcefloe).level, 2);
    follow();
    EXPECT_FALSE(IsOpen(EWindow::EquipLevelup)) << "the last step leaves";
    EXPECT_FALSE(GuideManager::guidingEquip);
}

TEST_F(EquipLevelupWindowTest, TheOlderGuideLeadsToABallThatIsThereTwice) {
    constexpr int kCobble = 2; // before a Pebble in the list
    for (bool isNew : {false, true}) {
        GuideManager::StartGuideEquip();
        GuideManager::guideEquipStage = GuideManager::GUIDE_EQUIP_CHOOSE_FUSE;
        Fuse(kIcefloe, 1, 0, {kCobble, kPebble});
        EquipItem second = Item(kPebble, 1);
        // Its own uuid makes it a second Pebble, and lets the request tell which of the two was
        // lit up.
        second.uuid = "second";
        Equipment().UpdateItem(second);
        // Once it has been viewed, the guide leads to the first Pebble; while it is new, to this
        // one.
        if (!isNew) Equipment().MarkEquipViewed(second.uuid);
        SignalMgr::Raise<EGameEvent::OnSyncData>();
        Run(1);
        TapAndWait(Spotlight());
        // No ball is named as used up; what was sent is all that counts here.
        ReplyTo("EquipmentUpLevel", EquipLevelupResponse{Owned(kIcefloe), 0, 0, {}});
        ReplyTo("UserFinishTutorial", EErrorCode::None);
        TapAndWait("fuse");
        ExpectUsedUp(isNew ? "second" : "42");
        Back();
    }
}
