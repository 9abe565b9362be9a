/*
 * Checks how the canvas adapts to screens, how anchors place a rectangle in its parent, and how
 * rows, columns and grids arrange and measure their children. Places count from the lower left
 * corner of the parent, with y upwards. Resizing a parent shows in anchored children at once,
 * whereas groups take up changes of their content with the next frame or through Rebuild, which is
 * why some tests call Frame before they measure again.
 */
#include "engine/canvas/RectTransform.h"

#include "engine/canvas/LayoutGroup.h"
#include "engine/canvas/Text.h"
#include "tests/engine/canvas/CanvasTest.h"

using namespace engine;

namespace {

TEST_F(CanvasTest, KeepsItsDesignInSightOnEveryScreen) {
    // The design is 1080 by 1920 units, and the smaller of both ratios becomes the scale, so that
    // all of it fits. 540 by 1200 gives 0.5 and 0.625: 0.5 wins, and the height grows to 2400
    // units. On 1920 by 960 the height decides, and the width grows to 3840.
    const struct {
        int width, height; // pixels
        Vec2 units;
        float scale;
    } cases[] = {
        {1080, 1920, {1080, 1920}, 1}, {540, 1200, {1080, 2400}, 0.5f}, {1920, 960, {3840, 1920}, 0.5f}};
    const Canvas& canvas = Canvas::Main();
    for (const auto& [width, height, units, scale] : cases) {
        Screen::SetSize(width, height);
        Frame();
        EXPECT_EQ(root->rect->Size(), units);
        EXPECT_EQ(canvas.Scale(), scale);
        const Vec3 upperEdge = canvas.FromScreen({0, float(height)});
        // World coordinates start in the middle of the canvas, so the upper edge is half the
        // height away.
        EXPECT_NEAR(upperEdge.y, units.y / 2 / Canvas::kUnitsPerWorld, 1e-5);
        EXPECT_NEAR(canvas.ToScreen(upperEdge).y, float(height), 1e-3);
    }
}

TEST_F(CanvasTest, AnchorsHoldRectangles) {
    // Insets go top, right, bottom, left: '10 20 30 40' leaves 400 - 40 - 20 = 340 by 200 - 10 -
    // 30 = 160, at 40, 30. Two values stand for top and bottom, then left and right. The anchors
    // '0 0 0.25 1' span the first 100 units, of which 5 go on each side. With the pivot '0 1' the
    // upper left corner is what lies in the middle of the parent, hence 200, 50.
    const struct {
        const char* attributes;
        Rect place; // in a parent of 400 by 200
    } cases[] = {
        {"size='100 50'", {150, 75, 100, 50}},
        {"anchor='top-left' size='100 50' position='10 -20'", {10, 130, 100, 50}},
        {"anchor='bottom-right' size='100 50'", {300, 0, 100, 50}},
        {"anchor='fill'", {0, 0, 400, 200}},
        {"anchor='fill' inset='10 20 30 40'", {40, 30, 340, 160}},
        {"anchor='fill-top' size='0 50' inset='0 20'", {20, 150, 360, 50}},
        {"anchor='fill-center' size='100' inset='10'", {150, 10, 100, 180}},
        {"anchors='0 0 0.25 1' inset='0 5'", {5, 0, 90, 200}},
        {"size='100 50' pivot='0 1'", {200, 50, 100, 50}},
    };
    for (const auto& [attributes, place] : cases) {
        Object& outer = Build(std::string("<box size='400 200'><box name='a' ") + attributes + "/></box>");
        EXPECT_EQ(PlaceOf(PartOf(outer, "a")), place) << attributes;
    }
}

// `a` hangs in the upper right corner of its parent, and `b` fills it.
class HangingBoxTest : public CanvasTest {
protected:
    Object& outer = Build("<box size='400 200'><box name='a' anchor='top-right' size='50' position='-10 -10'>"
                          "<box name='b' anchor='fill'/></box></box>");
    Object &a = PartOf(outer, "a"), &b = PartOf(outer, "b");
};

TEST_F(HangingBoxTest, FollowsTheSizeOfItsParent) {
    outer.rect->SetSize({600, 300});
    // The corner moved to 600, 300. 10 units of distance and 50 of size are taken off: 540, 240.
    EXPECT_EQ(PlaceOf(a), (Rect{540, 240, 50, 50}));
    EXPECT_EQ(a.rect->AnchoredPosition(), (Vec2{-10, -10}));
    a.rect->SetSize({80, 80});
    EXPECT_EQ(b.rect->Size(), (Vec2{80, 80}));
}

TEST_F(HangingBoxTest, KnowsWhereItsObjectWasMoved) {
    a.SetLocalPosition({0, 0, 0}); // by a tween, say
    // The local origin is the middle of the parent, and the anchor its upper right corner, 200 and
    // 100 away. The anchored position is worked out from where the object is now, not from what
    // was last set.
    EXPECT_EQ(a.rect->AnchoredPosition(), (Vec2{-200, -100}));
}

TEST_F(HangingBoxTest, TakesItsPlaceOnTheScreenOrInItsParentAlong) {
    Object& other = Build("<box size='100 100' position='300 0'/>");
    const Vec3 before = a.Position();
    // By default the object stays where it is on the screen, and its anchored position changes
    // instead.
    a.SetParent(&other);
    EXPECT_NEAR(a.Position().x, before.x, 1e-5);
    a.rect->SetAnchoredPosition({-10, -10});
    // With false it keeps its anchored position, here -10, -10, and so lands in the corner of the
    // new parent.
    a.SetParent(&outer, false);
    EXPECT_EQ(PlaceOf(a), (Rect{340, 140, 50, 50}));
}

TEST_F(CanvasTest, GroupsArrangeTheirChildren) {
    // Children follow each other from the left or the top and are centred across: 20 of padding, a
    // box of 50 and 10 of spacing put the second box at 80. What grows shares the rest: 400 - 50 -
    // 2 * 24 = 302, so 151 each. Inactive children take no room, and floating ones keep their own
    // place. Three cells of 100 with two gaps of 10 just fill a grid of 320, so the fourth starts
    // a new line.
    const struct {
        const char* group;
        std::vector<Rect> places; // of the children that can be seen
    } cases[] = {
        {"<row size='400 100' spacing='10' padding='0 20'><box size='50'/><box size='60 30'/></row>",
         {{20, 25, 50, 50}, {80, 35, 60, 30}}},
        {"<row size='400 100' spacing='10' align='center'><box size='50'/><box size='40'/></row>",
         {{150, 25, 50, 50}, {210, 30, 40, 40}}},
        {"<row size='400 100' spacing='24' stretch='true'>"
         "<box size='50'/><box grow='1'/><box grow='1'/></row>",
         {{0, 0, 50, 100}, {74, 0, 151, 100}, {249, 0, 151, 100}}},
        {"<row size='100 50' spacing='0'><box size='40 50'/><row fit='both'><box size='80 50'/></row></row>",
         {{0, 0, 40, 50}, {40, 0, 60, 50}}}, // what fits its content makes room
        {"<column size='100 400' spacing='10'>"
         "<box size='50'/><box active='false' size='50'/><box floating='true'/><box size='20'/></column>",
         {{25, 350, 50, 50}, {50, 200, 0, 0}, {40, 320, 20, 20}}},
        {"<grid size='320 400' cellSize='100 50' spacing='10 20'><box/><box/><box/><box/></grid>",
         {{0, 350, 100, 50}, {110, 350, 100, 50}, {220, 350, 100, 50}, {0, 280, 100, 50}}},
        {"<grid columns='1' size='100 400' cellSize='100 50' spacing='0'><box/><box/></grid>",
         {{0, 350, 100, 50}, {0, 300, 100, 50}}},
    };
    for (const auto& [group, places] : cases) {
        std::vector<Rect> seen;
        // No frame passes in between: what Build returns is already arranged.
        for (const auto& child : Build(group).Children())
            if (child->IsActive()) seen.push_back(PlaceOf(*child));
        EXPECT_EQ(seen, places) << group;
    }
}

// As high as its content: a box of 50 units, and a row whose first box is 30 units high, the other one 20.
class FittingColumnTest : public CanvasTest {
protected:
    Object& column = Build("<column fit='height' size='200 0' spacing='10' padding='5'>"
                           "<box name='box' size='50'/><row name='row' fit='both' spacing='10'>"
                           "<box name='a' size='30'/><box size='20'/></row></column>");
    Object &row = PartOf(column, "row"), &a = PartOf(column, "a");
    float Height() const { return column.rect->Size().y; }
};

TEST_F(FittingColumnTest, FollowsItsContent) {
    // Padding 5, box 50, spacing 10, row 30, padding 5.
    EXPECT_EQ(Height(), 100);
    EXPECT_EQ(row.rect->Size(), (Vec2{60, 30}));
    a.rect->SetSize({30, 60});
    EXPECT_EQ(Height(), 100) << "it changes once a frame";
    column.rect->Rebuild();
    EXPECT_EQ(Height(), 130) << "or at once, when told to";
    Destroy(a);
    Frame();
    // The other box of the row is left, with 20: 5 + 50 + 10 + 20 + 5.
    EXPECT_EQ(Height(), 90);
    row.SetActive(false);
    Frame();
    // A hidden child takes its spacing along, so only the box and the padding remain.
    EXPECT_EQ(Height(), 60);
}

TEST_F(FittingColumnTest, LeavesWhatIsMovedByHand) {
    a.rect->SetAnchoredPosition({7, 7});
    Frame();
    // Moving a child is no reason to arrange the row anew, so the frame doesn't put it back.
    EXPECT_EQ(a.rect->AnchoredPosition(), (Vec2{7, 7}));
}

TEST_F(FittingColumnTest, LeavesAllAloneWhileItIsSwitchedOff) {
    PartOf(column, "box").rect->SetSize({50, 70});
    // Switched off before the frame that would have taken up the new size: the height stays at 100
    // instead of 120.
    column.rect->layout->SetEnabled(false);
    Frame();
    EXPECT_EQ(Height(), 100);
}

TEST_F(CanvasTest, GroupsInGroupsAreAsLargeAsTheirContent) {
    Object& outer = Build("<column size='400 600' spacing='20'>"
                          "<row name='a' spacing='10'><box size='30 40'/><box size='50 20'/></row>"
                          "<row name='b' size='0 70'><box name='x' size='30 40'/></row>"
                          "<row name='c' grow='1'><box size='30 40'/></row></column>");
    const auto sizeOf = [&](const char* name) { return PartOf(outer, name).rect->Size(); };
    EXPECT_EQ(sizeOf("a"), (Vec2{90, 40}));
    EXPECT_EQ(sizeOf("b"), (Vec2{30, 70}));
    // 600 less the rows of 40 and 70 and two gaps of 20. `grow` works along the column only, so
    // the width still comes from the content.
    EXPECT_EQ(sizeOf("c"), (Vec2{30, 450})) << "all that is left";
    PartOf(outer, "x").rect->SetSize({90, 40});
    Frame();
    // Only the width follows the content, as the height of 70 was given.
    EXPECT_EQ(sizeOf("b"), (Vec2{90, 70}));
}

TEST_F(CanvasTest, TextsTellTheirSize) {
    Object& outer = Build("<column size='300 0' fit='height' spacing='0' stretch='true'>"
                          "<text name='a' style='body wrapped' fit='height' text='one'/></column>");
    Text& text = PartOf(outer, "a").Need<Text>();
    // The height with one short word, which serves as the measure of a line below.
    const float line = outer.rect->Size().y;
    EXPECT_GT(line, 30);
    text.SetText("one two three four five six seven eight nine ten");
    Frame();
    const int lines = text.Layout().LineCount();
    EXPECT_GT(lines, 1);
    // A fifth of a line is allowed in all, which is too little to hide a line that is missing.
    EXPECT_NEAR(outer.rect->Size().y, line * float(lines), line * 0.2);
}

}
