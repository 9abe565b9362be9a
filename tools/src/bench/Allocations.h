// How often the heap was asked since the start. A frame in which nothing new appears should not ask it.
#pragma once
#include <benchmark/benchmark.h>

#include <cstdint>

std::int64_t AllocationCount();

// Reports the mean of one round.
class AllocationsPerRound {
public:
    explicit AllocationsPerRound(benchmark::State& state) : state(state) {}
    ~AllocationsPerRound() {
        state.counters["allocations"] =
            benchmark::Counter(double(AllocationCount() - before), benchmark::Counter::kAvgIterations);
    }

private:
    benchmark::State& state;
    std::int64_t before = AllocationCount();
};
