#pragma once
#include <ctime>

namespace engine {

// Seconds on a clock that goes on while the device sleeps, whatever is done to its wall clock.
inline double SinceBoot() {
    std::timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

}
