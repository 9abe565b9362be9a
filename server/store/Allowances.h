// How often something, such as a new account, may be done from each address: so many times at once, and then
// once more every few seconds. The addresses of a line (see Networks.h) share a larger allowance.
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace game::server {

class Allowances {
public:
    Allowances(double atOnce, double secondsEach) : atOnce(atOnce), secondsEach(secondsEach) {}
    // Whether it may be done now, which then counts. An empty address is this machine's, and always may.
    // `now`: by ServerWorld::now, which never jumps.
    // `who` tells apart those at an address: somebody who was refused and asks again goes before others who
    // ask for the first time.
    bool Take(std::string_view address, double now, std::string_view who = {});

private:
    struct Waiting {
        std::size_t who = 0; // a hash
        double since = 0, askedAt = 0;
        // After a second at least: a request that arrives twice hasn't waited.
        bool HasComeBack() const { return askedAt >= since + 1; }
    };
    struct Allowance {
        double most = 0, left = most, since = 0; // `left` was counted at the time `since`
        std::vector<Waiting> waiting = {};       // who was refused; the first to come first
    };
    static bool QueueUp(std::size_t who, Allowance& mine, double now);
    double LeftOf(const Allowance& each, double now) const;
    bool TakeAt(const std::string& place, double most, double now, std::string_view who);

    const double atOnce, secondsEach;
    std::map<std::string, Allowance, std::less<>> all; // by address, and by line
};

}
