// The strip of racks that runs past while an opponent is searched, and stops at the match's own.
#include "game/play/battle/ScrollViewShape.h"

#include "common/tables/MatchTables.h"
#include "engine/assets/Assets.h"
#include "engine/base/TempFolder.h"
#include "engine/canvas/Canvas.h"
#include "engine/scene/Layout.h"
#include "engine/scene/World.h"
#include "game/boot/SampleGame.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"

#include <gmock/gmock.h>

using namespace engine;
using namespace game;
using testing::ElementsAre;

namespace {

class ScrollViewShapeTest : public testing::Test {
protected:
    ScrollViewShapeTest() {
        Assets::SetFolders({}, folder.path);
        game.emplace();
        Player().SetEloScore(0); // on the first lane
        Layout::SetSource([](std::string_view path) {
            if (path == "Strip")
                return "<object><RectTransform size='100'/><ScrollViewShape interval='10'/></object>";
            if (path == "Cell/PinShape")
                return "<object><RectTransform anchor='top'/><UIPinShapePanel marker='Cell/Pin'/></object>";
            return "<object><RectTransform/></object>";
        });
    }
    ~ScrollViewShapeTest() override {
        World::Quit();
        game.reset();
        Layout::SetSource({});
        Assets::SetFolders({}, writableBefore);
    }

    const std::filesystem::path writableBefore = Assets::WritableFolder();
    TempFolder folder;
    std::optional<SampleGame> game;
};

// In 0.2 s the strip moves up by 5, half of its interval. What leaves at the top comes again from below.
TEST_F(ScrollViewShapeTest, RunsPastAndStopsAtTheMatchsRack) {
    auto& strip = NeedNew("Strip", Canvas::Main().Owner()).Need<ScrollViewShape>();
    const auto places = [&] {
        std::vector<float> down;
        for (auto& cell : strip.Owner().Children())
            down.push_back(std::round(-cell->rect->AnchoredPosition().y));
        return down;
    };
    // Their ids. The tables go with `game`, and so does the change.
    auto& racks = const_cast<SceneConfigData&>(RowOf<SceneConfigData>(0)).pinShape;
    ScrollViewShape::SetPinShape(strip.Owner(), 0);
    EXPECT_EQ(strip.Owner().Children().size(), racks.size());

    racks = {4, 5, 6};
    strip.SetPinAnim();
    EXPECT_THAT(places(), ElementsAre(0, 10, 20));
    World::RunFrame(0.2f, false);
    EXPECT_THAT(places(), ElementsAre(-5, 5, 15));
    for (int i = 0; i < 2; i++) World::RunFrame(0.2f, false);
    EXPECT_THAT(places(), ElementsAre(15, -5, 5));
    strip.SetSinglePinShape(4);
    for (int i = 0; i < 5; i++) World::RunFrame(0.1f, false);
    EXPECT_THAT(places(), ElementsAre(0, 10, 20));

    strip.SetSinglePinShape(1); // a bet may be on another lane: this one comes after the others
    for (int i = 0; i < 5; i++) World::RunFrame(0.1f, false);
    EXPECT_THAT(places(), ElementsAre(10, 20, 30, 0));
}

}
