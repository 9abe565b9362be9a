// What each frame asks of the graphics card in the game's busiest places: draw calls, triangles and memory.
#include "engine/base/Log.h"
#include "engine/platform/Offscreen.h"
#include "engine/render/Camera.h"
#include "engine/render/Cost.h"
#include "engine/scene/Scene.h"
#include "game/boot/SampleGame.h"
#include "game/core/service/Module.h"
#include "game/core/state/GameFramework.h"
#include "game/play/DominoBowlingPlay.h"
#include "game/ui/framework/UIManager.h"
#include "tools/src/bench/BareGame.h"
#include "tools/stage/StageServers.h"

#include <benchmark/benchmark.h>

using namespace engine;

// One picture is drawn before the counts go back to zero, so what only the first one asks for
// stays out of the averages. The screen has to show what is to be measured by then.
static void Draw(benchmark::State& state, Offscreen& screen) {
    screen.Run(0);
    renderCost.draws = renderCost.triangles = 0;
    for (auto _ : state) screen.Run(0);
    auto perFrame = [&](std::int64_t count) {
        // The library divides the sum by the number of rounds: 600 draws in 5 rounds are reported
        // as 120.
        return benchmark::Counter(double(count), benchmark::Counter::kAvgIterations);
    };
    state.counters["draws"] = perFrame(renderCost.draws);
    state.counters["triangles"] = perFrame(renderCost.triangles);
    // Bytes are neither set to zero above nor divided by the rounds: they are what is held after
    // the last round, in millions.
    state.counters["textureMB"] = double(renderCost.textureBytes) / 1e6;
    state.counters["targetMB"] = double(renderCost.targetBytes) / 1e6;
}

static void DrawLane(benchmark::State& state, RenderQuality quality) {
    Offscreen screen(1080, 1920);
    Camera::SetQuality(quality);
    Scene::Load("Lane", LoadMode::Single);
    Draw(state, screen);
}
BENCHMARK_CAPTURE(DrawLane, Full, RenderQuality{})->Unit(benchmark::kMillisecond)->Iterations(5);
BENCHMARK_CAPTURE(DrawLane, Plain, RenderQuality::Plain())->Unit(benchmark::kMillisecond)->Iterations(5);
BENCHMARK_CAPTURE(DrawLane, Least, RenderQuality::Least())->Unit(benchmark::kMillisecond)->Iterations(5);

// The screen is declared before the game, so it is still there while the game is taken down. The
// 15 steps of 0.1 come before Draw and count for nothing.
static void DrawWindow(benchmark::State& state, game::EWindow window) {
    Offscreen screen(1080, 1920);
    Camera::SetQuality({});
    game::SampleGame game;
    game::UIManager::Instance().ShowWindow(window);
    for (int i = 0; i < 15; i++) screen.Run(0.1f); // until what stands still has been drawn
    Draw(state, screen);
}
BENCHMARK_CAPTURE(DrawWindow, Lobby, game::EWindow::MainPage)->Unit(benchmark::kMillisecond)->Iterations(5);
BENCHMARK_CAPTURE(DrawWindow, Halls, game::EWindow::MapChooseWnd)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(5);

// The most pins that are ever seen, before the throw. RunUntil throws if it never comes.
static void DrawDomino(benchmark::State& state, RenderQuality quality) {
    SetLogSink([](auto, auto&) {}); // for all that follow, too, as a BareGame does
    Offscreen screen(1080, 1920);
    // The long way to the pins is drawn at the least quality. The one to be measured is set just
    // before Draw, whose first, uncounted picture already has it.
    Camera::SetQuality(RenderQuality::Least());
    // Goes to RunUntil in place of its usual RunFrame, so that the waiting moves this screen on.
    const auto run = [&screen] { screen.Run(0.1f); };
    StageServers servers;
    servers.StartAsKnownGuest();
    RunUntil([] { return game::GameFramework::IsLoginSuccess; }, run);
    game::GameFramework::StartDominoBowling();
    const auto& play = *game::Module<game::DominoBowlingPlay>::Instance();
    RunUntil([&play] { return play.currentThrow != 0; }, run);
    screen.Run(1);
    Camera::SetQuality(quality);
    Draw(state, screen);
}
BENCHMARK_CAPTURE(DrawDomino, Full, RenderQuality{})->Unit(benchmark::kMillisecond)->Iterations(5);
BENCHMARK_CAPTURE(DrawDomino, Plain, RenderQuality::Plain())->Unit(benchmark::kMillisecond)->Iterations(5);
