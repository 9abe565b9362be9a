#include "engine/platform/Offscreen.h"

#include <gtest/gtest.h>

using engine::Offscreen;

TEST(Offscreen, ReadsTheSizeOfAPicture) {
    const auto size = Offscreen::ParseSize("1600x900");
    ASSERT_TRUE(size);
    EXPECT_EQ(std::pair(size->width, size->height), std::pair(1600, 900));
    for (const char* wrong : {"", "1600", "x900", "1600x", "0x900", "1600x-1", "9000x900", "16x9x3"})
        EXPECT_FALSE(Offscreen::ParseSize(wrong)) << wrong;
}
