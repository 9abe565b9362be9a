// How long the physics of a throw take.
#include "common/lane/ThrowSimulation.h"

#include <benchmark/benchmark.h>

using namespace game;

static void ReportStep(benchmark::State& state, double steps) { // the mean time of one physics step
    state.counters["step"] =
        benchmark::Counter(steps, benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}

// A whole throw from just before the pins until they rest, each time at another place of the pocket.
static void ThrowAtTenPins(benchmark::State& state) {
    constexpr float kNearest = 0.03f, kWidth = 0.08f; // metres beside the head pin
    constexpr float kDegrees = 5, kSpeed = 6.5f, kHook = -0.6f;
    constexpr float kSpread = 0.618f; // its multiples lie evenly between 0 and 1, without their whole parts
    ThrowSimulation lane;
    double steps = 0;
    int throws = 0; // state.iterations() only counts once the loop has ended
    for (auto _ : state) {
        const float part = std::fmod(float(throws++) * kSpread, 1.f);
        const float offset = kNearest + kWidth * part;
        steps += lane.Run(SimulatedThrow::AtHeadPin(offset, kDegrees, kSpeed, kHook)).steps;
    }
    ReportStep(state, steps);
}
BENCHMARK(ThrowAtTenPins)->Unit(benchmark::kMillisecond);

// Sleeping pins and a rolling ball: what most steps of a throw cost.
static void RollTowardsThePins(benchmark::State& state) {
    ThrowSimulation lane;
    SimulatedThrow gutter;
    gutter.position.z = -16;
    gutter.velocityX = 0.3f;
    gutter.velocityZ = 6;
    double steps = 0;
    for (auto _ : state) steps += lane.Run(gutter).steps;
    ReportStep(state, steps);
}
BENCHMARK(RollTowardsThePins)->Unit(benchmark::kMillisecond);
