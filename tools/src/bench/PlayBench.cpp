// How long the game's own code takes in each frame, in a level and in the lobby, without the drawing.
#include "engine/platform/Input.h"
#include "game/boot/SampleGame.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/play/SinglePlay.h"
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
            [this](const auto&, const auto&) { frame = kOffered; });
        aim = SignalMgr::Subscribe<EGameEvent::ChooseBallComplete>([this] { frame = kChosen; });
    }
    void NextFrame() {
        const Vec2 pull{300, 200}, drawn{290, 20};
        const int now = frame;
        frame++; // first, since the click sets it anew
        if (now == kOffered + 60)
            SignalMgr::Raise<EGameEvent::ChooseBallClick>(1); // the balls have rolled in
        if (now == kChosen + 20) Input::Press(0, pull);
        if (now == kChosen + 21) Input::Move(0, drawn);
        if (now == kChosen + 60) Input::Release(0, drawn);
    }

private:
    // The signals set the number of the frame, by which the finger knows what to do. At first it does
    // nothing.
    static constexpr int kOffered = 0, kChosen = 100, kNothing = 1000;
    int frame = kNothing;
    Connection choose, aim;
};

}

// The game's whole logic while a level is played, without the drawing. `worst` is the longest frame.
static void PlayFrame(benchmark::State& state) {
    constexpr int kLevel = 35, kLastRound = 10; // the last level, with the most obstacles and rounds
    BareGame bare;
    StageServers servers;
    servers.StartAsKnownGuest();
    RunUntil([] { return GameFramework::IsLoginSuccess; });
    GameFramework::StartSinglePlay(kLevel);
    Bowler bowler;
    SinglePlay& play = *Module<SinglePlay>::Instance();
    RunUntil([&play] { return play.currentThrow != 0; });

    Longest worst;
    for (auto _ : state) {
        worst.Run([&bowler] {
            bowler.NextFrame();
            RunFrame();
        });
        if (play.currentRound == kLastRound) play.ReTry(); // it never comes to the result
    }
    state.counters["worst"] = worst.milliseconds;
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
    const bool switches = state.range(0) != 0;
    Longest worst;
    int frame = 0;
    for (auto _ : state) {
        worst.Run([&] {
            if (switches && frame % kStay == 0) tabs.Choose(frame / kStay * 3 % int(std::size(kLobbyTabs)));
            frame++;
            RunFrame();
        });
    }
    state.counters["worst"] = worst.milliseconds;
}
BENCHMARK(LobbyFrame)
    ->ArgName("switches")
    ->Arg(0)
    ->Arg(1)
    ->Unit(benchmark::kMicrosecond)
    ->Iterations(60 * 60);
