#include "game/ui/framework/widgets/PageView.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
#include "game/ui/framework/widgets/PageDots.h"
#include "game/ui/framework/widgets/TabBar.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(PageView)
DEFINE_FIELDS(PageView, tabs, left, right, dots, swipes)

namespace {
constexpr float kPageSeconds = 0.3f;
constexpr float kPageTurns = 0.2f; // of the width: a shorter swipe goes back
constexpr float kNoPage = 0.3f;    // of the way is followed where none lies
}

void PageView::OnAwake() {
    if (left) left->Need<Button>().clicked.Connect(this, [this] { Push(-1); });
    if (right) right->Need<Button>().clicked.Connect(this, [this] { Push(1); });
    if (tabs) {
        tabs->chosen.Connect(this, [this](int tab) { ChangeTo(tab); });
        current = std::clamp(tabs->Current(), 0, std::max(0, Count() - 1));
    }
    Settle();
    if (dots) dots->Show(Count(), current);
}

void PageView::OnDisable() { Settle(); }

int PageView::Count() const { return int(Owner().Children().size()); }

void PageView::Push(int way) {
    int count = Count();
    if (count < 2 || Tween::IsAnyPlaying(Page(current))) return;
    Slide((current - way + count) % count, -way);
}

void PageView::ChangeTo(int page, bool animate) {
    if (page == current || page < 0 || page >= Count()) return;
    Slide(page, !animate || !IsActive() ? 0 : page > current ? 1 : -1);
}

void PageView::Settle() {
    beside = -1;
    for (int i = 0; i < Count(); i++) {
        Tween::KillAll(Page(i));
        Page(i).SetActive(i == current);
        Page(i).rect->SetAnchoredPosition({});
        CanvasGroup::Of(Page(i)).interactable = true;
    }
}

void PageView::Slide(int page, int side) {
    const int former = std::exchange(current, page);
    Settle();
    if (side) Move(former, page, side, 0);
    Tell();
}

// One page leaves and another comes in from a side, both from where a finger has left them.
void PageView::Move(int from, int to, int side, float pulled) {
    Object &leaving = Page(from), &coming = Page(to);
    const float width = Owner().rect->Size().x * float(side);
    leaving.SetActive(true);
    coming.SetActive(true);
    CanvasGroup::Of(leaving).interactable = false; // whatever is begun there would end with it
    CanvasGroup::Of(coming).interactable = true;
    leaving.rect->SetAnchoredPosition({pulled, 0});
    coming.rect->SetAnchoredPosition({width + pulled, 0});
    Tween::Anchored(*coming.rect, {}, kPageSeconds).SetEase(Ease::OutCubic);
    Tween::Anchored(*leaving.rect, {-width, 0}, kPageSeconds)
        .SetEase(Ease::OutCubic)
        .OnComplete(Guarded(&leaving, [&leaving] { leaving.SetActive(false); }));
}

void PageView::Tell() {
    if (tabs) tabs->Choose(current, false);
    if (dots) dots->Show(Count(), current);
    changing.Raise(current);
}

// ---- swiping

bool PageView::TakesDrag(Vec2 way) const {
    return swipes && Count() > 1 && std::abs(way.x) > std::abs(way.y);
}

void PageView::OnDragBegin(const CanvasTouch& touch) {
    Settle();
    grabbed = Owner().ToLocal(touch.place).x;
    dragged = 0;
}

void PageView::OnDrag(const CanvasTouch& touch) {
    dragged = Owner().ToLocal(touch.place).x - grabbed;
    const int side = dragged < 0 ? 1 : -1, next = current + side;
    const bool exists = next >= 0 && next < Count();
    if (beside >= 0 && beside != next) Page(beside).SetActive(false);
    beside = exists ? next : -1;
    if (!exists) dragged *= kNoPage;
    Page(current).rect->SetAnchoredPosition({dragged, 0});
    if (!exists) return;
    Page(next).SetActive(true);
    Page(next).rect->SetAnchoredPosition({Owner().rect->Size().x * float(side) + dragged, 0});
}

void PageView::OnDragEnd(const CanvasTouch&) {
    const float width = Owner().rect->Size().x;
    const int next = std::exchange(beside, -1);
    if (next < 0) {
        Tween::Anchored(*Page(current).rect, {}, kPageSeconds).SetEase(Ease::OutCubic);
        return;
    }
    const int side = next - current;
    const bool turns =
        std::abs(dragged) > width * kPageTurns && (!tabs || !tabs->allows || tabs->allows(next));
    if (!turns) return Move(next, current, -side, dragged + width * float(side));
    Move(std::exchange(current, next), next, side, dragged);
    Tell();
}

}
