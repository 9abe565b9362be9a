// While the player throws, nothing covers the lane but what the player opens there, and questions.
#include "engine/base/Clock.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

class ClearLane final : public Expectation {
    void EachFrame() override {
        constexpr double kMoment = 0.5; // seconds for which a window that leaves may still be seen
        const std::string cover = WhatCoversLane();
        if (cover.empty())
            lastClear = Clock::RealTime();
        else if (Clock::RealTime() - lastClear > kMoment)
            Tell(cover, " covers the lane");
    }

    // Empty if nothing does, or nobody plays.
    static std::string WhatCoversLane() {
        const UIManager& ui = UIManager::Instance();
        const WindowBase* page = ui.GetTop();
        if (!RegularBowlingScene::Instance() || !page || !page->IsShown()) return "";
        const EWindow id = page->WindowId();
        if (id != EWindow::Battle && id != EWindow::ActivityBattle) return "";
        const WindowBase* front = ui.Front(); // there is one, since there is a page
        if (front != page && !Windows::KindOf(front->WindowId()).isForLane) return NameOf(front->WindowId());
        return ui.Owner().Find("rewards")->IsActiveSelf() ? "a reward" : ""; // always there
    }

    double lastClear = 0; // on the real-time clock
};

EXPECTATION(ClearLane)
