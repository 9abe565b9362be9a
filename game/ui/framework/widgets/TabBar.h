// A row of tabs of which one is chosen: the toggles inside its object. They are numbered in their order,
// from 0. PageView shows pages behind them.
#pragma once
#include "engine/base/Event.h"
#include "engine/scene/Component.h"

namespace engine {
class Toggle;
}

namespace game {

class TabBar final : public engine::Component {
public:
    engine::Event<int> chosen;       // by the player, or by Choose
    std::function<bool(int)> allows; // asked before a tap chooses a tab; it may tell the player why not

    int Current() const;                      // -1: none is chosen
    void Choose(int tab, bool raises = true); // whether `chosen` is raised
    void ShowCount(int tab, int num);         // how much is new there, in a red dot; 0 or less: nothing
    void ShowDot(int tab, bool isNew);        // the dot without a number

    void OnAwake() override;

private:
    std::vector<engine::Toggle*> Tabs() const;
    engine::Toggle* Tab(int index) const; // or null
};

}
