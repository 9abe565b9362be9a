// Each window as the game has it, with sample data, for what holds for all of them:
//
//     TEST_F(AllWindows, HaveNoRawTexts) {
//         ForEach([](EWindow id) {
//             Open(id);
//             EXPECT_THAT(RawTexts(LookAtScreen()), IsEmpty());
//         });
//     }
#pragma once
#include "engine/assets/Assets.h"
#include "engine/base/TempFolder.h"
#include "game/boot/SampleGame.h"
#include "game/ui/framework/UIManager.h"

#include <gmock/gmock.h>

namespace game {

class AllWindows : public testing::Test {
protected:
    AllWindows();
    ~AllWindows() override;

    static void ForEach(const std::function<void(EWindow)>& look); // of those with a layout of their own
    static WindowBase& Open(EWindow id);     // with nothing else open. It has entered when this returns
    static void SetShape(engine::Vec2 size); // of the screen

    static constexpr engine::Vec2 kPhone{1080, 1920}, kWide{1920, 1080}; // each test begins with the first
    static constexpr engine::Vec2 kShapes[] = {kPhone, kWide, {480, 640}, {360, 800}};

    engine::TempFolder folder;
    const std::filesystem::path writableBefore = engine::Assets::WritableFolder();
    std::unique_ptr<SampleGame> game;
    std::vector<std::string> errors; // that were logged
};

}
