#include "engine/platform/WindowPlaces.h"

#include "engine/base/Files.h"
#include "engine/base/TempFolder.h"

#include <gtest/gtest.h>

namespace engine {

namespace {

using Place = Window::Place;
using Screens = WindowPlaces::Screens;

TEST(WindowPlaces, FillMostOfAnyScreen) {
    constexpr int kFrame = 36;
    const struct {
        Window::Area screen;
        int width, height;
    } cases[] = {{{0, 0, 3840, 2160}, 1118, 1987},
                 {{0, 27, 1920, 1053}, 545, 969},
                 {{0, 0, 1366, 728}, 377, 670},
                 {{0, 26, 800, 454}, 235, 418},
                 {{100, 0, 480, 2000}, 480, 853}};
    for (const auto& [screen, width, height] : cases) {
        const Place place = WindowPlaces({}).On({screen, {-1920, 0, 1920, 1080}});
        EXPECT_EQ(std::pair(place.width, place.height), std::pair(width, height));
        EXPECT_EQ(place.x - screen.x, (screen.width - width) / 2);
        EXPECT_EQ(place.y - screen.y, (screen.height - height - kFrame) / 2) << "its frame needs room too";
    }
}

TEST(WindowPlaces, ComeBackWithTheirScreens) {
    const TempFolder folder;
    const Screens desk{{0, 0, 1920, 1080}, {1920, 0, 3840, 2160}, {5760, 0, 800, 480}},
        lap{{0, 0, 1366, 768}};
    const Place atDesk{4000, 300, 900, 1600}, onLap{10, 20, 300, 500};
    WindowPlaces(folder / "window.json").Keep(desk, atDesk);
    EXPECT_EQ(WindowPlaces(folder / "window.json").On(desk), atDesk);
    const Place fitting = WindowPlaces(folder / "window.json").On(lap);
    EXPECT_EQ(fitting, (Place{1366 - 397 - 16, 0, 397, 707}))
        << "the same shape, and in sight with its frame";
    WindowPlaces(folder / "window.json").Keep(lap, onLap);
    EXPECT_EQ(WindowPlaces(folder / "window.json").On(desk), atDesk);
    EXPECT_EQ(WindowPlaces(folder / "window.json").On(lap), onLap);
    WindowPlaces(folder / "window.json").Keep(lap, {1342, 20, 300, 500});
    EXPECT_EQ(WindowPlaces(folder / "window.json").On(lap), onLap) << "24 pixels can be seen";

    WriteFile(folder / "window.json", R"([{"screens": [{"x": 0, "y": 0, "width": 1366, "height": 768}],
                                           "place": {"x": 1342, "y": 20, "width": 300, "height": 500}}])");
    EXPECT_EQ(WindowPlaces(folder / "window.json").On(lap), WindowPlaces({}).On(lap)) << "out of sight";

    WriteFile(folder / "window.json", "[{\"place\":{\"width\":0}}, 7");
    EXPECT_EQ(WindowPlaces(folder / "window.json").On(lap), WindowPlaces({}).On(lap)) << "a damaged file";
}

}

}
