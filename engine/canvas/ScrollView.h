// A window onto content that may be larger. The content is a child; its own size says how far it moves.
#pragma once
#include "engine/canvas/TouchTarget.h"

namespace engine {

class ScrollView final : public TouchTarget {
public:
    Event<> dragBegan, dragEnded;
    Event<Vec2> moved;                        // the normalised position
    std::function<void(float steps)> onWheel; // by the wheel, where that doesn't simply move the content

    // x: 0 at the left; y: 1 at the top, 0 at the bottom. Beyond that the content is drawn over its end, and
    // goes back by itself when it is elastic and nobody sets it any more.
    Vec2 Position() const;
    void SetPosition(Vec2 normalized);
    void StopMovement() { velocity = {}; }
    void Shift(Vec2 by); // moves the content without interrupting a drag or a glide
    bool IsDragged() const { return dragged; }
    RectTransform* Content() const { return content.Get(); }

    bool horizontal = false, vertical = true;
    bool elastic = true, inertia = true;
    bool centers = false; // content that fits into the view, and leaves it there; else it is on the left

    COMPONENT_FIELDS()
    void OnLateUpdate() override;
    void OnDisable() override;
    bool TakesPress() const override { return false; }
    bool TakesDrag(Vec2 way) const override;
    bool Scrolls(Vec2 way) const override;
    bool StopMoving() override;
    void OnDragBegin(const CanvasTouch& touch) override;
    void OnDrag(const CanvasTouch& touch) override;
    void OnDragEnd(const CanvasTouch& touch) override;
    void OnWheel(float steps) override;

private:
    struct Span {
        float hidden; // how much longer the content is
        float offset; // from where it lies at position 0
    };
    Span SpanOf(int axis) const;
    float Overhang(int axis) const; // how far it must move to lie within its ends
    void Move(Vec2 by);
    void Raise();

    Handle<RectTransform> content;
    Vec2 velocity, last;
    float returning = 0; // the speed at which it goes back to its end
    Vec2 grabbed, start; // the finger and the content when the drag began
    bool dragged = false;
    std::int64_t setFrame = -1;
};

}
