#pragma once
#include "engine/base/Clock.h"

namespace game {

// Seconds left as a server told them, running down on the real-time clock. None are left before it has.
class Countdown {
public:
    Countdown() = default;
    explicit Countdown(double seconds) : end(engine::Clock::RealTime() + seconds) {}
    double Left() const { return end - engine::Clock::RealTime(); } // below 0 afterwards
    bool IsOver() const { return Left() <= 0; }
    void Extend(double seconds) { end += seconds; }

private:
    double end = 0;
};

}
