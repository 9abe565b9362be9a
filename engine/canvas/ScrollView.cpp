#include "engine/canvas/ScrollView.h"

#include "engine/base/Clock.h"

namespace engine {

REGISTER_COMPONENT(ScrollView)
DEFINE_FIELDS(ScrollView, horizontal, vertical, centers, content)

namespace {
constexpr float kSlowDown = 0.135f; // the part of a glide's speed that is left after a second
constexpr float kReturnRate = 12;   // of the way back to its end, each second
constexpr float kCatchSpeed = 100;  // units a second: in a slower list, fingers meet what they were aimed at
constexpr float kWheelStep = 120;   // units
constexpr float kYielding = 0.55f;  // the part of a finger's way that it follows just beyond its end

int AxisOf(Vec2 way) { return std::abs(way.x) > std::abs(way.y) ? 0 : 1; }

Vec2 OnAxis(int axis, float length) { return axis ? Vec2{0, length} : Vec2{length, 0}; }
}

// ---- where the content is

ScrollView::Span ScrollView::SpanOf(int axis) const {
    if (!content) return {0, 0};
    const Rect outer = Owner().rect->LocalRect(), inner = content->LocalRect();
    const Vec2 place = content->Owner().LocalPosition().XY();
    const float hidden = Along(inner.Size(), axis) - Along(outer.Size(), axis);
    return {hidden, Along(place, axis) + Along(inner.Min(), axis) - Along(outer.Min(), axis)};
}

Vec2 ScrollView::Position() const {
    Vec2 position;
    for (int axis : {0, 1}) {
        const Span span = SpanOf(axis);
        const float ofShort = axis ? 1 : 0; // at the top, and on the left
        Along(position, axis) = span.hidden > 0 ? -span.offset / span.hidden : ofShort;
    }
    return position;
}

void ScrollView::SetPosition(Vec2 normalized) {
    setInFrame = Clock::FrameCount();
    Vec2 by;
    for (int axis : {0, 1}) {
        const Span span = SpanOf(axis);
        if (span.hidden > 0) Along(by, axis) = -Along(normalized, axis) * span.hidden - span.offset;
    }
    Move(by);
    RaiseIfMoved();
}

float ScrollView::WayBack(int axis) const {
    const Span span = SpanOf(axis);
    if (span.hidden > 0) return std::clamp(span.offset, -span.hidden, 0.f) - span.offset;
    float partBefore = centers ? 0.5f : 0; // of the room that short content leaves
    if (axis) partBefore = 1;              // it always lies at the top
    return -span.hidden * partBefore - span.offset;
}

void ScrollView::Move(Vec2 by) {
    if (content && by != Vec2{}) content->SetAnchoredPosition(content->AnchoredPosition() + by);
}

void ScrollView::Shift(Vec2 by) {
    contentWhenGrabbed = contentWhenGrabbed + by;
    Move(by);
}

void ScrollView::RaiseIfMoved() {
    const Vec2 position = Position();
    if (position == raised) return;
    raised = position;
    if (moved.HasListeners()) moved.Raise(position);
}

// ---- by itself

void ScrollView::OnLateUpdate() {
    const float seconds = Clock::RealDelta();
    if (!content || seconds <= 0) return;
    speedOfReturn = 0;
    const bool isHeld = isDragged || setInFrame == Clock::FrameCount();
    if (!isHeld) {
        Vec2 by;
        for (int axis : {0, 1}) {
            const float wayBack = WayBack(axis);
            const bool isOverItsEnd = std::abs(wayBack) > 0.01f;
            Along(by, axis) = isOverItsEnd ? Return(axis, wayBack, seconds) : Glide(axis, seconds);
        }
        Move(by);
    }
    RaiseIfMoved();
}

// This and the next tell how far it moves in this frame.
float ScrollView::Return(int axis, float wayBack, float seconds) {
    Along(velocity, axis) = 0;
    const bool isNearlyThere = std::abs(wayBack) < 0.5f;
    const float way = isNearlyThere ? wayBack : wayBack * (1 - std::exp(-kReturnRate * seconds));
    speedOfReturn = std::max(speedOfReturn, std::abs(way) / seconds);
    return way;
}

float ScrollView::Glide(int axis, float seconds) {
    float& speed = Along(velocity, axis);
    const float before = speed;
    speed = speed * std::pow(kSlowDown, seconds);
    if (std::abs(speed) < 1) speed = 0;
    // As far as a speed that falls evenly carries it, so that frames of any length add up to the same way.
    return (speed - before) / std::log(kSlowDown);
}

void ScrollView::OnDisable() {
    isDragged = false;
    velocity = {};
    speedOfReturn = 0;
}

// ---- touches

bool ScrollView::TakesDrag(Vec2 way) const {
    const int axis = AxisOf(way);
    if (centers && content && SpanOf(axis).hidden <= 0) return false;
    return axis ? vertical : horizontal;
}

bool ScrollView::Scrolls(Vec2 way) const {
    constexpr float kAtEnd = 1; // unit
    const int axis = AxisOf(way);
    const Span span = SpanOf(axis);
    const bool isForward = Along(way, axis) > 0; // the content moves right, or up
    return isForward ? span.offset < -kAtEnd : span.offset > kAtEnd - span.hidden;
}

bool ScrollView::HaltForTouch() {
    const bool isMoving = std::max(velocity.Length(), speedOfReturn) > kCatchSpeed;
    velocity = {};
    return isMoving;
}

void ScrollView::OnDragBegin(const CanvasTouch& touch) {
    isDragged = true;
    velocity = {};
    grabbed = Owner().ToLocal(touch.place).XY();
    contentWhenGrabbed = content ? content->AnchoredPosition() : Vec2{};
    dragBegan.Raise();
}

void ScrollView::OnDrag(const CanvasTouch& touch) {
    if (!content || !isDragged) return; // it was switched off and on since the drag began
    velocity = {horizontal ? touch.speed.x : 0, vertical ? touch.speed.y : 0};
    const Vec2 before = content->AnchoredPosition(), way = Owner().ToLocal(touch.place).XY() - grabbed;
    Move(contentWhenGrabbed + Vec2{horizontal ? way.x : 0, vertical ? way.y : 0} - before);
    for (int axis : {0, 1}) {
        // Beyond its end the content follows more and more slowly, and never further than its window.
        const float wayBack = WayBack(axis), room = Along(Owner().rect->Size(), axis);
        if (wayBack == 0 || room <= 0) continue;
        const float over = std::abs(wayBack);
        const float kept = room * (1 - 1 / (over * kYielding / room + 1));
        Move(OnAxis(axis, std::copysign(over - kept, wayBack)));
    }
}

void ScrollView::OnDragEnd(const CanvasTouch&) {
    isDragged = false;
    dragEnded.Raise();
}

void ScrollView::OnWheel(float steps) {
    if (onWheel) return onWheel(steps);
    velocity = {};
    const int axis = vertical ? 1 : 0;
    Move(OnAxis(axis, (axis ? -steps : steps) * kWheelStep));
    Move(OnAxis(axis, WayBack(axis)));
}

}
