/*
 * Turns the toggles inside its object into numbered tabs. OnAwake ties each toggle to its index,
 * for the question whether it may be chosen and for the event. The other methods gather the
 * toggles anew at each call, so their number and order must stay as they were at OnAwake.
 */
#include "game/ui/framework/widgets/TabBar.h"

#include "engine/canvas/Toggle.h"
#include "game/ui/framework/widgets/RedDotControl.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(TabBar)

void TabBar::OnAwake() {
    const std::vector<Toggle*> tabs = Tabs();
    for (int i = 0; i < int(tabs.size()); i++) {
        Toggle& tab = *tabs[std::size_t(i)];
        tab.allows = [this, i] { return !allows || allows(i); };
        tab.changed.Connect(this, [this, i](bool isOn) {
            // Going from tab 0 to tab 2 raises only 2; a tab that goes off says nothing.
            if (isOn) chosen.Raise(i);
        });
    }
}

std::vector<Toggle*> TabBar::Tabs() const { return Owner().AllInChildren<Toggle>(); }

Toggle* TabBar::Tab(int index) const {
    const std::vector<Toggle*> tabs = Tabs();
    // The cast turns -1 into a huge number, so this one comparison rejects negative indices too.
    return std::size_t(index) < tabs.size() ? tabs[std::size_t(index)] : nullptr;
}

int TabBar::Current() const {
    const std::vector<Toggle*> tabs = Tabs();
    const auto chosenTab = std::ranges::find_if(tabs, &Toggle::IsOn);
    return chosenTab == tabs.end() ? -1 : int(chosenTab - tabs.begin());
}

void TabBar::Choose(int index, bool raises) {
    if (Toggle* tab = Tab(index)) tab->Set(true, raises);
}

void TabBar::ShowCount(int index, int num) {
    if (Toggle* tab = Tab(index)) NeedInside<RedDotControl>(tab->Owner(), true).ShowCount(num);
}
void TabBar::ShowDot(int index, bool isNew) {
    if (Toggle* tab = Tab(index)) NeedInside<RedDotControl>(tab->Owner(), true).ShowIf(isNew);
}

}
