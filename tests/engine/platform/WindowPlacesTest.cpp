/*
 * Checks where WindowPlaces puts a window: at a default place when nothing usable is kept, else
 * where it was last kept for the same set of screens. Keep and On each work through a new object,
 * so the file alone carries a place from one to the other.
 */
#include "engine/platform/WindowPlaces.h"

#include "engine/base/Files.h"
#include "engine/base/TempFolder.h"

#include <gtest/gtest.h>

namespace engine {

namespace {

using Place = Window::Place;
using Screens = WindowPlaces::Screens;

TEST(WindowPlaces, FillMostOfAnyScreen) {
    constexpr int kFrameHeight = 36;
    // The height is 0.92 of the screen's and the width 9/16 of that: 2160 gives 1987 and 1118. The
    // last screen is too narrow, so its width of 480 decides and the height is 480 * 16 / 9 = 853.
    const struct {
        Window::Area screen;
        int width, height; // of the window
    } cases[] = {{{0, 0, 3840, 2160}, 1118, 1987},
                 {{0, 27, 1920, 1053}, 545, 969},
                 {{0, 0, 1366, 728}, 377, 670},
                 {{0, 26, 800, 454}, 235, 418},
                 {{100, 0, 480, 2000}, 480, 853}};
    const Window::Area other{-1920, 0, 1920, 1080}; // beside it
    for (const auto& [screen, width, height] : cases) {
        const int x = screen.x + (screen.width - width) / 2;
        const int y = screen.y + (screen.height - height - kFrameHeight) / 2;
        EXPECT_EQ(WindowPlaces({}).On({screen, other}), (Place{x, y, width, height}));
    }
}

// A computer that stands at a desk with three screens, or is taken along.
class KeptPlacesTest : public testing::Test {
protected:
    // Each time as after another start.
    Place On(const Screens& screens) const { return WindowPlaces(file).On(screens); }
    void Keep(const Screens& screens, const Place& place) const { WindowPlaces(file).Keep(screens, place); }

    const Screens desk{{0, 0, 1920, 1080}, {1920, 0, 3840, 2160}, {5760, 0, 800, 480}};
    const Screens lap{{0, 0, 1366, 768}};
    const Place atDesk{4000, 300, 900, 1600}, onLap{10, 20, 300, 500};
    // Stands before the path, which is made from it.
    const TempFolder folder;
    const std::filesystem::path file = folder / "window.json";
};

TEST_F(KeptPlacesTest, ComeBackWithTheirScreens) {
    Keep(desk, atDesk);
    EXPECT_EQ(On(desk), atDesk);
    Keep(lap, onLap);
    EXPECT_EQ(On(desk), atDesk);
    EXPECT_EQ(On(lap), onLap);
}

TEST_F(KeptPlacesTest, AreFittedToNewScreens) {
    Keep(desk, atDesk);
    const int width = 397, height = 707; // the same shape
    const int sidesOfTheFrame = 16;
    // 0.92 * 768 = 706.56 and 9/16 of that is 397.44, hence 397 by 707. The window ends at the
    // right edge, less the frame: x = 953.
    EXPECT_EQ(On(lap), (Place{1366 - width - sidesOfTheFrame, 0, width, height}));
}

TEST_F(KeptPlacesTest, StayInSight) {
    Keep(lap, onLap);
    Keep(lap, {1342, 20, 300, 500});
    EXPECT_EQ(On(lap), onLap) << "only 24 pixels would be seen";
    // Writes past Keep, so On itself must refuse a place out of sight.
    WriteFile(file, R"([{"screens": [{"x": 0, "y": 0, "width": 1366, "height": 768}],
                         "place": {"x": 1342, "y": 20, "width": 300, "height": 500}}])");
    EXPECT_EQ(On(lap), WindowPlaces({}).On(lap)) << "as if none had been kept";
}

TEST_F(KeptPlacesTest, AreForgottenWithADamagedFile) {
    WriteFile(file, "[{\"place\":{\"width\":0}}, 7");
    EXPECT_EQ(On(lap), WindowPlaces({}).On(lap));
}

}

}
