#include "game/ui/framework/widgets/RedDotControl.h"

#include "engine/scene/Layout.h"

namespace game {

REGISTER_COMPONENT(RedDotControl)

void RedDotControl::Show(int num) {
    constexpr int kMost = 99;
    Owner().SetActive(true);
    engine::ApplyStyle(Owner(), num > kMost ? "dot-wide" : "dot");
    dotNum->SetText(num > kMost ? "99+" : num > 0 ? std::to_string(num) : "");
}

}
