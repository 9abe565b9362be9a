#pragma once
#include <ctime>

namespace engine {

// Seconds of a clock that also runs while the device sleeps, and that no change of time and date affects.
inline double SinceBoot() {
    std::timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

}
