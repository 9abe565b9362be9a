// A window onto content that may be larger, which fingers and the wheel move. The content is a child; its own
// size says how far it moves.
#pragma once
#include "engine/canvas/TouchTarget.h"

namespace engine {

class ScrollView final : public TouchTarget {
public:
    Event<> dragBegan, dragEnded;
    Event<Vec2> moved;                        // to another position, by whatever
    std::function<void(float steps)> onWheel; // called in place of moving the content

    // What is seen of the content, from 0 at its left or lower end to 1 at the other one. Beyond that it is
    // drawn over its end, and goes back by itself as soon as nobody sets it.
    Vec2 Position() const;
    void SetPosition(Vec2 normalized);
    void StopMovement() { velocity = {}; }
    void Shift(Vec2 by); // moves the content without interrupting a drag or a glide
    bool IsDragged() const { return isDragged; }
    RectTransform* Content() const { return content.Get(); }

    bool horizontal = false, vertical = true; // the ways in which it moves
    // What fits into the view can't be dragged then, and lies in the middle sideways, not on the left.
    bool centers = false;

    COMPONENT_FIELDS()
    void OnAttach() override { RectTransform::Of(Owner()); }
    void OnLateUpdate() override;
    void OnDisable() override;
    bool TakesPress() const override { return false; }
    bool TakesDrag(Vec2 way) const override;
    bool Scrolls(Vec2 way) const override;
    bool HaltForTouch() override;
    void OnDragBegin(const CanvasTouch& touch) override;
    void OnDrag(const CanvasTouch& touch) override;
    void OnDragEnd(const CanvasTouch& touch) override;
    void OnWheel(float steps) override;

private:
    struct Span {     // of the content, along one axis
        float hidden; // how much longer it is than the view; negative if it is shorter
        float offset; // from where it lies at position 0
    };
    Span SpanOf(int axis) const;
    float WayBack(int axis) const; // how far it must move to lie within its ends; 0 if it does
    float Glide(int axis, float seconds);
    float Return(int axis, float wayBack, float seconds);
    void Move(Vec2 by);
    void RaiseIfMoved();

    Handle<RectTransform> content;
    Vec2 velocity; // units a second, of a drag or a glide
    Vec2 raised;   // the position that `moved` has told last
    float speedOfReturn = 0;
    Vec2 grabbed, contentWhenGrabbed; // the finger's place and the content's when the drag began
    bool isDragged = false;
    std::int64_t setInFrame = -1; // the last frame in which somebody has set its position
};

}
