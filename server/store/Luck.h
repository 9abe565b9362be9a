// The random numbers for all that the server draws: prizes, who begins a match, secrets. Nobody can foretell
// the next number from those before it.
#pragma once
#include <cstdint>
#include <limits>
#include <optional>
#include <random>

namespace game::server {

class Luck { // can be used like a generator of <random>
public:
    using result_type = std::uint64_t;

    // With a seed, the numbers are the same each time, and can be foretold. Only tests and tools give one.
    explicit Luck(std::optional<std::uint64_t> seed = {});

    result_type operator()();
    // For another part of the program. With a seed, its numbers follow from that, too.
    Luck Another() { return Luck(fixed ? std::optional((*fixed)()) : std::nullopt); }

    static constexpr result_type min() { return 0; }
    static constexpr result_type max() { return std::numeric_limits<result_type>::max(); }

private:
    std::optional<std::mt19937_64> fixed; // nothing: the numbers are the TLS library's
};

}
