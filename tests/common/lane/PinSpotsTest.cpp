#include "common/lane/PinSpots.h"

#include <gtest/gtest.h>

using namespace game;
using engine::Vec3;

TEST(PinSpots, FormAHexagonAroundTheRack) {
    const std::vector<Vec3> spots = InitPinsPos(0.3f);
    ASSERT_EQ(spots.size(), 61u);
    for (auto [spot, place] : {std::pair{0, Vec3{-0.6f, 0, 9.660769f}},
                               {26, {-1.2f, 0, 10.7f}},
                               {30, {0, 0, 10.7f}},
                               {60, {0.6f, 0, 11.73923f}}})
        EXPECT_LT((spots[spot] - place).Length(), 1e-5f) << spot;
}

TEST(PinSpots, ALayoutPlacesItsOwnPinsOnly) {
    const std::vector<Vec3> spots = InitPinsPos(0.3f);
    const PinSolution layout{.datas = {{.id = 30}, {.id = 61}}};
    EXPECT_EQ(ParsePinPos(spots, layout, 0), spots[30]);
    EXPECT_FALSE(ParsePinPos(spots, layout, 1)) << "no such spot";
    EXPECT_FALSE(ParsePinPos(spots, layout, 2)) << "no such pin";
}
