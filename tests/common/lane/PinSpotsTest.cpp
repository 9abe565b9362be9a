/*
 * Checks the numbering of the 61 spots and how a layout refers to them by id.
 */
#include "common/lane/PinSpots.h"

#include <gtest/gtest.h>

using namespace game;
using engine::Vec3;

TEST(PinSpots, FormAHexagonAroundTheRack) {
    const std::vector<Vec3> spots = InitPinsPos(0.3f);
    ASSERT_EQ(spots.size(), 61u);
    // Rows hold 5, 6, 7, 8, 9, 8, 7, 6 and 5 spots, so the longest starts at 26. Rows are 0.3 * √3
    // / 2 apart, about 0.26, which puts the first 1.039 before the centre.
    const struct {
        std::size_t spot;
        Vec3 place;
    } cases[] = {{0, {-0.6f, 0, 9.660769f}}, // the first row's left end
                 {26, {-1.2f, 0, 10.7f}},    // that of the longest row
                 {30, {0, 0, 10.7f}},        // the centre
                 {60, {0.6f, 0, 11.73923f}}};
    for (const auto& [spot, place] : cases) EXPECT_LT((spots[spot] - place).Length(), 1e-5f) << spot;
}

TEST(PinSpots, ALayoutPlacesItsOwnPinsOnly) {
    const std::vector<Vec3> spots = InitPinsPos(0.3f);
    // Ids count from 0, so 61 is one past the last spot.
    const PinSolution layout{.datas = {{.id = 30}, {.id = 61}}};
    EXPECT_EQ(ParsePinPos(spots, layout, 0), spots[30]);
    EXPECT_FALSE(ParsePinPos(spots, layout, 1)) << "no such spot";
    EXPECT_FALSE(ParsePinPos(spots, layout, 2)) << "no such pin";
}
