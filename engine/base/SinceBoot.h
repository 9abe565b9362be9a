#pragma once
#include <ctime>

namespace engine {

// Seconds of a clock that also runs while the device sleeps, and ignores changes of its time and date.
inline double SinceBoot() {
    std::timespec now{};
    clock_gettime(CLOCK_BOOTTIME, &now);
    return double(now.tv_sec) + double(now.tv_nsec) / 1e9;
}

}
