// How long the game's own code takes in each frame, in a level and in the lobby, without the drawing.
#include "engine/platform/Input.h"
#include "game/boot/SampleGame.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/play/SinglePlay.h"
#include "game/simulation/BowlingBall.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/framework/widgets/TabBar.h"
#include "game/ui/openings/MainLobbyWindowData.h"
#include "tools/src/bench/BareGame.h"
#include "tools/src/bench/Measures.h"
#include "tools/stage/Hands.h"
#include "tools/stage/StageServers.h"

#include <benchmark/benchmark.h>

using namespace engine;
using namespace game;

namespace {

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
        frame++; // first, since the click sets it anew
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
    constexpr int kLevel = 35; // the last one, with the most obstacles and rounds
    BareGame bare;
    StageServers servers;
    servers.StartAsKnownGuest();
    while (!GameFramework::IsLoginSuccess) RunFrame();
    GameFramework::StartSinglePlay(kLevel);
    Bowler bowler;
    SinglePlay& play = *Module<SinglePlay>::Instance();
    while (play.currentThrow == 0) RunFrame();

    double worst = 0;
    for (auto _ : state) {
        const double begun = ThreadMilliseconds();
        bowler.NextFrame();
        RunFrame();
        worst = std::max(worst, ThreadMilliseconds() - begun);
        if (play.currentRound == 10) play.ReTry();
    }
    state.counters["worst"] = worst;
}
// Some dozens of throws.
BENCHMARK(PlayFrame)->Unit(benchmark::kMillisecond)->Iterations(60 * 60 * 6);

// The lobby while nobody does anything, or while a player taps from page to page.
static void LobbyFrame(benchmark::State& state) {
    constexpr int kStay = 40; // frames on each page
    BareGame bare;
    SampleGame game;
    auto& lobby = *UIManager::Instance().ShowWindow(EWindow::MainPage);
    for (int i = 0; i < 60; i++) RunFrame();
    TabBar& tabs = PartOf(lobby.Owner(), "tabs").Need<TabBar>();
    double worst = 0;
    int frame = 0;
    for (auto _ : state) {
        const double begun = ThreadMilliseconds();
        const bool switches = state.range(0);
        if (switches && frame % kStay == 0) tabs.Choose(frame / kStay * 3 % int(std::size(kLobbyTabs)));
        frame++;
        RunFrame();
        worst = std::max(worst, ThreadMilliseconds() - begun);
    }
    state.counters["worst"] = worst;
}
BENCHMARK(LobbyFrame)
    ->ArgName("switches")
    ->Arg(0)
    ->Arg(1)
    ->Unit(benchmark::kMicrosecond)
    ->Iterations(60 * 60);
