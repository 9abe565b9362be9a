#include "engine/base/Clock.h"

#include <gtest/gtest.h>

namespace engine {

TEST(Clock, NeverGoesBack) {
    Clock::SetStepped(true);
    Clock::Advance(100);
    const double before = Clock::RealTime();
    Clock::SetStepped(false);
    EXPECT_GE(Clock::RealTime(), before);
}

}
