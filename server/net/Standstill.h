// How long a server has stood still so far: stopped, in a machine that slept, or busy with one thing. Nobody
// could play meanwhile.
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
        constexpr double kLongestStep = 1;
        return before + std::max(0., clock() - steppedAt - kLongestStep);
    }

private:
    const std::function<double()> clock;
    double steppedAt, before = 0;
};

}
