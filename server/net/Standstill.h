// Counts how long a server has stood still so far: it was stopped, its machine slept, or one thing took very
// long. Nobody could play meanwhile, so that the clock of matches leaves this time out.
#pragma once
#include <algorithm>
#include <functional>

namespace game::server {

class Standstill {
public:
    explicit Standstill(std::function<double()> clock) : clock(std::move(clock)), steppedAt(this->clock()) {}

    void Step() { // call it several times a second
        before = Seconds();
        steppedAt = clock();
    }
    double Seconds() const {
        constexpr double kLongestStep = 1; // whatever takes longer is a standstill
        return before + std::max(0., clock() - steppedAt - kLongestStep);
    }

private:
    const std::function<double()> clock; // seconds
    double steppedAt;
    double before = 0; // seconds until the last step
};

}
