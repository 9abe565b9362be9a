#include "engine/base/Clock.h"

#include <gtest/gtest.h>

namespace engine {

TEST(Clock, NeverGoesBack) {
    Clock::SetStepped(true);
    Clock::Advance(100); // ahead of the device's clock, which it follows afterwards
    const double before = Clock::RealTime();
    Clock::SetStepped(false);
    EXPECT_GE(Clock::RealTime(), before);
}

}
