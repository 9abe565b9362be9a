#include "engine/base/Clock.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"
#include "tools/stage/expectations/Expectation.h"

using namespace engine;
using namespace game;

namespace {

// Nothing covers a running play, except what the player opens there, and questions.
class ClearLane final : public Expectation {
    void EachFrame() override {
        constexpr double kMoment = 0.5; // one that leaves may still be seen
        const std::string cover = Cover();
        if (cover.empty())
            since = Clock::RealTime();
        else if (Clock::RealTime() - since > kMoment)
            Tell(cover, " covers the lane");
    }

    static std::string Cover() {
        if (!RegularBowlingScene::Instance()) return {};
        const UIManager& ui = UIManager::Instance();
        const WindowBase *top = ui.GetTop(), *front = ui.Front();
        if (!top || !top->IsShown() ||
            (top->WindowId() != EWindow::Battle && top->WindowId() != EWindow::ActivityBattle))
            return {};
        if (front != top && !Windows::KindOf(front->WindowId()).isForLane) return NameOf(front->WindowId());
        return ui.Owner().Find("rewards")->IsActiveSelf() ? "a reward" : "";
    }

    double since = 0;
};

}

EXPECTATION(ClearLane)
