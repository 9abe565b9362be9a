// A panel inside a window that comes and goes with the transitions "enter" and "leave" below it.
#pragma once
#include "engine/scene/Task.h"
#include "game/ui/framework/View.h"
#include "game/ui/framework/transition/Transition.h"

namespace game {

class TempWindow : public View {
public:
    // Both call once the panel has come or gone; never if it is hidden or shown anew before that.
    void Show(std::function<void()> shown = {});
    void Hide(std::function<void()> hidden = {}); // nothing, not even the call, when it is hidden already

private:
    void Change(engine::Task task);
    engine::Task Enter(std::function<void()> shown);
    engine::Task Leave(std::function<void()> hidden);

    Part<MonoTransition> enterTransition{this, "enter", Optional}, leaveTransition{this, "leave", Optional};
    engine::TaskHandle process; // one of both, while it lasts
};

}
