#pragma once
#include "engine/base/Clock.h"

namespace game {

// A time that a server has told as seconds left. It runs down on the real-time clock. Until the server has
// told it, nothing is left.
class Countdown {
public:
    Countdown() = default;
    explicit Countdown(double seconds) : end(engine::Clock::RealTime() + seconds) {}
    double Left() const { return end - engine::Clock::RealTime(); } // in seconds; below 0 once it is over
    bool IsOver() const { return Left() <= 0; }
    void Extend(double seconds) { end += seconds; }

private:
    double end = 0; // on the real-time clock
};

}
