/*
 * Draws racks on a panel 100 wide and reads back where the markers stand, how large they are and
 * what number they bear. Draw turns spots of the grid into a PinSolution; pins that stand freely
 * are handed over by their real position instead. One panel serves a whole test, so later racks
 * meet the markers of earlier ones, which are used again.
 */
#include "game/play/battle/UIPinShapePanel.h"

#include "engine/base/Guard.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "engine/scene/World.h"
#include "game/core/util/Need.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace game;
using testing::ElementsAre;

namespace {

class UIPinShapePanelTest : public testing::Test {
protected:
    UIPinShapePanelTest() {
        Layout::SetSource([](std::string_view path) -> std::optional<std::string> {
            if (path == "Pin")
                return "<object><RectTransform/><object name='number'><Text/></object></object>";
            // Only the two layouts needed exist; the marker's name in the panel must match the
            // first.
            if (path != "Panel") return {};
            return "<object><RectTransform size='100'/><UIPinShapePanel marker='Pin' "
                   "pinInterval='20'/></object>";
        });
        panel = NeedNew("Panel", Canvas::Main().Owner()).Need<UIPinShapePanel>();
    }
    ~UIPinShapePanelTest() override {
        World::Quit();
        Layout::SetSource({});
    }

    // Where the pins are drawn, from the left; spots 26 to 34 are the widest row.
    std::vector<float> Draw(const std::vector<int>& spots) {
        PinSolution layout;
        for (int spot : spots) layout.datas.push_back({spot});
        panel->SetPointsPos(layout);
        std::vector<float> places;
        for (auto& pin : panel->Owner().Children())
            if (pin->IsActive()) places.push_back(std::round(pin->rect->AnchoredPosition().x));
        return places;
    }
    const Object& Marker(std::size_t pin) { return *panel->Owner().Children().at(pin); }

    Handle<UIPinShapePanel> panel;
};

TEST_F(UIPinShapePanelTest, FitsAnyRack) {
    EXPECT_THAT(Draw({29, 30, 31}), ElementsAre(-20, 0, 20)) << "a line has no height";
    EXPECT_THAT(Draw({26, 34}), ElementsAre(-50, 50)) << "as wide as the panel";
    // Eight steps of 20 would take 160, so all is drawn at 100 / 160 = 0.625.
    EXPECT_FLOAT_EQ(Marker(1).LocalScale().x, 0.625f) << "pins come closer and are smaller";
    EXPECT_THAT(Draw({30}), ElementsAre(0));
    EXPECT_THAT(Draw({28, 29, 30, 31}), ElementsAre(-30, -10, 10, 30)) << "not smaller than before";
    EXPECT_EQ(NeedChild(Marker(3), "number").Need<Text>().Shown(), "4");
}

TEST_F(UIPinShapePanelTest, NeedsAMarkerForEachPin) {
    Draw({28, 29, 30, 31});
    // From now on no new marker can be made. The four that exist would do for four pins, but not
    // for five.
    Layout::SetSource([](std::string_view) { return std::nullopt; });
    EXPECT_THROW(Draw({26, 27, 28, 29, 30}), Fault) << "there is none for the fifth";
}

TEST_F(UIPinShapePanelTest, ShowsPinsThatStandFreely) {
    Draw({26, 34}); // with smaller markers
    PinSolution line;
    for (float x : {-0.6f, 0.f, 0.6f}) line.datas.push_back({.realPos = {x, 0, 0}});
    panel->SetPointsPos(line);
    // The nearest pins, 0.6 apart, are drawn 20 apart, though the panel has room for more.
    EXPECT_FLOAT_EQ(Marker(2).rect->AnchoredPosition().x, 20) << "as close as on the grid at most";

    line.datas = {{.realPos = {0.6f, 0, 0}}, {.realPos = {6, 0, 0}}};
    panel->SetPointsPos(line);
    // With the origin the span runs from 0 to 6, its middle at 3, so this pin is 3 to the right of
    // it. The 5.4 between the pins become 20, and 3 become about 11.1.
    EXPECT_FLOAT_EQ(Marker(1).rect->AnchoredPosition().x, 3 * 20 / 5.4f) << "the origin is shown, too";
    EXPECT_EQ(Marker(1).LocalScale().x, 1) << "their numbers are as large as ever";
}

}
