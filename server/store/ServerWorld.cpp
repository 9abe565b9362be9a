#include "server/store/ServerWorld.h"

#include "engine/base/Clock.h"
#include "engine/base/SinceBoot.h"

#include <cmath>

namespace game::server {

double DateOf(double steady, double clock) {
    constexpr double kIsSet = 60; // seconds
    return std::abs(clock - steady) < kIsSet ? steady : clock;
}

double SteadyNow() {
    static const double atBoot = double(engine::Clock::WallSeconds()) - engine::SinceBoot();
    return atBoot + engine::SinceBoot();
}

}
