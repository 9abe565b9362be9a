/*
 * Opens the page of balls with line-ups and possessions out of the ordinary and checks what the
 * player sees and what is sent. Each test changes the keepers first, then opens the page; where
 * they change later, a signal makes the tabs count again.
 */
#include "game/equipment/CardGroups.h"
#include "game/ui/framework/widgets/ListView.h"
#include "tests/game/equipment/EquipmentWindowTest.h"

using namespace engine;
using testing::HasSubstr;

namespace game {

using EquipWindowTest = EquipmentWindowTest;

TEST_F(EquipWindowTest, ANewBallFillsThePlaceOfOneThatTheGameDoesNotKnow) {
    Equipment().SetEquipBallUuid({"20", "19", "unknown", "11", "9", "42"});
    OpenPage(EEquipPage::BallPage);
    ExpectError("Six balls must be in use");
    ReplyTo("EquipmentApplyBall", EquipItemResponse{{"20", "19", "5", "11", "9", "42"}, "35"});
    // One place is held by an unknown uuid, so the Starling takes it at once, without the player
    // being asked which ball should go.
    SignalMgr::Raise<EGameEvent::ChangeEquipBall>(Owned(kStarling));
    Run(0.5);
    EXPECT_THAT(LastSent("EquipmentApplyBall"), HasSubstr(R"(["20","19","5","11","9","42"])"));
    EXPECT_EQ(Equipment().useEquipBallList.size(), 6u);
}

TEST_F(EquipWindowTest, ExperienceBallsTellWhatTheyAreFor) {
    constexpr int kBlaze = 61, kLast = 9; // of the first group
    Equipment().UpdateItem(EquipItem{.uuid = "61", .id = kBlaze, .level = 1, .exp = 2, .quality = 2});
    Player().displayCompareToggle = true;
    OpenPage(EEquipPage::BallPage);
    // The list has to be brought to the card first, as it lies beyond those in sight; without a
    // place the test ends here.
    const RectTransform* place = Find("balls").Need<CardGroups>().JumpTo(0, kLast);
    ASSERT_TRUE(place);
    EXPECT_EQ(TextOf(place->Owner(), "num"), "x3");
    TapAndWait(place->Owner());
    EXPECT_EQ(TextOf("expTip"), "Not for bowling: it gives other balls experience.");
    for (const char* absent : {"equip", "fuse", "levelUp", "points", "attributes", "unlock"})
        EXPECT_FALSE(IsSeen(absent));
}

TEST_F(EquipWindowTest, TabsCountWhatIsNew) {
    OpenPage(EEquipPage::BallPage);
    // One sign for each tab in order: its number, or "-" without a dot. So "21-2" means 2, 1, none
    // and 2.
    const auto dots = [&] {
        std::string all;
        for (const auto& tab : Find("pageTabs").Children()) {
            const Object& dot = NeedChild(*tab, "dot");
            all += dot.IsActive() ? NeedInside<Text>(dot).Shown() : "-";
        }
        return all;
    };
    EXPECT_EQ(dots(), "21-2"); // balls ready to level up, new pins, shards that make a ball
    Equipment().MarkEquipViewed("34");
    EXPECT_EQ(dots(), "2--2");
    Player().UpdateCurrencies(0, 0);
    // At its top level the ball has more experience and materials than it could need, and still
    // must not add to the first number.
    EquipItem ball = Owned(11);
    ball.level = FindRow<EquipmentData>(ball.id)->maxLevel;
    ball.exp = 1000;
    Equipment().UpdateItem(ball);
    Player().UpdateMaterials({{1, 1000}, {2, 1000}, {3, 1000}, {4, 1000}});
    SignalMgr::Raise<EGameEvent::OnSyncData>();
    EXPECT_EQ(dots(), "2--2") << "coins don't matter, nor does the next class of a ball at its top level";
}

TEST_F(EquipWindowTest, ANewBallLeavesTheLineUpInSight) {
    // A new ball at the end of the list could tempt the page to scroll down to it.
    const EquipmentData& lastBall = *Equipment().BallConfigList(EBallType::Trail).back(); // far down
    ASSERT_FALSE(Equipment().IsBallOwned(lastBall.id));
    Equipment().UpdateItem(EquipItem{.uuid = "new", .id = lastBall.id, .level = 1});
    OpenPage(EEquipPage::BallPage);
    EXPECT_EQ(Find("balls").Need<ListView>().Scrolled(), 0) << "the line-up is in sight";
}

}
