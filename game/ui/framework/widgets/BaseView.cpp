#include "game/ui/framework/widgets/BaseView.h"

#include "engine/base/Log.h"

namespace game {

WindowBase& BaseView::Parent() const {
    if (auto* window = Owner().GetInParents<WindowBase>()) return *window;
    throw engine::Fault(engine::Concat(Type().name, " is outside of any window"));
}

}
