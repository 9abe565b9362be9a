// How often each address may do something: so many times at once, then again after some seconds each.
#pragma once
#include <map>
#include <string>
#include <string_view>

namespace game::server {

class Allowances {
public:
    Allowances(double atOnce, double secondsEach) : atOnce(atOnce), secondsEach(secondsEach) {}
    bool Take(std::string_view address, double now); // false: not yet. An empty one, this machine, always may

private:
    struct Allowance {
        double left = 0, since = 0;
    };
    double LeftOf(const Allowance& each, double now) const;

    const double atOnce, secondsEach;
    std::map<std::string, Allowance, std::less<>> all;
};

}
