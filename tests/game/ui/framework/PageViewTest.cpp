// Pages inside a window, one of which is seen: by tabs, buttons or a finger.
#include "game/ui/framework/widgets/PageView.h"

#include "WindowTest.h"
#include "engine/canvas/Toggle.h"
#include "game/ui/framework/widgets/TabBar.h"

using namespace engine;

namespace game {

// Three pages with all that can turn them.
class TurnedPagesTest : public WindowTest {
protected:
    void ClickTab(std::size_t index) { bar.Children().at(index)->Need<Toggle>().Click(); }
    void ClickLeft() { NeedChild(whole, "left").Need<Button>().Click(); }
    // Names come in the order of the children, not from left to right, so "a>c" means that a is
    // still to the right while c is in its place.
    std::string Seen() const { // "ac>": a in its place, and c to the right of it
        std::string names;
        for (const auto& page : pages.Owner().Children()) {
            // A page that has been turned away is expected to be inactive, not just moved aside.
            if (!page->IsActiveSelf()) continue;
            // The comparison with 0 is exact, so a page that stops a hair off its place would
            // still get a mark.
            const float place = page->rect->AnchoredPosition().x;
            names += page->name;
            if (place < 0) names += '<';
            if (place > 0) names += '>';
        }
        return names;
    }

    // This and the two members below depend on their order: both look inside `whole`, so it must
    // be built first.
    Object& whole = Build("<box size='1000 600'><tabs name='tabs'><tab on='true'/><tab/><tab/></tabs>"
                          "<button name='left'/><button name='right'/>"
                          "<box name='pages' anchor='fill'><PageView tabs='tabs' left='left' right='right'/>"
                          "<box name='a' anchor='fill'/><box name='b' anchor='fill'/><box name='c' "
                          "anchor='fill'/></box></box>");
    Object& bar = NeedChild(whole, "tabs");
    PageView& pages = NeedChild(whole, "pages").Need<PageView>();
};

TEST_F(TurnedPagesTest, FollowTabs) {
    EXPECT_EQ(Seen(), "a");
    ClickTab(2);
    // Right after the click nothing has moved: a is in its place and c waits at the right edge.
    // When the turn is over, a is switched off.
    EXPECT_EQ(Seen(), "ac>");
    Frames(3, 0.2f);
    EXPECT_EQ(Seen(), "c");
}

TEST_F(TurnedPagesTest, FollowButtonsRoundAndRoundOneAtATime) {
    ClickTab(2);
    Frames(3, 0.2f);
    // The left button goes on to the next page, and after the last comes the first: from c (2) to
    // a (0), which enters from the right.
    ClickLeft();
    // This click comes during the turn and is dropped; if it counted, the pages would end at b
    // (1).
    ClickLeft();
    EXPECT_EQ(Seen(), "a>c");
    Frames(3, 0.2f);
    EXPECT_EQ(pages.Current(), 0);
    EXPECT_EQ(bar.Need<TabBar>().Current(), 0) << "tabs follow the buttons";
}

TEST_F(TurnedPagesTest, StayWhereATabIsNotAllowed) {
    auto& tabs = bar.Need<TabBar>();
    // The refusal has to stop the bar as well as the pages, or the marked tab and the page seen
    // would differ.
    tabs.allows = [](int tab) { return tab != 1; };
    ClickTab(1);
    EXPECT_EQ(tabs.Current(), 0);
    EXPECT_EQ(Seen(), "a");
}

TEST_F(WindowTest, PagesFollowAFinger) {
    Object& object = Build("<pages anchor='fill' swipes='true'><box name='a'/><box name='b'/></pages>");
    auto& pages = object.Need<PageView>();
    const Object &first = NeedChild(object, "a"), &second = NeedChild(object, "b");
    const auto width = float(Screen::Width());
    const auto pageAfterSwipe = [&](float way) { // in widths of the screen
        // A negative way moves the finger to the left and so brings the next page from the right.
        // The frames after it let the page come to rest before it is asked for.
        Drag({width / 2, float(Screen::Height()) / 2}, {width * way, 0}, 5);
        Frames(19);
        return pages.Current();
    };
    EXPECT_EQ(pageAfterSwipe(-0.1f), 0) << "too short";
    EXPECT_FALSE(second.IsActiveSelf());
    EXPECT_EQ(pageAfterSwipe(-0.4f), 1);
    EXPECT_FALSE(first.IsActiveSelf());
    // Unlike the buttons, a finger doesn't go round: at the last page the swipe is undone, and the
    // page returns to exactly 0.
    EXPECT_EQ(pageAfterSwipe(-0.4f), 1) << "there are no more";
    EXPECT_EQ(second.rect->AnchoredPosition().x, 0);
    EXPECT_EQ(pageAfterSwipe(0.4f), 0);
}

// The left button brings the other page from the right, and the right button from the left.
TEST_F(WindowTest, TwoPagesTakeTurns) {
    Object& object =
        Build("<box size='400 100'><button name='left'/><button name='right'/><box name='pages' "
              "size='400 100'><ScrollViewSwitch btnLeft='left' btnRight='right' parentTrans='.'/>"
              "<box name='a' size='400 100'/><box name='b' size='400 100'/></box></box>");
    const Object& pages = NeedChild(object, "pages");
    const auto places = [&] {
        std::string text;
        // Rounded to whole units, so that a tiny remainder of the movement doesn't spoil the
        // comparison of texts.
        for (const auto& page : pages.Children())
            text += Concat(page->name, int(std::lround(page->rect->AnchoredPosition().x)), " ");
        return text;
    };
    const auto press = [&](const char* button) { NeedChild(object, button).Need<Button>().Click(); };
    EXPECT_EQ(places(), "a0 b400 ");
    press("left");
    Frames(5);
    // Pressed while the first turn is under way, and dropped. Had it counted, a would be in sight
    // again at the end.
    press("left");
    Frames(30);
    EXPECT_EQ(places(), "a-400 b0 ") << "the second one came too early";
    press("right");
    Frames(2);
    // Going back, a starts at -400 where it was left, so after two frames it must still be below
    // 0.
    EXPECT_LT(NeedChild(pages, "a").rect->AnchoredPosition().x, 0) << "from the left";
    Frames(30);
    EXPECT_EQ(places(), "a0 b400 ");
}

}
