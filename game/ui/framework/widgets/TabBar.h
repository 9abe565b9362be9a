// A row of tabs of which one is chosen: its toggles, in their order. With pages behind them, see PageView.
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
    std::function<bool(int)> allows; // asked before a tap chooses a tab; it may say why not

    int Current() const; // -1 without any
    void Choose(int tab, bool raises = true);
    void ShowDot(int tab, int num = 0); // that something is new there; see RedDotControl
    void HideDot(int tab);

    void OnAwake() override;

private:
    engine::Toggle* Tab(int index) const;
};

}
