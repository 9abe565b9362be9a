// What is heard until it is ended, such as the sound of a search, doesn't follow the player into the lobby.
#include "engine/base/Clock.h"
#include "game/core/audio/AudioManager.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

class SoundsEnd final : public Expectation {
    void EachFrame() override {
        constexpr double kFades = 3; // seconds
        const WindowBase* top = UIManager::Instance().GetTop();
        const bool isLobby = top && top->WindowId() == EWindow::MainPage && top->IsInteractable() &&
                             !RegularBowlingScene::Instance();
        if (!isLobby) lastElsewhere = Clock::RealTime();
        if (Clock::RealTime() - lastElsewhere < kFades) return;
        for (const auto& source : AudioManager::Instance().Sounds())
            if (source->audio.Loops()) Tell("a sound that never ends is heard in the lobby");
    }

    double lastElsewhere = 0; // on the real-time clock
};

EXPECTATION(SoundsEnd)
