/*
 * Checks that Offscreen::ParseSize splits text like "1600x900" and gives nothing for missing or
 * surplus parts, zero, negative numbers or a width of 9000.
 */
#include "engine/platform/Offscreen.h"

#include <gtest/gtest.h>

using engine::Offscreen;

TEST(Offscreen, ReadsTheSizeOfAPicture) {
    const auto size = Offscreen::ParseSize("1600x900");
    ASSERT_TRUE(size);
    EXPECT_EQ(size->width, 1600);
    EXPECT_EQ(size->height, 900);
}

TEST(Offscreen, RefusesWhatIsNoSize) {
    for (const char* wrong : {"", "1600", "x900", "1600x", "0x900", "1600x-1", "9000x900", "16x9x3"})
        EXPECT_FALSE(Offscreen::ParseSize(wrong)) << wrong;
}
