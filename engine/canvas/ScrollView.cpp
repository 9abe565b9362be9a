#include "engine/canvas/ScrollView.h"

#include "engine/base/Clock.h"
#include "engine/canvas/Taps.h"

namespace engine {

REGISTER_COMPONENT(ScrollView)
DEFINE_FIELDS(ScrollView, horizontal, vertical, elastic, inertia, centers, content)

namespace {
constexpr float kSlowDown = 0.135f; // of the speed that is left after a second
constexpr float kReturnRate = 12;   // of what hangs over, each second
constexpr float kCatchSpeed = 100;  // units a second: in a slower list, fingers meet what they were aimed at
constexpr float kWheelStep = 120;
}

ScrollView::Span ScrollView::SpanOf(int axis) const {
    if (!content) return {0, 0};
    Rect outer = Owner().rect->LocalRect(), inner = content->LocalRect();
    Vec2 place = content->Owner().LocalPosition().XY();
    float hidden = Along(inner.Size(), axis) - Along(outer.Size(), axis);
    return {hidden, Along(place, axis) + Along(inner.Min(), axis) - Along(outer.Min(), axis)};
}

Vec2 ScrollView::Position() const {
    Vec2 position;
    for (int axis : {0, 1}) {
        Span span = SpanOf(axis);
        Along(position, axis) = span.hidden > 0 ? -span.offset / span.hidden : float(axis);
    }
    return position;
}

void ScrollView::SetPosition(Vec2 normalized) {
    setFrame = Clock::FrameCount();
    Vec2 by;
    for (int axis : {0, 1}) {
        Span span = SpanOf(axis);
        if (span.hidden > 0) Along(by, axis) = -Along(normalized, axis) * span.hidden - span.offset;
    }
    Move(by);
    Raise();
}

float ScrollView::Overhang(int axis) const {
    Span span = SpanOf(axis);
    // Short content lies at the top and on the left.
    if (span.hidden <= 0) return -span.hidden * (axis ? 1 : centers ? 0.5f : 0) - span.offset;
    return std::clamp(span.offset, -span.hidden, 0.f) - span.offset;
}

void ScrollView::Move(Vec2 by) {
    if (content && by != Vec2{}) content->SetAnchoredPosition(content->AnchoredPosition() + by);
}

void ScrollView::Shift(Vec2 by) {
    start = start + by;
    Move(by);
}

void ScrollView::Raise() {
    Vec2 now = Position();
    if (now == last) return;
    last = now;
    if (moved.HasListeners()) moved.Raise(now);
}

void ScrollView::OnLateUpdate() {
    float seconds = Clock::RealDelta();
    if (!content || seconds <= 0) return;
    returning = 0;
    if (!dragged && setFrame != Clock::FrameCount()) {
        Vec2 by;
        for (int axis : {0, 1}) {
            float overhang = Overhang(axis);
            float& speed = Along(velocity, axis);
            if (std::abs(overhang) > 0.01f) {
                speed = 0;
                Along(by, axis) = elastic ? overhang * (1 - std::exp(-kReturnRate * seconds)) : overhang;
                if (std::abs(overhang) < 0.5f) Along(by, axis) = overhang;
                returning = std::max(returning, std::abs(Along(by, axis)) / seconds);
            } else {
                const float before = std::exchange(speed, speed * std::pow(kSlowDown, seconds));
                if (!inertia || std::abs(speed) < 1) speed = 0;
                if (inertia)
                    Along(by, axis) = (speed - before) / std::log(kSlowDown); // in frames of any length
            }
        }
        Move(by);
    }
    Raise();
}

void ScrollView::OnDisable() {
    dragged = false;
    velocity = {};
    returning = 0;
}

static int AxisOf(Vec2 way) { return std::abs(way.x) > std::abs(way.y) ? 0 : 1; }

bool ScrollView::TakesDrag(Vec2 way) const {
    const int axis = AxisOf(way);
    if (centers && content && SpanOf(axis).hidden <= 0) return false;
    return axis ? vertical : horizontal;
}

bool ScrollView::Scrolls(Vec2 way) const {
    constexpr float kAtEnd = 1;
    const auto [hidden, offset] = SpanOf(AxisOf(way));
    return Along(way, AxisOf(way)) > 0 ? offset < -kAtEnd : offset > kAtEnd - hidden;
}

bool ScrollView::StopMoving() {
    const bool isMoving = std::max(velocity.Length(), returning) > kCatchSpeed;
    if (isMoving) Taps::NoteChange(Owner());
    velocity = {};
    return isMoving;
}

void ScrollView::OnDragBegin(const CanvasTouch& touch) {
    dragged = true;
    velocity = {};
    grabbed = Owner().ToLocal(touch.place).XY();
    start = content ? content->AnchoredPosition() : Vec2{};
    dragBegan.Raise();
}

void ScrollView::OnDrag(const CanvasTouch& touch) {
    if (!content || !dragged) return;
    velocity = {horizontal ? touch.speed.x : 0, vertical ? touch.speed.y : 0};
    Vec2 before = content->AnchoredPosition(), way = Owner().ToLocal(touch.place).XY() - grabbed;
    Move(start + Vec2{horizontal ? way.x : 0, vertical ? way.y : 0} - before);
    for (int axis : {0, 1}) {
        // Beyond its end the content follows more and more slowly, and never further than its window.
        float overhang = Overhang(axis), room = Along(Owner().rect->Size(), axis);
        if (overhang == 0 || room <= 0) continue;
        float over = std::abs(overhang), kept = elastic ? room * (1 - 1 / (over * 0.55f / room + 1)) : 0;
        Vec2 back;
        Along(back, axis) = std::copysign(over - kept, overhang);
        Move(back);
    }
}

void ScrollView::OnDragEnd(const CanvasTouch&) {
    dragged = false;
    dragEnded.Raise();
}

void ScrollView::OnWheel(float steps) {
    if (onWheel) return onWheel(steps);
    velocity = {};
    int axis = vertical ? 1 : 0;
    Vec2 by;
    Along(by, axis) = (axis ? -steps : steps) * kWheelStep;
    Move(by);
    Vec2 back;
    Along(back, axis) = Overhang(axis);
    Move(back);
}

}
