// How long the interface takes in each frame: at rest, while it moves, and when a window is built.
#include "engine/assets/Assets.h"
#include "engine/base/Files.h"
#include "engine/canvas/Canvas.h"
#include "engine/platform/Offscreen.h"
#include "engine/platform/Screen.h"
#include "engine/render/Batch.h"
#include "engine/scene/Layout.h"
#include "engine/scene/Scene.h"
#include "engine/text/GlyphAtlas.h"
#include "tools/src/bench/Measures.h"

#include <benchmark/benchmark.h>

using namespace engine;

namespace {

// About 1,000 objects in sight, texts and nine-slices among them.
Object& BuildCells() {
    Glyphs::SetSynchronous(true);
    Screen::SetSize(1080, 1920);
    Layout::SetSource([](std::string_view path) -> std::optional<std::string> {
        if (path == "theme") return ReadFile(Assets::PackageFolder() / "layouts/theme.xml");
        std::string cells;
        for (int i = 0; i < 110; i++)
            cells += "<card><text style='label' anchor='top' size='90 40' text='Ball " + std::to_string(i) +
                     "'/><image sprite='ico-coin' size='40'/><text style='note' anchor='bottom' text='" +
                     std::to_string(i * 37) + "'/><bar anchor='bottom' size='90 30' value='0.5'/></card>";
        return "<grid size='1080 1900' cellSize='96 150' spacing='2'>" + cells + "</grid>";
    });
    Object& grid = *Instantiate("Cells", &Canvas::Main().Owner());
    Layout::SetSource({}); // the others measure the game's own layouts
    World::RunFrame(0.02f);
    return grid;
}

void Measure(benchmark::State& state, auto&& change) {
    Object& grid = BuildCells();
    Batch batch;
    std::int64_t frame = 0;
    AllocationsPerRound allocations(state);
    for (auto _ : state) {
        change(grid, frame++);
        RectTransform::RebuildMarked();
        Canvas::Record(batch, {1080, 1920});
        state.PauseTiming();
        batch.Clear();
        state.ResumeTiming();
    }
    state.counters["objects"] = double(grid.AllInChildren<RectTransform>().size());
    World::Quit();
}

}

static void CanvasAtRest(benchmark::State& state) {
    Measure(state, [](Object&, std::int64_t) {});
}
BENCHMARK(CanvasAtRest)->Unit(benchmark::kMicrosecond);

static void CanvasMoving(benchmark::State& state) {
    Measure(state, [](Object& grid, std::int64_t frame) {
        grid.rect->SetAnchoredPosition({0, float(frame % 100)});
    });
}
BENCHMARK(CanvasMoving)->Unit(benchmark::kMicrosecond);

static void CanvasArranged(benchmark::State& state) {
    Measure(state,
            [](Object& grid, std::int64_t frame) { grid.rect->SetSize({1080 - float(frame % 2), 1900}); });
}
BENCHMARK(CanvasArranged)->Unit(benchmark::kMicrosecond);

// A whole frame with what the graphics driver takes, on a picture so small that its pixels cost nothing.
static void CanvasFrame(benchmark::State& state) {
    Offscreen screen(54, 96); // quits the world in the end
    Object& grid = BuildCells();
    Screen::SetSize(54, 96);
    std::int64_t frame = 0;
    AllocationsPerRound allocations(state);
    for (auto _ : state) {
        grid.rect->SetAnchoredPosition({0, float(frame++ % 100)});
        World::RunFrame(0.02f);
    }
}
BENCHMARK(CanvasFrame)->Unit(benchmark::kMicrosecond);

// A window of about 250 objects, as when it is first opened.
static void BuildLayout(benchmark::State& state) {
    Glyphs::SetSynchronous(true);
    Screen::SetSize(1080, 1920);
    AllocationsPerRound allocations(state);
    std::size_t objects = 0;
    for (auto _ : state) {
        Object& built = *Instantiate("Look/Controls", &Canvas::Main().Owner());
        objects = built.AllInChildren<RectTransform>().size();
        RectTransform::RebuildMarked();
        Destroy(built);
        World::RunFrame(0.02f, false);
    }
    state.counters["objects"] = double(objects);
    World::Quit();
}
BENCHMARK(BuildLayout)->Unit(benchmark::kMicrosecond);
