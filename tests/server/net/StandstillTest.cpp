#include "server/net/Standstill.h"

#include <gtest/gtest.h>

using namespace game::server;

TEST(StandstillTest, IsWhatLiesBetweenTwoSteps) {
    double now = 100;
    Standstill standstill([&] { return now; });
    const auto run = [&](double seconds) {
        for (; seconds > 0; seconds -= 0.25) {
            now += 0.25;
            standstill.Step();
        }
    };
    run(60);
    EXPECT_EQ(standstill.Seconds(), 0);
    for (int i = 1; i <= 2; i++) {
        now += 31;
        EXPECT_EQ(standstill.Seconds(), 30 * i) << "also before the next step";
        standstill.Step();
        run(60);
        EXPECT_EQ(standstill.Seconds(), 30 * i);
    }
}
