// How often each address may do something: so many times at once, then again after some seconds each. All
// networks that one line may have get some times as much together.
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace game::server {

class Allowances {
public:
    Allowances(double atOnce, double secondsEach) : atOnce(atOnce), secondsEach(secondsEach) {}
    // False: not yet. An empty address, this machine, always may. With `who`, those who were refused and have
    // come back go before who asks for the first time.
    bool Take(std::string_view address, double now, std::string_view who = {});

private:
    struct Waiting {
        std::size_t who = 0; // a hash
        double since = 0, askedAt = 0;
        bool HasComeBack() const;
    };
    struct Allowance {
        double most = 0, left = most, since = 0;
        std::vector<Waiting> waiting = {}; // the first to come first
    };
    static bool IsTurnOf(std::size_t who, Allowance& mine, double now);
    double LeftOf(const Allowance& each, double now) const;
    bool TakeAt(const std::string& place, double most, double now, std::string_view who);

    const double atOnce, secondsEach;
    std::map<std::string, Allowance, std::less<>> all;
};

}
