// How long the physics of a throw take.
#include "common/lane/ThrowSimulation.h"

#include <benchmark/benchmark.h>

using namespace game;

// A whole throw from just before the pins until they rest; "step" is the mean time of one physics step.
static void ThrowAtTenPins(benchmark::State& state) {
    ThrowSimulation lane;
    double steps = 0;
    for (auto _ : state) {
        const float part = std::fmod(float(state.iterations()) * 0.618f, 1.f);
        steps += lane.Run(SimulatedThrow::AtHeadPin(0.03f + 0.08f * part, 5, 6.5f, -0.6f)).steps;
    }
    state.counters["step"] =
        benchmark::Counter(steps, benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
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
    state.counters["step"] =
        benchmark::Counter(steps, benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
}
BENCHMARK(RollTowardsThePins)->Unit(benchmark::kMillisecond);
