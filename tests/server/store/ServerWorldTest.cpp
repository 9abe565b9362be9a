#include "server/store/ServerWorld.h"

#include <gtest/gtest.h>

namespace game::server {

// A machine without a battery knows the date once it has found its network.
TEST(ServerWorld, LetsDaysFollowAClockThatWasSet) {
    constexpr double kNow = 1.8e9, kMonth = 30 * 24 * 3600;
    EXPECT_EQ(DateOf(kNow, kNow + 2), kNow) << "small steps would only disturb";
    EXPECT_EQ(DateOf(kNow, kNow + kMonth), kNow + kMonth);
    EXPECT_EQ(DateOf(kNow, kNow - kMonth), kNow - kMonth);
}

}
