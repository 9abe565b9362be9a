#include "tools/src/bench/BareGame.h"

#include "engine/assets/Assets.h"
#include "engine/base/Clock.h"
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
    RunFrame();
    ReleaseUnused();
}
