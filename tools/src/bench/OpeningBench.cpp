// The longest frame while something opens: the player sees it as a jerk. Milliseconds of the main thread,
// without the drawing; the best of several rounds, since other programs disturb.
#include "engine/base/Concat.h"
#include "engine/base/Worker.h"
#include "engine/canvas/DeliberateClick.h"
#include "engine/render/Library.h"
#include "game/boot/SampleGame.h"
#include "game/core/service/Module.h"
#include "game/core/state/GameFramework.h"
#include "game/play/SinglePlay.h"
#include "game/ui/framework/UIManager.h"
#include "tools/src/bench/BareGame.h"
#include "tools/src/bench/Measures.h"
#include "tools/stage/StageServers.h"

#include <benchmark/benchmark.h>

using namespace engine;
using namespace game;

namespace {

// Frames as fast as a player gets them, for what happens in the background meanwhile. Returns their number.
int RunInTimeUntil(const std::function<bool()>& isReached, Longest& longest) {
    return RunUntil(isReached, [&longest] {
        longest.Run(RunFrame);
        std::this_thread::sleep_for(std::chrono::microseconds(1'000'000 / 60));
    });
}

// Keeps the least value of all rounds.
void Report(benchmark::State& state, const char* name, double value) {
    const auto [counter, isNew] = state.counters.emplace(name, value);
    if (!isNew) counter->second.value = std::min(counter->second.value, value);
}

// It reads pictures in the background, as for players.
struct UsualGame : BareGame {
    UsualGame() { LoadInBackground({}); }
};

void RunFrames(int count) {
    for (int i = 0; i < count; i++) RunFrame();
}

}

static void OpenWindow(benchmark::State& state, EWindow window) {
    constexpr int kFrames = 30;
    for (auto _ : state) {
        UsualGame usual;
        SampleGame game;
        UIManager& ui = UIManager::Instance();
        ui.ShowBehind(window);
        ui.ShowWindow(EWindow::MainPage);
        RunFrames(kFrames);
        for (const char* time : {"first", "again"}) {
            Longest longest;
            const std::int64_t before = AllocationCount();
            longest.Run([&] {
                ui.ShowSample(window);
                RunFrame();
            });
            Report(state, Concat(time, "Allocations").c_str(), double(AllocationCount() - before));
            for (int i = 0; i < kFrames; i++) longest.Run(RunFrame);
            Report(state, time, longest.milliseconds);
            ui.ShowWindow(EWindow::MainPage);
            if (IsPopup(window)) ui.CloseAllPopupWindow();
            RunFrames(kFrames);
        }
    }
}
#define OPEN_WINDOW(name)                                                                                    \
    BENCHMARK_CAPTURE(OpenWindow, name, EWindow::name)->Unit(benchmark::kMillisecond)->Iterations(5)
OPEN_WINDOW(Equip);
OPEN_WINDOW(MapChooseWnd);
OPEN_WINDOW(Shop);
OPEN_WINDOW(ChooseLevel);
OPEN_WINDOW(Achievement);
OPEN_WINDOW(ChooseNation);
OPEN_WINDOW(TokenWnd);

// What it takes to keep track of all prices in sight, which is done ten times a second.
static void LookAtPrices(benchmark::State& state, EWindow window) {
    UsualGame usual;
    SampleGame game;
    UIManager& ui = UIManager::Instance();
    ui.ShowSample(window);
    RunFrames(60);
    const auto prices = ui.Owner().AllInChildren<DeliberateClick>(false);
    for (auto _ : state) DeliberateClick::NoteAll();
    state.counters["prices"] = double(prices.size());
}
BENCHMARK_CAPTURE(LookAtPrices, Shop, EWindow::Shop)->Unit(benchmark::kMicrosecond);

// From the first frame to the lobby, and from there to the first throw.
static void StartAndPlay(benchmark::State& state) {
    for (auto _ : state) {
        UsualGame usual;
        StageServers servers;
        Worker::SetSynchronous(false);
        RunFrames(10); // in which the server gets ready
        servers.StartAsKnownGuest();
        Longest start, lane;
        const int frames = RunInTimeUntil([] { return GameFramework::IsLoginSuccess; }, start);
        Report(state, "start", start.milliseconds);
        Report(state, "secondsToLobby", frames / 60.);
        RunFrames(60);
        lane.Run([] { GameFramework::StartSinglePlay(35); });
        RunInTimeUntil([] { return Module<SinglePlay>::Instance()->currentThrow != 0; }, lane);
        Report(state, "lane", lane.milliseconds);
    }
}
BENCHMARK(StartAndPlay)->Unit(benchmark::kMillisecond)->Iterations(3);
