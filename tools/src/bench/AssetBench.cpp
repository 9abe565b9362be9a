#include "engine/assets/Assets.h"

#include <benchmark/benchmark.h>

static void LoadImage(benchmark::State& state, const char* name) {
    for (auto _ : state) benchmark::DoNotOptimize(engine::Assets::LoadImage(name).pixels.data());
}
BENCHMARK_CAPTURE(LoadImage, Interface, "sprites/ui")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LoadImage, Items, "sprites/item")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LoadImage, Wood, "textures/lane_dusk")->Unit(benchmark::kMillisecond);
