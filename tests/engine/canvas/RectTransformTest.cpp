#include "CanvasTest.h"

#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/canvas/LayoutGroup.h"
#include "engine/canvas/Text.h"

using namespace engine;

std::string CanvasTest::ReadTheme() {
    return ReadFile(Assets::PackageFolder() / "layouts/theme.xml").value_or("<theme/>");
}

TEST_F(CanvasTest, KeepsItsDesignInSightOnEveryScreen) {
    struct {
        int width, height;
        Vec2 size;
        float scale;
    } cases[] = {
        {1080, 1920, {1080, 1920}, 1}, {540, 1200, {1080, 2400}, 0.5f}, {1920, 960, {3840, 1920}, 0.5f}};
    for (auto& [width, height, size, scale] : cases) {
        Screen::SetSize(width, height);
        Frame();
        EXPECT_EQ(root->rect->Size(), size);
        EXPECT_EQ(Canvas::Main().Scale(), scale);
        Vec3 corner = Canvas::Main().FromScreen({0, float(height)});
        EXPECT_NEAR(corner.y, size.y / 2 / Canvas::kUnitsPerWorld, 1e-5);
        EXPECT_NEAR(Canvas::Main().ToScreen(corner).y, float(height), 1e-3);
    }
}

TEST_F(CanvasTest, AnchorsHoldRectangles) {
    struct {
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
    for (auto& [attributes, place] : cases) {
        Object& outer = Build(std::string("<box size='400 200'><box name='a' ") + attributes + "/></box>");
        EXPECT_EQ(PlaceOf(*outer.Find("a")), place) << attributes;
    }
}

TEST_F(CanvasTest, FollowsItsParentAndItsObject) {
    Object& outer = Build("<box size='400 200'><box name='a' anchor='top-right' size='50' position='-10 -10'>"
                          "<box name='b' anchor='fill'/></box></box>");
    RectTransform& a = *outer.Find("a")->rect;
    outer.rect->SetSize({600, 300});
    EXPECT_EQ(PlaceOf(a.Owner()), (Rect{540, 240, 50, 50}));
    EXPECT_EQ(a.AnchoredPosition(), (Vec2{-10, -10}));
    a.SetSize({80, 80});
    EXPECT_EQ(outer.Find("a/b")->rect->Size(), (Vec2{80, 80}));
    a.Owner().SetLocalPosition({0, 0, 0}); // by a tween, say
    EXPECT_EQ(a.AnchoredPosition(), (Vec2{-300, -150}));

    // Another parent: with its place on the screen, or with its place in the parent.
    Object& other = Build("<box size='100 100' position='300 0'/>");
    Vec3 before = a.Owner().Position();
    a.Owner().SetParent(&other);
    EXPECT_NEAR(a.Owner().Position().x, before.x, 1e-5);
    a.SetAnchoredPosition({-10, -10});
    a.Owner().SetParent(&outer, false);
    EXPECT_EQ(PlaceOf(a.Owner()), (Rect{510, 210, 80, 80}));
}

TEST_F(CanvasTest, GroupsArrangeTheirChildren) {
    struct {
        const char *group, *children;
        std::vector<Rect> places;
    } cases[] = {
        {"<row size='400 100' spacing='10' padding='0 20'>",
         "<box size='50'/><box size='60 30'/>",
         {{20, 25, 50, 50}, {80, 35, 60, 30}}},
        {"<row size='400 100' spacing='10' align='center'>",
         "<box size='50'/><box size='40'/>",
         {{150, 25, 50, 50}, {210, 30, 40, 40}}},
        {"<row size='400 100' stretch='true'>",
         "<box size='50'/><box grow='1'/><box grow='1'/>",
         {{0, 0, 50, 100}, {74, 0, 151, 100}, {249, 0, 151, 100}}},
        {"<row size='100 50' spacing='0'>",
         "<box size='40 50'/><row fit='both'><box size='80 50'/></row>",
         {{0, 0, 40, 50}, {40, 0, 60, 50}}}, // what fits its content makes room
        {"<column size='100 400' spacing='10'>",
         "<box size='50'/><box active='false' size='50'/><box floating='true'/><box size='20'/>",
         {{25, 350, 50, 50}, {25, 175, 50, 50}, {50, 200, 0, 0}, {40, 320, 20, 20}}},
        {"<grid size='320 400' cellSize='100 50' spacing='10 20'>",
         "<box/><box/><box/><box/>",
         {{0, 350, 100, 50}, {110, 350, 100, 50}, {220, 350, 100, 50}, {0, 280, 100, 50}}},
        {"<grid columns='1' size='100 400' cellSize='100 50' spacing='0'>",
         "<box/><box/>",
         {{0, 350, 100, 50}, {0, 300, 100, 50}}},
    };
    for (auto& [group, children, places] : cases) {
        std::string tag = std::string(group).substr(1, std::string(group).find(' ') - 1);
        Object& outer = Build(std::string(group) + children + "</" + tag + ">");
        for (std::size_t i = 0; i < places.size(); i++) {
            Object& child = *outer.Children()[i];
            EXPECT_TRUE(!child.IsActive() || PlaceOf(child) == places[i])
                << group << i << ": " << testing::PrintToString(PlaceOf(child));
        }
    }
}

TEST_F(CanvasTest, GroupsFitAndRunOnlyWhenNeeded) {
    Object& outer = Build("<column fit='height' size='200 0' spacing='10' padding='5'>"
                          "<box size='50'/><row name='row' fit='both' spacing='10'><box name='a' size='30'/>"
                          "<box size='20'/></row></column>");
    Object &row = *outer.Find("row"), &a = *row.Find("a");
    EXPECT_EQ(outer.rect->Size().y, 100);
    EXPECT_EQ(row.rect->Size(), (Vec2{60, 30}));

    a.rect->SetAnchoredPosition({7, 7});
    Frame();
    EXPECT_EQ(a.rect->AnchoredPosition(), (Vec2{7, 7})) << "moved by hand";
    a.rect->SetSize({30, 60});
    EXPECT_EQ(outer.rect->Size().y, 100);
    outer.rect->Rebuild();
    EXPECT_EQ(outer.rect->Size().y, 130) << "at once";
    Destroy(a);
    Frame();
    EXPECT_EQ(outer.rect->Size().y, 90);
    row.SetActive(false);
    Frame();
    EXPECT_EQ(outer.rect->Size().y, 60);
    outer.Children()[0]->rect->SetSize({50, 70});
    outer.rect->layout->SetEnabled(false);
    Frame();
    EXPECT_EQ(outer.rect->Size().y, 60) << "switched off";
}

TEST_F(CanvasTest, GroupsInGroupsAreAsLargeAsTheirContent) {
    Object& outer = Build("<column size='400 600'><row name='a'><box size='30 40'/><box size='50 20'/></row>"
                          "<row name='b' size='0 70'><box name='x' size='30 40'/></row>"
                          "<row name='c' grow='1'><box size='30 40'/></row></column>");
    const float spacing = outer.rect->layout->spacing.y;
    auto sizeOf = [&](const char* name) { return outer.Find(name)->rect->Size(); };
    const float between = outer.Find("a")->rect->layout->spacing.x;
    EXPECT_EQ(sizeOf("a"), (Vec2{80 + between, 40}));
    EXPECT_EQ(sizeOf("b"), (Vec2{30, 70}));
    EXPECT_EQ(sizeOf("c"), (Vec2{30, 490 - 2 * spacing}));
    outer.FindDeep("x")->rect->SetSize({90, 40});
    Frame();
    EXPECT_EQ(sizeOf("b"), (Vec2{90, 70}));
}

TEST_F(CanvasTest, TextsTellTheirSize) {
    Object& outer = Build("<column size='300 0' fit='height' spacing='0' stretch='true'>"
                          "<text name='a' style='body wrapped' fit='height' text='one'/></column>");
    Text& text = outer.Find("a")->Need<Text>();
    float line = outer.rect->Size().y;
    EXPECT_GT(line, 30);
    text.SetText("one two three four five six seven eight nine ten");
    Frame();
    EXPECT_NEAR(outer.rect->Size().y, line * float(text.Layout().LineCount()), line * 0.2);
    EXPECT_GT(text.Layout().LineCount(), 1);
}
