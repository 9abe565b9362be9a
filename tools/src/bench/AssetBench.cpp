// How long it takes to read pictures, and to pack them for the graphics card.
#include "engine/assets/Assets.h"
#include "engine/render/BlockImage.h"

#include <benchmark/benchmark.h>

static void LoadImage(benchmark::State& state, const char* name) {
    for (auto _ : state) benchmark::DoNotOptimize(engine::Assets::LoadImage(name).pixels.data());
}
BENCHMARK_CAPTURE(LoadImage, Interface, "sprites/ui")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LoadImage, Items, "sprites/item")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LoadImage, Wood, "textures/lane_dusk")->Unit(benchmark::kMillisecond);

// Once for each picture on a player's disk, in the background. The sizes are those on the graphics card.
static void PackImage(benchmark::State& state, const char* name, engine::BlockFormat format) {
    const engine::ImageData image = engine::Assets::LoadImage(name);
    engine::BlockImage packed;
    for (auto _ : state) packed = engine::PackBlocks(image, format);
    double bytes = 0;
    for (const auto& level : packed.levels) bytes += double(level.size());
    state.counters["plainMB"] = double(image.pixels.size()) * 4 / 3 / 1e6; // with mipmaps, too
    state.counters["packedMB"] = bytes / 1e6;
}
BENCHMARK_CAPTURE(PackImage, Interface, "sprites/ui", engine::BlockFormat::Bptc)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PackImage, Wood, "textures/lane_dusk", engine::BlockFormat::Bptc)
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PackImage, InterfaceOnPhones, "sprites/ui", engine::BlockFormat::Astc)
    ->Unit(benchmark::kMillisecond);
