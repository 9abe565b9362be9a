#include "game/ui/framework/widgets/PageView.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/Toggle.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(PageView)
DEFINE_FIELDS(PageView, tabs, left, right)

void PageView::OnAwake() {
    auto& pages = Owner().Children();
    for (std::size_t i = 0; i < pages.size(); i++) pages[i]->SetActive(int(i) == current);
    if (left) left->Need<Button>().clicked.Connect(this, [this] { Push(-1); });
    if (right) right->Need<Button>().clicked.Connect(this, [this] { Push(1); });
    if (!tabs) return;
    auto toggles = tabs->AllInChildren<Toggle>();
    for (std::size_t i = 0; i < toggles.size(); i++) {
        toggles[i]->changed.Connect(this, [this, i](bool on) {
            if (on) ChangeTo(int(i));
        });
        if (toggles[i]->IsOn()) ChangeTo(int(i), false);
    }
}

int PageView::Count() const { return int(Owner().Children().size()); }

void PageView::Push(int way) {
    int count = Count();
    if (count < 2 || Tween::IsAnyPlaying(*Owner().Children()[std::size_t(current)])) return;
    Slide((current - way + count) % count, -way);
}

void PageView::ChangeTo(int page, bool animate) {
    if (page == current || page < 0 || page >= Count()) return;
    Slide(page, !animate ? 0 : page > current ? 1 : -1);
}

void PageView::Slide(int page, int side) {
    constexpr float kSeconds = 0.3f;
    Object& leaving = *Owner().Children()[std::size_t(std::exchange(current, page))];
    Object& coming = *Owner().Children()[std::size_t(page)];
    for (auto& other : Owner().Children()) {
        Tween::KillAll(*other);
        other->SetActive(other.get() == &coming || (side && other.get() == &leaving));
    }
    changing.Raise(page);
    float width = Owner().rect->Size().x * float(side);
    coming.rect->SetAnchoredPosition({width, 0});
    if (!side) return;
    leaving.rect->SetAnchoredPosition({});
    Tween::Anchored(*coming.rect, {}, kSeconds).SetEase(Ease::OutCubic);
    Tween::Anchored(*leaving.rect, {-width, 0}, kSeconds)
        .SetEase(Ease::OutCubic)
        .OnComplete(Guarded(&leaving, [&leaving] { leaving.SetActive(false); }));
}

}
