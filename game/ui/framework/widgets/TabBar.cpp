#include "game/ui/framework/widgets/TabBar.h"

#include "engine/canvas/Toggle.h"
#include "game/ui/framework/widgets/RedDotControl.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(TabBar)

void TabBar::OnAwake() {
    const auto tabs = Owner().AllInChildren<Toggle>();
    for (int i = 0; i < int(tabs.size()); i++) {
        tabs[std::size_t(i)]->allows = [this, i] { return !allows || allows(i); };
        tabs[std::size_t(i)]->changed.Connect(this, [this, i](bool on) {
            if (on) chosen.Raise(i);
        });
    }
}

Toggle* TabBar::Tab(int index) const {
    const auto tabs = Owner().AllInChildren<Toggle>();
    return std::size_t(index) < tabs.size() ? tabs[std::size_t(index)] : nullptr;
}

int TabBar::Current() const {
    const auto tabs = Owner().AllInChildren<Toggle>();
    const auto on = std::ranges::find_if(tabs, &Toggle::IsOn);
    return on == tabs.end() ? -1 : int(on - tabs.begin());
}

void TabBar::Choose(int index, bool raises) {
    if (Toggle* tab = Tab(index)) tab->Set(true, raises);
}

void TabBar::ShowDot(int index, int num) {
    if (Toggle* tab = Tab(index)) tab->Owner().GetInChildren<RedDotControl>(true)->Show(num);
}
void TabBar::HideDot(int index) {
    if (Toggle* tab = Tab(index)) tab->Owner().GetInChildren<RedDotControl>(true)->Hide();
}

}
