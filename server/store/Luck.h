// All that the server draws: prizes, who begins, secrets. Nobody can tell a draw from those before it.
#pragma once
#include <cstdint>
#include <limits>
#include <optional>
#include <random>

namespace game::server {

class Luck { // usable like a generator of <random>
public:
    using result_type = std::uint64_t;

    // With a seed, which only tests and tools give, the draws are the same each time, and can be foretold.
    explicit Luck(std::optional<std::uint64_t> seed = {});

    result_type operator()();
    Luck Another() { return Luck(fixed ? std::optional((*fixed)()) : std::nullopt); } // of the same kind

    static constexpr result_type min() { return 0; }
    static constexpr result_type max() { return std::numeric_limits<result_type>::max(); }

private:
    std::optional<std::mt19937_64> fixed;
};

}
