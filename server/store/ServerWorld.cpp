#include "server/store/ServerWorld.h"

#include "engine/base/Clock.h"
#include "engine/base/SinceBoot.h"

#include <cmath>

namespace game::server {

double DateOf(double steady, double clock) {
    constexpr double kMostApart = 60; // seconds, as long as nobody sets the clock
    return std::abs(clock - steady) < kMostApart ? steady : clock;
}

double SteadyNow() {
    static const double atBoot = double(engine::Clock::WallSeconds()) - engine::SinceBoot();
    return atBoot + engine::SinceBoot();
}

}
