#include "game/ui/framework/widgets/PageDots.h"

#include "engine/scene/Layout.h"
#include "engine/scene/Object.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(PageDots)

void PageDots::Show(int count, int current) {
    if (count == shown && current == bright) return;
    shown = count;
    bright = current;
    auto& dots = Owner().Children();
    while (int(dots.size()) < count && Instantiate("Cell/PageDot", &Owner())) {
    }
    for (int i = 0; i < int(dots.size()); i++) {
        dots[std::size_t(i)]->SetActive(i < count);
        ApplyStyle(*dots[std::size_t(i)], i == current ? "page-dot-on" : "page-dot-off");
    }
}

}
