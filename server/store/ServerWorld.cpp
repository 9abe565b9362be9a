#include "server/store/ServerWorld.h"

#include "engine/base/Clock.h"
#include "engine/base/SinceBoot.h"

namespace game::server {

double SteadyNow() {
    static const double atBoot = double(engine::Clock::WallSeconds()) - engine::SinceBoot();
    return atBoot + engine::SinceBoot();
}

}
