#include "game/ui/framework/widgets/Carousel.h"

#include "engine/canvas/Button.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/LayoutGroup.h"
#include "game/ui/framework/widgets/PageDots.h"

using namespace engine;

namespace game {

REGISTER_COMPONENT(Carousel)
DEFINE_FIELDS(Carousel, left, right, wraps, dots, dim, shrink)

void Carousel::OnAwake() {
    View().dragBegan.Connect(this, &Carousel::OnDragBegan);
    View().dragEnded.Connect(this, &Carousel::OnDragEnded);
    View().onWheel = Guarded(this, [this](float steps) {
        if (!moving.IsAlive()) Turn(steps < 0 ? 1 : -1);
    });
    if (left) SetUpArrow(*left, -1);
    if (right) SetUpArrow(*right, 1);
}

void Carousel::SetUpArrow(Object& arrow, int by) {
    auto& button = arrow.Need<Button>();
    const auto turn = [this, by] { Turn(by); };
    button.clicked.Connect(this, turn);
    button.onRefused = Guarded(this, turn); // springs back at the end
    // It lies where fingers begin to pull: it passes their drags on.
    auto& area = arrow.Add<TouchArea>();
    area.takesDrag = true;
    area.sideways = true;
    area.dragBegan.Connect(this, [this](const CanvasTouch& touch) {
        if (!IsLocked()) View().OnDragBegin(touch);
    });
    area.dragged.Connect(this, [this](const CanvasTouch& touch) { View().OnDrag(touch); });
    area.dragEnded.Connect(this, [this](const CanvasTouch& touch) {
        if (View().IsDragged()) View().OnDragEnd(touch);
    });
}

void Carousel::OnLateUpdate() {
    PutBackNeighbours();
    const int count = Count();
    if (count == 0) return;
    current = std::min(current, count - 1);
    if (MakeRoom() && !moving.IsAlive()) GoToCurrent(false);
    if (wraps) CloseRing();
    if (left) ShowArrow(*left, 0);
    if (right) ShowArrow(*right, count - 1);
    if (dots) dots->Show(count, current);
    if (dim != 1 || shrink != 1) DrawNeighbours();
}

void Carousel::ShowArrow(Object& arrow, int lastCard) const {
    arrow.SetActive(Count() > 1);
    arrow.Need<Button>().SetInteractable(wraps || current != lastCard);
}

// ---- places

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

// Gives the row so much room at both ends that the first and the last card reach the middle too; a ring has a
// whole round of it. Whether that has changed.
bool Carousel::MakeRoom() {
    const auto cards = Cards();
    LayoutGroup* row = View().Content()->layout;
    if (cards.empty() || !row) return false;
    float &before = row->padding.w, &after = row->padding.y; // left and right
    const float width = Owner().rect->Size().x, round = wraps ? RingLength() : 0;
    const float wantedBefore = (width - cards.front()->Size().x) / 2 + round;
    const float wantedAfter = (width - cards.back()->Size().x) / 2 + round;
    if (before == wantedBefore && after == wantedAfter) return false;
    before = wantedBefore;
    after = wantedAfter;
    View().Content()->Rebuild();
    return true;
}

// Cards that are further away than half a round stand on the other side. Once all is at rest, the row goes
// back to where there is room on both sides.
void Carousel::CloseRing() {
    const float round = RingLength();
    if (round <= 0) return;
    const float farthest = round / 2 + 1; // a little more, so that no card jumps to and fro
    const auto shift = [](RectTransform& what, float by) {
        what.SetAnchoredPosition(what.AnchoredPosition() + Vec2{by, 0});
    };
    const auto cards = Cards();
    RectTransform& row = *View().Content();
    const float rowPlace = PlaceOf(row);
    const bool isAtRest = !moving.IsAlive() && !View().IsDragged();
    if (std::abs(rowPlace) > farthest && isAtRest) { // no card is seen to move
        const float by = std::copysign(round, rowPlace);
        shift(row, -by);
        for (RectTransform* card : cards) shift(*card, by);
    }
    for (RectTransform* card : cards) {
        const float place = PlaceOf(*card);
        if (std::abs(place) > farthest) shift(*card, -std::copysign(round, place));
    }
}

// ---- turning

void Carousel::ChangeTo(int card, bool animate) {
    if (card < 0 || card >= Count()) return;
    const bool isNew = card != current;
    current = card;
    GoToCurrent(animate);
    if (isNew) changed.Raise(card);
}

bool Carousel::IsLocked() const {
    const CanvasGroup* group = Owner().rect->group;
    return group && !group->interactable;
}

void Carousel::Turn(int by) {
    constexpr float kOverTheEnd = 60; // canvas units, before it springs back
    const int count = Count(), next = current + by;
    if (count == 0 || IsLocked()) return;
    if (wraps || (next >= 0 && next < count)) return ChangeTo((next + count) % count);
    View().Shift({-kOverTheEnd * float(by), 0});
    GoToCurrent(true);
}

void Carousel::GoToCurrent(bool animate) {
    constexpr float kSeconds = 0.4f;
    PutBackNeighbours();
    moving.Kill();
    View().StopMovement();
    if (wraps) CloseRing(); // or quick turns would leave the row behind
    RectTransform& row = *View().Content();
    if (!animate) {
        row.Rebuild();
        MakeRoom();
    }
    const float place = PlaceOf(*Cards().at(std::size_t(current)));
    const Vec2 from = row.AnchoredPosition(), to{from.x - place, from.y};
    if (animate)
        moving = Tween::Anchored(row, to, kSeconds).SetEase(Ease::OutCubic);
    else
        row.SetAnchoredPosition(to);
}

void Carousel::OnDragBegan() {
    moving.Kill();
    rowAtDragBegin = View().Content()->AnchoredPosition().x;
}

void Carousel::OnDragEnded() {
    PutBackNeighbours();
    const int count = Count();
    if (count == 0) return;
    const int card = CardAfterDrag();
    ChangeTo(wraps ? (card + count) % count : std::clamp(card, 0, count - 1));
}

// A short pull already turns to the next card, a long one to the nearest.
int Carousel::CardAfterDrag() const {
    constexpr float kShortPull = 60; // canvas units
    const auto cards = Cards();
    const auto distance = [this](const RectTransform* card) { return std::abs(PlaceOf(*card)); };
    const int nearest = int(std::ranges::min_element(cards, {}, distance) - cards.begin());
    const float pulled = View().Content()->AnchoredPosition().x - rowAtDragBegin;
    if (nearest != current || std::abs(pulled) <= kShortPull) return nearest;
    return nearest + (pulled < 0 ? 1 : -1);
}

// ---- neighbours

// Makes them darker and smaller, and moves those further out closer, or gaps would widen. In a ring, a card
// that passes to the other end isn't seen there.
void Carousel::DrawNeighbours() {
    const float step = std::max(1.f, Step());
    for (RectTransform* card : Cards()) {
        const float place = PlaceOf(*card);
        const float steps = std::abs(place) / step, asNeighbour = std::min(1.f, steps);
        const float beforeItPasses = wraps ? Clamp01(float(Count()) - 2 * steps) : 1;
        const float size = Lerp(1, shrink, asNeighbour) * beforeItPasses;
        CanvasGroup::Of(card->Owner()).light = Lerp(1, dim, asNeighbour);
        card->Owner().SetLocalScale({size, size, 1});
        if (steps <= 1 || shrink == 1) continue;
        const Vec2 at = card->AnchoredPosition();
        const float to = at.x - std::copysign((1 - shrink) * card->Size().x / 2 * (steps - 1), place);
        movedCloser.push_back({*card, at.x, to});
        card->SetAnchoredPosition({to, at.y});
    }
}

void Carousel::PutBackNeighbours() {
    for (const auto& [card, from, to] : movedCloser) {
        const bool isStillThere = card && card->AnchoredPosition().x == to;
        if (isStillThere) card->SetAnchoredPosition({from, card->AnchoredPosition().y});
    }
    movedCloser.clear();
}

}
