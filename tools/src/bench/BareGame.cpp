#include "tools/src/bench/BareGame.h"

#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
#include "engine/base/Guard.h"
#include "engine/base/Log.h"
#include "engine/base/Settings.h"
#include "engine/platform/Input.h"
#include "engine/platform/Screen.h"
#include "engine/render/Library.h"
#include "engine/scene/World.h"

using namespace engine;

void RunFrame() {
    Input::NextFrame();
    World::RunFrame(1 / 60.f, false);
}

int RunUntil(const std::function<bool()>& isReached, const std::function<void()>& runFrame) {
    constexpr int kMostFrames = 20'000;
    for (int frames = 0; frames < kMostFrames; frames++) {
        if (isReached()) return frames;
        runFrame();
    }
    throw Fault("the game got stuck");
}

BareGame::BareGame() {
    SetLogSink([](auto, auto&) {});
    setenv("SDL_AUDIODRIVER", "dummy", 0);
    Assets::SetFolders({}, data.path);
    Settings::Open(data.path / "settings.json");
    Clock::SetStepped(true);
    Screen::SetSize(540, 960);
}

BareGame::~BareGame() {
    World::Quit();
    RunFrame(); // ends what other threads have posted, which may hold pictures
    ReleaseUnused();
}
