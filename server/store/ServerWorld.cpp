#include "server/store/ServerWorld.h"

#include <chrono>

namespace game::server {

double SteadyNow() {
    using Seconds = std::chrono::duration<double>;
    const auto steady = [] { return Seconds(std::chrono::steady_clock::now().time_since_epoch()).count(); };
    static const double offset =
        Seconds(std::chrono::system_clock::now().time_since_epoch()).count() - steady();
    return offset + steady();
}

}
