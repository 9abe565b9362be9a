#include "game/ui/framework/widgets/PageDots.h"

#include "engine/scene/Layout.h"
#include "engine/scene/Object.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(PageDots)

void PageDots::Show(int count, int current) {
    if (count == shownCount && current == shownPage) return;
    shownCount = count;
    shownPage = current;
    const auto& dots = Owner().Children();
    for (int missing = count - int(dots.size()); missing > 0; missing--)
        if (!Instantiate("Cell/PageDot", &Owner())) break;
    for (int i = 0; i < int(dots.size()); i++) {
        Object& dot = *dots[std::size_t(i)];
        dot.SetActive(i < count);
        ApplyStyle(dot, i == current ? "page-dot-on" : "page-dot-off");
    }
}

}
