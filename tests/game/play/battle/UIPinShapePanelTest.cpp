#include "game/play/battle/UIPinShapePanel.h"

#include "engine/base/Guard.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Text.h"
#include "engine/scene/Layout.h"
#include "engine/scene/World.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace game;

TEST(UIPinShapePanel, FitsAnyRack) {
    Layout::SetSource([](std::string_view path) -> std::optional<std::string> {
        if (path == "Panel")
            return "<object><RectTransform size='100'/><UIPinShapePanel marker='Pin' "
                   "pinInterval='20'/></object>";
        if (path == "Pin") return "<object><RectTransform/><object name='number'><Text/></object></object>";
        return {};
    });
    auto& panel = Instantiate("Panel", &Canvas::Main().Owner())->Need<UIPinShapePanel>();
    // Where the pins are drawn; spots 26 to 34 are the widest row.
    const auto draw = [&](std::vector<int> spots) {
        PinSolution layout;
        for (int spot : spots) layout.datas.push_back({spot});
        panel.SetPointsPos(layout);
        std::vector<float> places;
        for (auto& pin : panel.Owner().Children())
            if (pin->IsActive()) places.push_back(std::round(pin->rect->AnchoredPosition().x));
        return places;
    };
    using testing::ElementsAre;
    EXPECT_THAT(draw({29, 30, 31}), ElementsAre(-20, 0, 20)) << "a line has no height";
    EXPECT_THAT(draw({26, 34}), ElementsAre(-50, 50)) << "as wide as the panel";
    const Object& last = *panel.Owner().Children()[1];
    EXPECT_FLOAT_EQ(last.LocalScale().x, 0.625f) << "pins come closer and are smaller";
    EXPECT_THAT(draw({30}), ElementsAre(0));
    EXPECT_THAT(draw({28, 29, 30, 31}), ElementsAre(-30, -10, 10, 30)) << "not smaller than before";
    EXPECT_EQ(panel.Owner().Children()[3]->Find("number")->Need<engine::Text>().Shown(), "4");
    Layout::SetSource([](std::string_view) { return std::nullopt; });
    EXPECT_THROW(draw({26, 27, 28, 29, 30}), Fault) << "there is no marker for the fifth";
    // Pins that stand freely, in a line: as close as on the grid at most.
    PinSolution line;
    for (float x : {-0.6f, 0.f, 0.6f}) line.datas.push_back({.realPos = {x, 0, 0}});
    panel.SetPointsPos(line);
    EXPECT_FLOAT_EQ(panel.Owner().Children()[2]->rect->AnchoredPosition().x, 20);
    // Where they count from is in the picture, and their numbers are as large as ever.
    line.datas = {{.realPos = {0.6f, 0, 0}}, {.realPos = {6, 0, 0}}};
    panel.SetPointsPos(line);
    EXPECT_FLOAT_EQ(last.rect->AnchoredPosition().x, 3 * 20 / 5.4f);
    EXPECT_EQ(last.LocalScale().x, 1);
    World::Quit();
    Layout::SetSource({});
}
