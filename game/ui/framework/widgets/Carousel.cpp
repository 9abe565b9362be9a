#include "game/ui/framework/widgets/Carousel.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/LayoutGroup.h"
#include "game/ui/framework/widgets/PageDots.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(Carousel)
DEFINE_FIELDS(Carousel, left, right, wraps, dots, dim, shrink)

namespace {
constexpr float kCardSeconds = 0.4f;
constexpr float kOverTheEnd = 60; // before it springs back
constexpr float kCardTurns = 60;  // canvas units that a finger must pull to get the next card
}

void Carousel::OnAwake() {
    View().dragBegan.Connect(this, &Carousel::OnDragBegan);
    View().dragEnded.Connect(this, &Carousel::OnDragEnded);
    View().turn = Guarded(this, [this](float steps) {
        if (!moving.IsAlive()) Turn(steps < 0 ? 1 : -1);
    });
    for (const auto& [arrow, by] : {std::pair(left, -1), std::pair(right, 1)}) {
        if (!arrow) continue;
        auto& button = arrow->Need<Button>();
        button.clicked.Connect(this, [this, by] { Turn(by); });
        button.onRefused = Guarded(this, [this, by] { Turn(by); }); // springs back at the end
        // It lies where fingers begin to pull.
        auto& area = arrow->Add<TouchArea>();
        area.takesDrag = area.sideways = true;
        area.dragBegan.Connect(this, [this](const CanvasTouch& touch) {
            if (!IsLocked()) View().OnDragBegin(touch);
        });
        area.dragged.Connect(this, [this](const CanvasTouch& touch) { View().OnDrag(touch); });
        area.dragEnded.Connect(this, [this](const CanvasTouch& touch) {
            if (View().IsDragged()) View().OnDragEnd(touch);
        });
    }
}

std::vector<RectTransform*> Carousel::Cards() const {
    std::vector<RectTransform*> cards;
    for (auto& child : View().Content()->Owner().Children())
        if (child->IsActiveSelf()) cards.push_back(child->rect);
    return cards;
}

float Carousel::PlaceOf(const RectTransform& card) const {
    const Vec2 middle = card.LocalRect().Min() + card.Size() / 2;
    const Rect view = Owner().rect->LocalRect();
    return Owner().ToLocal(card.Owner().ToWorld({middle.x, middle.y, 0})).x - view.x - view.width / 2;
}

float Carousel::Step() const {
    const auto cards = Cards();
    const LayoutGroup* row = View().Content()->layout;
    return cards.empty() || !row ? 0 : cards.front()->Size().x + row->spacing.x;
}

float Carousel::Round() const { return Step() * float(Count()); }

// Cards that are further away than half a round stand on the other side. Once all is at rest, the row goes
// back to where there is room on both sides.
void Carousel::CloseRing() {
    const auto cards = Cards();
    const float round = Round();
    if (round <= 0) return;
    RectTransform* content = View().Content();
    const auto shift = [](RectTransform& what, float by) {
        what.SetAnchoredPosition(what.AnchoredPosition() + Vec2{by, 0});
    };
    const float middle = PlaceOf(*content);
    if (std::abs(middle) > round / 2 + 1 && !moving.IsAlive() && !View().IsDragged()) {
        const float by = std::copysign(round, middle);
        shift(*content, -by);
        for (RectTransform* card : cards) shift(*card, by);
    }
    for (RectTransform* card : cards)
        if (const float place = PlaceOf(*card); std::abs(place) > round / 2 + 1)
            shift(*card, -std::copysign(round, place));
}

// The first and the last card reach the middle too.
void Carousel::KeepEnds() {
    const auto cards = Cards();
    LayoutGroup* row = View().Content()->layout;
    if (cards.empty() || !row) return;
    const float width = Owner().rect->Size().x;
    const float more = wraps ? Round() : 0; // to either side
    const float before = (width - cards.front()->Size().x) / 2 + more,
                after = (width - cards.back()->Size().x) / 2 + more;
    if (row->padding.w == before && row->padding.y == after) return;
    row->padding.w = before;
    row->padding.y = after;
    View().Content()->Rebuild();
    if (!moving.IsAlive()) GoTo(current, false);
}

void Carousel::ChangeTo(int card, bool animate) {
    if (card < 0 || card >= Count()) return;
    const bool isNew = std::exchange(current, card) != card;
    GoTo(card, animate);
    if (isNew) changed.Raise(card);
}

bool Carousel::IsLocked() const {
    const CanvasGroup* group = Owner().rect->group;
    return group && !group->interactable;
}

void Carousel::Turn(int by) {
    const int count = Count(), next = current + by;
    if (count == 0 || IsLocked()) return;
    if (wraps || (next >= 0 && next < count)) return ChangeTo((next + count) % count);
    View().Shift({-kOverTheEnd * float(by), 0});
    GoTo(current, true);
}

void Carousel::GoTo(int card, bool animate) {
    PutBack();
    moving.Kill();
    View().StopMovement();
    if (wraps) CloseRing(); // or quick turns would leave the row behind
    RectTransform* content = View().Content();
    if (!animate) {
        content->Rebuild();
        KeepEnds();
    }
    const Vec2 from = content->AnchoredPosition(), to{from.x - PlaceOf(*Cards()[std::size_t(card)]), from.y};
    if (animate)
        moving = Tween::Anchored(*content, to, kCardSeconds).SetEase(Ease::OutCubic);
    else
        content->SetAnchoredPosition(to);
}

void Carousel::OnDragBegan() {
    moving.Kill();
    grabbed = View().Content()->AnchoredPosition().x;
}

void Carousel::OnDragEnded() {
    PutBack();
    const float pulled = View().Content()->AnchoredPosition().x - grabbed;
    const auto cards = Cards();
    if (cards.empty()) return;
    // A short pull already turns to the next card, a long one to the nearest.
    int nearest = 0;
    for (int i = 1; i < int(cards.size()); i++)
        if (std::abs(PlaceOf(*cards[std::size_t(i)])) < std::abs(PlaceOf(*cards[std::size_t(nearest)])))
            nearest = i;
    if (nearest == current && std::abs(pulled) > kCardTurns) nearest += pulled < 0 ? 1 : -1;
    const int count = int(cards.size());
    ChangeTo(wraps ? (nearest + count) % count : std::clamp(nearest, 0, count - 1));
}

void Carousel::OnLateUpdate() {
    PutBack();
    const auto cards = Cards();
    if (cards.empty()) return;
    current = std::min(current, int(cards.size()) - 1);
    KeepEnds();
    if (wraps) CloseRing();
    for (const auto& [arrow, end] : {std::pair(left, 0), std::pair(right, int(cards.size()) - 1)}) {
        if (!arrow) continue;
        arrow->SetActive(cards.size() > 1);
        arrow->Need<Button>().SetInteractable(wraps || current != end);
    }
    if (dots) dots->Show(int(cards.size()), current);
    if (dim != 1 || shrink != 1) DrawNeighbours();
}

// Smaller cards would leave wider gaps, so that those further out move closer. In a ring, a card that passes
// to the other end isn't seen there.
void Carousel::DrawNeighbours() {
    const float step = std::max(1.f, Step());
    for (RectTransform* card : Cards()) {
        const float place = PlaceOf(*card), away = std::abs(place) / step, near = std::min(1.f, away);
        const float ends = wraps ? Clamp01(float(Count()) - 2 * away) : 1;
        const float size = Lerp(1, shrink, near) * ends;
        CanvasGroup::Of(card->Owner()).light = Lerp(1, dim, near);
        card->Owner().SetLocalScale({size, size, 1});
        if (away <= 1 || shrink == 1) continue;
        const Vec2 at = card->AnchoredPosition();
        const float to = at.x - std::copysign((1 - shrink) * card->Size().x / 2 * (away - 1), place);
        closer.push_back({*card, at.x, to});
        card->SetAnchoredPosition({to, at.y});
    }
}

void Carousel::PutBack() {
    for (const auto& [card, from, to] : std::exchange(closer, {}))
        if (card && card->AnchoredPosition().x == to)
            card->SetAnchoredPosition({from, card->AnchoredPosition().y});
}

}
