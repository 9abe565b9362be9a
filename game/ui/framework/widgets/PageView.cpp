#include "game/ui/framework/widgets/PageView.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
#include "game/ui/framework/widgets/PageDots.h"
#include "game/ui/framework/widgets/TabBar.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(PageView)
DEFINE_FIELDS(PageView, tabs, left, right, dots, swipes)

static constexpr float kPageSeconds = 0.3f;

void PageView::OnAwake() {
    if (left) left->Need<Button>().clicked.Connect(this, [this] { TurnRound(Right); });
    if (right) right->Need<Button>().clicked.Connect(this, [this] { TurnRound(Left); });
    if (tabs) {
        tabs->chosen.Connect(this, [this](int tab) { ChangeTo(tab); });
        current = std::clamp(tabs->Current(), 0, std::max(0, Count() - 1));
    }
    ShowCurrent();
    if (dots) dots->Show(Count(), current);
}

void PageView::OnDisable() { ShowCurrent(); }

int PageView::Count() const { return int(Owner().Children().size()); }

// ---- changing

void PageView::TurnRound(Side from) {
    const int count = Count();
    if (count < 2 || Tween::IsAnyPlaying(Page(current))) return;
    Change((current + from + count) % count, from);
}

void PageView::ChangeTo(int page, bool animate) {
    if (page == current || page < 0 || page >= Count()) return;
    const Side from = page > current ? Right : Left;
    Change(page, animate && IsActive() ? from : None);
}

void PageView::Change(int page, Side from) {
    const int former = current;
    current = page;
    ShowCurrent();
    if (from != None) Move(former, page, from, 0);
    TellOfChange();
}

// Without movement.
void PageView::ShowCurrent() {
    neighbour = -1;
    for (int i = 0; i < Count(); i++) {
        Object& page = Page(i);
        Tween::KillAll(page);
        page.SetActive(i == current);
        page.rect->SetAnchoredPosition({});
        CanvasGroup::Of(page).interactable = true;
    }
}

static Tween Glide(const Object& page, float to) {
    return Tween::Anchored(*page.rect, {to, 0}, kPageSeconds).SetEase(Ease::OutCubic);
}

// Both begin where a finger has pulled them to.
void PageView::Move(int leavingPage, int comingPage, Side from, float pulledBy) {
    Object &leaving = Page(leavingPage), &coming = Page(comingPage);
    const float width = Owner().rect->Size().x * float(from);
    leaving.SetActive(true);
    coming.SetActive(true);
    CanvasGroup::Of(leaving).interactable = false; // whatever is begun there would end with it
    CanvasGroup::Of(coming).interactable = true;
    leaving.rect->SetAnchoredPosition({pulledBy, 0});
    coming.rect->SetAnchoredPosition({width + pulledBy, 0});
    Glide(coming, 0);
    Glide(leaving, -width).OnComplete(Guarded(&leaving, [&leaving] { leaving.SetActive(false); }));
}

void PageView::TellOfChange() {
    if (tabs) tabs->Choose(current, false);
    if (dots) dots->Show(Count(), current);
    changing.Raise(current);
}

// ---- swiping

bool PageView::TakesDrag(Vec2 way) const {
    return swipes && Count() > 1 && std::abs(way.x) > std::abs(way.y);
}

void PageView::OnDragBegin(const CanvasTouch& touch) {
    ShowCurrent();
    grabbedAt = Owner().ToLocal(touch.place).x;
    pulled = 0;
}

void PageView::OnDrag(const CanvasTouch& touch) {
    constexpr float kPullAtEnd = 0.3f; // how much of the way the page follows where no other lies
    pulled = Owner().ToLocal(touch.place).x - grabbedAt;
    const Side side = pulled < 0 ? Right : Left;
    const int next = current + side;
    const bool exists = next >= 0 && next < Count();
    if (neighbour >= 0 && neighbour != next) Page(neighbour).SetActive(false);
    neighbour = exists ? next : -1;
    if (!exists) pulled *= kPullAtEnd;
    Page(current).rect->SetAnchoredPosition({pulled, 0});
    if (!exists) return;
    Page(next).SetActive(true);
    Page(next).rect->SetAnchoredPosition({Owner().rect->Size().x * float(side) + pulled, 0});
}

void PageView::OnDragEnd(const CanvasTouch&) {
    constexpr float kShortSwipe = 0.2f; // part of the width; after that, the page goes back
    const float width = Owner().rect->Size().x;
    const int next = neighbour, former = current;
    neighbour = -1;
    if (next < 0) {
        Glide(Page(current), 0);
        return;
    }
    const auto side = Side(next - current);
    const bool turns = std::abs(pulled) > width * kShortSwipe && MayTurnTo(next);
    if (!turns) return Move(next, current, Side(-side), pulled + width * float(side));
    current = next;
    Move(former, next, side, pulled);
    TellOfChange();
}

bool PageView::MayTurnTo(int page) const { return !tabs || !tabs->allows || tabs->allows(page); }

}
