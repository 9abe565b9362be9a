// Long lists make only the rows in sight, and use them again.
#include "game/ui/framework/widgets/ListView.h"

#include "WindowTest.h"

using namespace engine;

namespace game {

// Builds lists in a view 1000 high and checks which rows get a cell, where they lie and what a
// touch on them does. A test sets the layouts and kinds of rows first, then calls Show with a
// count, on which the list fills the cells it needs. CellOf throws for a row without a cell, so a
// wrong expectation ends the test instead of reading a null.
class ListViewTest : public WindowTest {
protected:
    static constexpr float kHeight = 1000;
    ListView& BuildList(const std::string& attributes = "") {
        Object& built = Build("<box><list name='list' size='600 1000' " + attributes + "/></box>");
        return NeedChild(built, "list").Need<ListView>();
    }
    static Object& CellOf(const ListView& list, int row) {
        if (Object* cell = list.Cell(row)) return *cell;
        throw Fault(Concat("row ", row, " isn't in sight"));
    }
};

// Every tenth row is a head, twice as high as the others.
class ListWithHeadsTest : public ListViewTest {
protected:
    ListWithHeadsTest() {
        SetLayouts([](std::string_view path) {
            return path == "Head" ? "<box size='600 190'/>" : "<box size='600 90'/>";
        });
        const auto fill = [this](Object& cell, int row) {
            filled++;
            cell.name = std::to_string(row);
        };
        list.AddKind<Object>("Head", fill);
        list.AddKind<Object>("Row", fill);
        // The number is the place of the kind in the order of the AddKind calls above, so swapping
        // those calls would swap the heights.
        list.kindOf = [](int row) { return row % 10 == 0 ? 0 : 1; };
    }
    std::string MadeRows() const { // "0-8", or nothing
        std::vector<int> rows;
        for (int row = 0; row < list.Count(); row++)
            if (list.Cell(row)) rows.push_back(row);
        return rows.empty() ? "" : Concat(rows.front(), "-", rows.back());
    }
    float TopOf(int row) const { // from the list's upper edge
        // Local y grows upwards from the middle of the list, and a cell's position is its upper
        // edge: y 490 gives 500 - 490 = 10.
        return kHeight / 2 - list.Owner().ToLocal(CellOf(list, row).Position()).y;
    }
    ListView& list = BuildList("spacing='10'");
    int filled = 0; // rows so far
};

TEST_F(ListWithHeadsTest, OnlyRowsInSightAreMade) {
    list.Show(1000);
    // The head takes 190 and 10 of spacing, the other rows 100 each, so row 8 still fits and row 9
    // would start at 1000 or lower.
    EXPECT_EQ(MadeRows(), "0-8");
    EXPECT_LE(filled, 10);
    list.JumpTo(500);
    EXPECT_EQ(MadeRows(), "500-508");
    list.Show(400, ListView::Place::Kept);
    EXPECT_TRUE(list.Cell(399)) << "the end of a shorter list";
    EXPECT_LT(NeedDeep(list.Owner(), "content").Children().size(), 16u) << "used again";
    list.Show(0);
    EXPECT_EQ(MadeRows(), "");
}

TEST_F(ListWithHeadsTest, RowsStayInTheirPlacesAndMayGrow) {
    list.Show(1000);
    list.JumpTo(500);
    EXPECT_NEAR(TopOf(500), 10, 1);
    Frames(3);
    EXPECT_NEAR(TopOf(500), 10, 1);
    CellOf(list, 500).rect->SetSize({600, 290});
    Frames(2);
    // Row 500 starts at 10, is now 290 high and has 10 of spacing behind it: 10 + 290 + 10 = 310.
    EXPECT_NEAR(TopOf(501), 310, 1);
}

TEST_F(ListViewTest, HighRowsAreNotMadeInVain) {
    ListView& list = BuildList();
    SetLayouts([](std::string_view) { return "<box size='600 400'/>"; });
    int filled = 0;
    list.AddKind<Object>("Row", [&](Object&, int) { filled++; });
    list.Show(100);
    // Rows start at 0, 400 and 800; a fourth would start at 1200, out of sight.
    EXPECT_EQ(filled, 3);
}

TEST_F(ListViewTest, AFingerOnARowMeansWhatStoodThere) {
    ListView& list = BuildList();
    SetLayouts([](std::string_view) { return "<button size='600 200' text='-'/>"; });
    std::vector<std::string> names{"Ann", "Ben", "Cleo"};
    std::string greeted;
    list.AddKind<Button>("Row", [&](Button& button, int row) {
        NeedInside<engine::Text>(button.Owner()).SetText(names.at(std::size_t(row)));
        // A cell is filled more than once, so the former handler has to go, or one click would
        // greet twice.
        button.clicked.Clear();
        button.clicked.Connect(&button, [&, row] { greeted += names.at(std::size_t(row)) + " "; });
    });
    list.Show(int(names.size()));
    Frames(1);
    const Vec2 place = Canvas::Main().ToScreen(CellOf(list, 0).ToWorld({0, -100, 0}));
    const auto touchWhile = [&](const std::function<void()>& change) {
        Input::Press(0, place);
        Frames(1);
        change();
        list.Show(int(names.size()), ListView::Place::Kept);
        Frames(1);
        Input::Release(0, place);
        Frames(30);
    };
    // The finger goes down on Ann and comes up on Ben, who has moved into row 0, so nobody is
    // greeted.
    touchWhile([&] { names.erase(names.begin()); });
    EXPECT_EQ(greeted, "") << "Ann has gone";
    touchWhile([&] { names.pop_back(); });
    EXPECT_EQ(greeted, "Ben ") << "a row that stays hears it";
}

}
