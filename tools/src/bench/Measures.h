// What benchmarks measure besides the time on the clock.
#pragma once
#include "tools/src/ThreadTime.h"

#include <benchmark/benchmark.h>

#include <cstdint>

// How often the heap was asked since the start. A frame in which nothing new appears should not ask it.
std::int64_t AllocationCount();

// The longest of several steps, such as frames.
struct Longest {
    double milliseconds = 0; // of this thread
    template <class Step> void Run(const Step& step) {
        const double begun = ThreadMilliseconds();
        step();
        milliseconds = std::max(milliseconds, ThreadMilliseconds() - begun);
    }
};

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
