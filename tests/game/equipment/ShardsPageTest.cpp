// Enough shards of a ball make it.
#include "game/data/managers/FragmentManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/widgets/ListView.h"
#include "tests/game/equipment/EquipmentWindowTest.h"

using namespace engine;
using testing::HasSubstr;

namespace game {

class ShardsPageTest : public EquipmentWindowTest {
protected:
    // The player has just enough shards of this one, and no others. It is far down on the page.
    const FragmentData& GiveEnoughOfTheLast() {
        const FragmentData& last = *Shards().Groups().back().fragments.back();
        // Replaces all shards with one entry that holds exactly compoundNum, so a single shard
        // less would no longer make the ball.
        Shards().InitData({{"last", last.id, last.compoundNum}});
        return last;
    }
};

TEST_F(ShardsPageTest, LeadsToABallEachTimeThatItCanBeMade) {
    const FragmentData& last = GiveEnoughOfTheLast();
    // The second round shows that the page scrolls to the ball on a later opening too, not just on
    // the first. The flag merely labels a failure.
    for (const bool isFirst : {true, false}) {
        OpenPage(EEquipPage::FragmentPage);
        ListView& list = Find("fragments").Need<ListView>();
        EXPECT_GT(list.Scrolled(), 0) << isFirst;
        // Undoes the scrolling, so that an offset seen in the next round cannot be left over from
        // this one.
        list.JumpTo(0);
        // RefreshData takes a difference, not a total: minus compoundNum brings the count to 0,
        // and the same number added after the page is closed makes the ball possible again.
        Shards().RefreshData({"last", last.id, -last.compoundNum}); // made
        Back();
        Shards().RefreshData({"last", last.id, last.compoundNum});
    }
}

TEST_F(ShardsPageTest, ShowsWhatCanBeMadeAboveTheDock) {
    const FragmentData& last = GiveEnoughOfTheLast();
    OpenPage(EEquipPage::FragmentPage);
    const Object &make = Card("Make"), &list = Find("fragments");
    // Makes sure that the button found belongs to the expected ball, before its position is
    // judged.
    EXPECT_EQ(TextOf(*make.Parent(), "name"), GameUtil::GetFragmentName(last));
    constexpr float kDock = 200;
    // The button's position is converted into the list's own coordinates first, because the edge
    // it is compared with is given in those.
    EXPECT_GT(list.ToLocal(make.Position()).y, list.rect->LocalRect().y + kDock);
}

TEST_F(ShardsPageTest, EnoughShardsMakeABall) {
    OpenPage(EEquipPage::FragmentPage);
    // A refusal must take no shards: the count is still 31 afterwards.
    ReplyTo("FragmentCompoundStage", EErrorCode::FragmentNotEnough);
    TapAndWait(FindText("Make"), 0.5);
    EXPECT_EQ(Tip(), "Not enough shards.");
    EXPECT_EQ(Shards().Count(kStarling), 31);
    const EquipItem starling{.uuid = "5", .id = kStarling, .level = 3, .exp = 13};
    // The answer carries the change in shards, not what is left: 31 - 30 leaves 1. The ball comes
    // whole with its new points, hence the 13 below.
    ReplyTo("FragmentCompoundStage",
            FragmentCompoundResponse{
                {{.type = ERewardItemType::Equip, .itemId = kStarling, .num = 1, .equipItem = starling}},
                FragmentSingleItem{"5", kStarling, -30}});
    Run(3);
    TapAndWait(FindText("Make"), 0.5);
    EXPECT_EQ(Shards().Count(kStarling), 1);
    EXPECT_EQ(Owned(kStarling).exp, 13);
}

TEST_F(ShardsPageTest, EachKindTellsWhatItIsFor) {
    Shards().InitData({{"42", kPebble, 4}});
    OpenPage(EEquipPage::FragmentPage);
    // Opens the popup of one kind, checks its title and returns its text. The popup stays open, so
    // the caller has to close it before tapping another card.
    const auto tell = [&](const char* kind) {
        TapAndWait(Card(kind));
        EXPECT_EQ(TextOf("title"), kind);
        return TextOf("content");
    };
    EXPECT_THAT(tell("Class C shards"), AllOf(HasSubstr("20 of these"), HasSubstr("You have 0")));
    Back();
    EXPECT_THAT(tell("Pebble shards"), AllOf(HasSubstr("10 of these"), HasSubstr("You have 4")));
    TapAndWait("ok");
    EXPECT_EQ(Front(), EWindow::GainEquipBox);
}

TEST_F(ShardsPageTest, ThoseOfABallAtItsTopLevelBecomeCoins) {
    constexpr int kWorth = 200;
    EquipItem ball = Owned(kPebble);
    ball.level = 5;
    Equipment().UpdateItem(ball);
    // At 10 shards a ball, 299 are enough for 29 balls. That costs 290 shards and brings 29 * 200
    // = 5,800 coins; the 9 left over are too few for another, so the red dot goes out.
    Shards().InitData({{"42", kPebble, 299}});
    OpenPage(EEquipPage::FragmentPage);
    const auto before = Player().coin;
    ReplyTo("FragmentCompoundStage",
            FragmentCompoundResponse{{{.type = ERewardItemType::Coin, .num = 29 * kWorth}},
                                     FragmentSingleItem{"42", kPebble, -290}});
    TapAndWait(FindText("Get 5,800 coins"));
    EXPECT_EQ(Player().coin, before + 29 * kWorth);
    // FindText throws when the text is nowhere to be seen, so not throwing is the actual check
    // here.
    EXPECT_NO_THROW(FindText(LocalizeKey::Get(LocalizeKey::COIN))) << "no ball is shown";
    EXPECT_EQ(Shards().IsShowRedDot(), 0);
}

}
