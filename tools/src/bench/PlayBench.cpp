// How long the game's own code takes in each frame, in a level and in the lobby, without the drawing.
#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/base/TempFolder.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/scene/Scene.h"
#include "game/boot/SampleGame.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/play/SinglePlay.h"
#include "game/simulation/BowlingBall.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tools/src/bench/Measures.h"
#include "tools/stage/Hands.h"
#include "tools/stage/StageServers.h"

#include <benchmark/benchmark.h>
#include <time.h>

using namespace engine;
using namespace game;

namespace {

constexpr int kLevel = 35; // the last one, with the most obstacles and rounds

void Frame() {
    Input::NextFrame();
    World::RunFrame(1 / 60.f, false);
}

// A finger that chooses, aims and throws, over and over again.
class Bowler {
public:
    Bowler() {
        choose = SignalMgr::Subscribe<EGameEvent::ChooseBallEnter>(
            [this](const auto&, const auto&) { frame = 0; });
        aim = SignalMgr::Subscribe<EGameEvent::ChooseBallComplete>([this] { frame = 100; });
    }
    void NextFrame() {
        const Vec2 pull{300, 200}, drawn{290, 20};
        const int now = frame;
        frame++;
        switch (now) {
        case 60: // the balls have rolled in
            SignalMgr::Raise<EGameEvent::ChooseBallClick>(1);
            break;
        case 120:
            Input::Press(0, pull);
            break;
        case 121:
            Input::Move(0, drawn);
            break;
        case 160:
            Input::Release(0, drawn);
            break;
        }
    }

private:
    // 0 when balls are offered, 100 when one is chosen. After 160 there is nothing to do, as at first.
    int frame = 1000;
    Connection choose, aim;
};

}

// The game's whole logic while a level is played, without the drawing. `worst` is the longest frame.
static void PlayFrame(benchmark::State& state) {
    SetLogSink([](auto, auto&) {});
    setenv("SDL_AUDIODRIVER", "dummy", 0);
    TempFolder data;
    Assets::SetFolders({}, data.path);
    Clock::SetStepped(true);
    Screen::SetSize(540, 960);
    StageServers servers;
    servers.StartAsKnownGuest();
    while (!GameFramework::IsLoginSuccess) Frame();
    GameFramework::StartSinglePlay(kLevel);
    Bowler bowler;
    SinglePlay& play = *Module<SinglePlay>::Instance();
    while (play.currentThrow == 0) Frame();

    double worst = 0;
    for (auto _ : state) {
        const double begun = ThreadMilliseconds();
        bowler.NextFrame();
        Frame();
        worst = std::max(worst, ThreadMilliseconds() - begun);
        if (play.currentRound == 10) play.ReTry();
    }
    state.counters["worst"] = worst;
    World::Quit();
    Frame();
}
// Some dozens of throws.
BENCHMARK(PlayFrame)->Unit(benchmark::kMillisecond)->Iterations(60 * 60 * 6);

// The lobby while nobody does anything, or while a player taps from page to page.
static void LobbyFrame(benchmark::State& state) {
    SetLogSink([](auto, auto&) {});
    TempFolder data;
    Assets::SetFolders({}, data.path);
    Clock::SetStepped(true);
    Screen::SetSize(540, 960);
    auto game = std::make_unique<SampleGame>();
    auto& lobby = *UIManager::Instance().ShowWindow(EWindow::MainPage);
    for (int i = 0; i < 60; i++) Frame();
    TabBar& tabs = PartOf(lobby.Owner(), "tabs").Need<TabBar>();

    constexpr int kStay = 40; // frames on each page
    double worst = 0;
    int frame = 0;
    for (auto _ : state) {
        const double begun = ThreadMilliseconds();
        const bool switches = state.range(0);
        if (switches) {
            const bool hasStayed = frame % kStay == 0;
            frame++;
            if (hasStayed) tabs.Choose(frame / kStay * 3 % int(std::size(kLobbyTabs)));
        }
        Frame();
        worst = std::max(worst, ThreadMilliseconds() - begun);
    }
    state.counters["worst"] = worst;
    World::Quit();
    Frame();
}
BENCHMARK(LobbyFrame)
    ->ArgName("switches")
    ->Arg(0)
    ->Arg(1)
    ->Unit(benchmark::kMicrosecond)
    ->Iterations(60 * 60);
