// The balls that the player takes along, on the first page of the equipment.
#include "engine/canvas/Canvas.h"
#include "engine/platform/Input.h"
#include "engine/scene/Scene.h"
#include "game/ui/framework/widgets/ListView.h"
#include "tests/game/equipment/EquipmentWindowTest.h"

using namespace engine;
using testing::ElementsAre;
using testing::HasSubstr;

namespace game {

// The player takes these balls along: Daybreak (20), Velvet (19), Riptide (18), Comet (11), Fernway (9) and
// Pebble (42). Their uuids are their ids.
class LineUpTest : public EquipmentWindowTest {
protected:
    // Tests that don't care about the answer get an empty one. The requests made while the page
    // opens are dropped, so that a test can expect that nothing was sent.
    LineUpTest() {
        ReplyTo("EquipmentApplyBall", EquipItemResponse{});
        OpenPage(EEquipPage::BallPage);
        received.clear();
    }

    // The names of the balls in the line-up, row by row.
    std::vector<std::string> LineUp() {
        // Sorted by place, since swapped balls move without having to change their order among the
        // children. Places count upwards, so the negated height puts the upper row first, and
        // rounding keeps tiny differences from splitting a row. Within a row the smaller x comes
        // first.
        std::map<std::pair<float, float>, std::string> byPlace;
        for (const auto& slot : Find("grid").Children()) {
            const Vec2 place = slot->rect->AnchoredPosition(); // upwards
            byPlace[{-std::round(place.y), place.x}] = TextOf(*slot, "name");
        }
        std::vector<std::string> names;
        for (const auto& [place, name] : byPlace) names.push_back(name);
        return names;
    }
    void TapBall(std::string_view name) { TapAndWait(Card(name), 0.5); }
    void BeginSwapping() { TapAndWait(FindText("Swap places"), 0.5); }
    // Both ends are worked out before the press, because the object moves along with the finger.
    // The way is cut into fifths with an update after each, so from 100 to 600 the finger is seen
    // at 200, 300 and so on; the last wait lets things settle.
    void Drag(Object& what, Object& to) {
        const Vec2 from = Canvas::Main().ToScreen(what.Position()),
                   end = Canvas::Main().ToScreen(to.Position());
        Input::Press(0, from);
        Run(0);
        for (int step = 1; step <= 5; step++) {
            Input::Move(0, from + (end - from) * (float(step) / 5));
            Run(0);
        }
        Input::Release(0, end);
        Run(0.5);
    }
    // The server's answer to the next changes of the line-up.
    void AcceptLineUp(std::vector<std::string> balls) {
        ReplyTo("EquipmentApplyBall", EquipItemResponse{std::move(balls), "35"});
    }
    int Changes() const { return TimesAsked("EquipmentApplyBall"); } // of the line-up
    std::string SentLineUp() const { return LastSent("EquipmentApplyBall"); }
    static int FirstBall() { return Equipment().useEquipBallList.at(0).id; } // of the next play
};

TEST_F(LineUpTest, ADraggedBallTakesAnothersPlace) {
    EXPECT_THAT(LineUp(), ElementsAre("Daybreak", "Velvet", "Riptide", "Comet", "Fernway", "Pebble"));
    // Prepared before the drag, as releasing the ball sends the change. The two balls trade places
    // and the Velvet between them stays, which tells a swap from an insertion.
    AcceptLineUp({"18", "19", "20", "11", "9", "42"});
    Drag(Card("Daybreak"), Card("Riptide"));
    ASSERT_EQ(Changes(), 1);
    EXPECT_THAT(SentLineUp(), HasSubstr(R"(["18","19","20","11","9","42"])"));
    EXPECT_THAT(LineUp(), ElementsAre("Riptide", "Velvet", "Daybreak", "Comet", "Fernway", "Pebble"));
    EXPECT_EQ(FirstBall(), 18) << "the next match begins with it";
    // Dropped on its own place, a ball changes nothing, so no request may go out.
    Drag(Card("Velvet"), Card("Velvet"));
    EXPECT_EQ(Changes(), 1);
}

TEST_F(LineUpTest, AFailedChangeDoesNotCount) {
    ReplyTo("EquipmentApplyBall", EErrorCode::EquipNotFound);
    Drag(Card("Daybreak"), Card("Riptide"));
    Run(1);
    EXPECT_THAT(LineUp(), ElementsAre("Daybreak", "Velvet", "Riptide", "Comet", "Fernway", "Pebble"));
    // Unlike the refusal above, this error offers another try. Until that succeeds, the Daybreak
    // stays first.
    ReplyTo("EquipmentApplyBall", EErrorCode::ServerInnerError);
    Drag(Card("Daybreak"), Card("Riptide"));
    Run(1);
    EXPECT_EQ(FirstBall(), 20);
    ExpectError("error_popup ServerInnerError");
    // The retry repeats the change by itself, without another drag, so its answer has to be there
    // before the tap.
    AcceptLineUp({"18", "19", "20", "11", "9", "42"});
    TapAndWait(FindText("Retry"));
    EXPECT_EQ(FirstBall(), 18);
}

TEST_F(LineUpTest, EachSwapCountsHoweverThePlayerLeaves) {
    // Taps the balls in turn and compares the line-up in the keeper, which follows the answer
    // given first.
    const auto change = [&](std::initializer_list<const char*> taps, std::vector<std::string> order) {
        AcceptLineUp(order);
        for (const char* ball : taps) TapBall(ball);
        EXPECT_EQ(Equipment().equipBallUuids(), order);
    };
    TapBall("Daybreak");
    BeginSwapping();
    // The second tap on the Daybreak leaves it chosen, so the tap on the Velvet swaps the two.
    change({"Daybreak", "Daybreak", "Velvet"}, {"19", "20", "18", "11", "9", "42"});
    change({"Pebble", "Comet"}, {"19", "20", "18", "42", "9", "11"});
    EXPECT_EQ(Changes(), 2);
    // Begins a swap that is never finished: the drag that follows has to drop this choice, or the
    // later tap on the Riptide would complete it as a fourth change.
    Tap(Card("Velvet"));
    // The Comet stands last by now and the Velvet first, so these two uuids trade the ends of the
    // list.
    AcceptLineUp({"11", "20", "18", "42", "9", "19"});
    const float height = Find("panel").Position().y;
    Drag(Card("Comet"), Card("Velvet")); // in the other row
    EXPECT_EQ(Changes(), 3);
    Drag(Find("hint"), Card("Riptide"));
    EXPECT_EQ(Find("panel").Position().y, height) << "nothing scrolls";
    TapBall("Riptide");
    EXPECT_EQ(Changes(), 3) << "the drag has ended what the tap before began";
    Back();
    EXPECT_EQ(Front(), EWindow::Equip) << "only the swapping ends";
    Back();
    EXPECT_FALSE(ui->Front());
}

TEST_F(LineUpTest, SwappedBallsMoveToEachOthersPlace) {
    AcceptLineUp({"18", "19", "20", "11", "9", "42"});
    TapBall("Daybreak");
    EXPECT_TRUE(NeedDeep(Card("Daybreak"), "exp").IsActive());
    BeginSwapping();
    EXPECT_FALSE(NeedDeep(Card("Daybreak"), "exp").IsActive());
    // Held from before the swap, since these are the places' own objects, which travel with their
    // balls. Both are in the upper row, so x is enough to follow them.
    const Object &first = *Card("Daybreak").Parent(), &second = *Card("Riptide").Parent();
    const float from = first.Position().x, to = second.Position().x;
    Tap(Card("Daybreak"));
    // A tenth of a second is within the movement: the keeper already has the new order while both
    // are still on their way, strictly between the two places.
    TapAndWait(Card("Riptide"), 0.1);
    ASSERT_EQ(FirstBall(), 18) << "the answer is there before they are";
    for (const Object* ball : {&first, &second}) {
        EXPECT_GT(ball->Position().x, from);
        EXPECT_LT(ball->Position().x, to);
    }
    Run(0.3);
    // Exactly equal, not just near: the movement has to end on the place itself.
    EXPECT_EQ(first.Position().x, to);
    EXPECT_EQ(second.Position().x, from);
}

TEST_F(LineUpTest, TheLineUpTellsWhatKindABallIs) {
    std::string kinds;
    for (const auto& slot : Find("grid").Children()) kinds += TextOf(*slot, "type") + " ";
    EXPECT_EQ(kinds, "Size Size Size Speed Speed Weight ");
}

TEST_F(LineUpTest, TheMarkOfABallToSwapGoesWithThePage) {
    TapBall("Daybreak");
    BeginSwapping();
    Tap(Card("Daybreak"));
    // Kept over the change of pages, so that the mark is looked at on the same object after coming
    // back.
    const Object& mark = NeedDeep(Card("Daybreak"), "select");
    EXPECT_TRUE(mark.IsActive());
    for (const std::size_t page : {1u, 0u}) {
        TapAndWait(*Find("pageTabs").Children().at(page), 0.5);
    }
    EXPECT_FALSE(mark.IsActive());
}

TEST_F(LineUpTest, ANewBallGoesWhereThePlayerSays) {
    // A ball the player doesn't own must not start the choice of a place. If it did, the tap on
    // the Comet would send a line-up with it.
    SignalMgr::Raise<EGameEvent::ChangeEquipBall>(EquipItem{.uuid = "somebody's", .id = 13});
    TapBall("Comet");
    EXPECT_TRUE(received.empty()) << "it isn't theirs";
    ui->CloseBubblePopup();
    Run(0.5);
    constexpr float kFurtherDown = 900;
    ListView& list = Find("balls").Need<ListView>();
    // Scrolled away on purpose: choosing a place has to bring the line-up into sight, at 0, and
    // afterwards return to 900.
    list.ScrollTo(kFurtherDown);
    Run(0.5);
    Equipment().curSelectBallId = kStarling;
    Open(EWindow::EquipBallPopup);
    TapAndWait("equip");
    EXPECT_EQ(list.Scrolled(), 0);
    // The Comet's 11 gives way to the Starling's 5, and the other five keep their places.
    AcceptLineUp({"20", "19", "18", "5", "9", "42"});
    TapBall("Comet");
    EXPECT_THAT(SentLineUp(), HasSubstr(R"(["20","19","18","5","9","42"])"));
    EXPECT_NEAR(list.Scrolled(), kFurtherDown, 1) << "where the player chose it";
}

TEST_F(LineUpTest, TheListIsWhereItWasOnceABallIsChosenOrNot) {
    ListView& list = Find("balls").Need<ListView>();
    for (const float down : {600.f, 2000.f})
        for (const bool isChosen : {false, true}) {
            SCOPED_TRACE(Concat(down, isChosen));
            list.ScrollTo(down);
            Run(0.5);
            // Rows out of sight have no cell, so this goes up from the end until one is there. Its
            // height on the screen is what the player would see jump.
            int row = list.Count() - 1; // the last in sight
            while (row > 0 && !list.Cell(row)) row--;
            ASSERT_TRUE(list.Cell(row));
            const float place = list.Cell(row)->Position().y;
            Equipment().curSelectBallId = kStarling;
            Open(EWindow::EquipBallPopup);
            TapAndWait("equip");
            // The choice ends either with a place for the ball or by going to the pins and back,
            // and both must restore the list.
            if (isChosen) {
                Tap(Card("Comet"));
            } else {
                TapAndWait(FindText(LocalizeKey::Get("equip_tab_pins")));
                Tap(FindText(LocalizeKey::Get("map_balls")));
            }
            Run(1);
            // The cell is looked up afresh, as the one from before may have been given up while
            // the list was elsewhere.
            ASSERT_TRUE(list.Cell(row));
            EXPECT_NEAR(list.Cell(row)->Position().y, place, 1);
        }
}

TEST_F(LineUpTest, AComparedBallCanBeLookedAtPagedAwayAndEquipped) {
    Equipment().curSelectBallId = kStarling;
    // The lights stand at the root of the scene and not within the window, so they have to be
    // switched off when the comparison goes.
    const auto isLit = [] {
        const auto isOn = [](auto& root) { return root->name == "CompareLights" && root->IsActive(); };
        return std::ranges::any_of(Scene::Active().Roots(), isOn);
    };
    Open(EWindow::EquipBallCompare);
    EXPECT_TRUE(isLit());
    const std::string name = TextOf("chosen/name");
    const auto look = [&] {
        TapAndWait("chosen/stage");
        EXPECT_EQ(Front(), EWindow::EquipBallPopup);
        EXPECT_EQ(TextOf("title"), name);
    };
    look();
    EXPECT_TRUE(IsSeen("lock") && IsSeen("fuse"));
    // Locking turns the popup to the side that can be paged, as the steps below need.
    ReplyTo("EquipmentLock", LockEquipResponse{"5", true});
    TapAndWait("lock");
    for (int page = 0; page < 100 && IsSeen("right"); page++) Tap("right"); // to the last one
    EXPECT_NE(TextOf("title"), name);
    // An update in the data must not take the popup back to the ball it was opened with.
    SignalMgr::Raise<EGameEvent::EquipmentUpdate>();
    EXPECT_NE(TextOf("title"), name) << "whatever changes, the same ball stays";
    Back();
    // Paging in the popup leaves the comparison as it was, with the Starling still chosen.
    EXPECT_EQ(TextOf("chosen/name"), name);
    look();
    EXPECT_TRUE(IsSeen("exp")) << "those to be won have no such bar";
    TapAndWait("equip");
    EXPECT_FALSE(isLit());
    // Equipping from the popup leaves the comparison too and asks for a place, so this tap puts
    // the Starling where the Comet was.
    TapBall("Comet");
    EXPECT_THAT(SentLineUp(), HasSubstr(R"(["20","19","18","5","9","42"])"));
}

TEST_F(LineUpTest, TheGuideShowsHowToSwap) {
    Player().guideChangeBallPos = true;
    ReplyTo("UserFinishTutorial", EErrorCode::None);
    AcceptLineUp({"19", "20", "18", "11", "9", "42"});
    TapBall("Velvet");
    TapAndWait(FindText("Swap places"));
    // The guide lets through taps on what it lights up. If this one counted, the Riptide would be
    // chosen and the order at the end would differ.
    Tap(Card("Riptide")); // in the dark
    TapAndWait(Card("Velvet"));
    TapAndWait(Card("Daybreak"));
    EXPECT_EQ(LineUp().at(0), "Velvet");
    EXPECT_FALSE(Player().guideChangeBallPos);
    TapAndWait(FindText("Done"), 0.5);
    EXPECT_THAT(SentLineUp(), HasSubstr(R"(["19","20","18")"));
}

TEST_F(LineUpTest, ABallIsLockedInTheLineUp) {
    // The order matters: the second round finds the ball locked by the first, which is why its
    // button then says "Unlock".
    for (const bool locks : {true, false}) {
        ReplyTo("EquipmentLock", LockEquipResponse{"19", locks});
        TapBall("Velvet");
        TapAndWait(FindText(locks ? "Lock" : "Unlock"), 0.5);
        EXPECT_THAT(LastSent("EquipmentLock"), HasSubstr(locks ? "Equip\":true" : "Equip\":false"));
        EXPECT_EQ(Tip(), locks ? "Locked: it can't be fused." : "Unlocked");
        EXPECT_EQ(Owned(19).locked, locks);
        // Gives the tip time to go, so that the next round reads its own.
        Run(4);
    }
}

}
