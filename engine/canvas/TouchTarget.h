// How touches reach the interface. A touch hits the topmost touchable graphic under it. From there it goes to
// the nearest target that takes it, on that object or above it in the tree: one for the press, and one for a
// drag, as soon as the finger has moved far enough. So both a button and the list around it can be touched.
//
// Whoever is told of a touch may destroy any target, also that one: its memory stays until the frame ends.
#pragma once
#include "engine/base/Event.h"
#include "engine/canvas/RectTransform.h"

namespace engine {

struct CanvasTouch {
    int finger = 0;    // its number; see Touch
    Vec3 place, start; // now, and when it came down: in the world, on the plane of the canvas
    Vec2 moved;        // since the last frame, in canvas units
    Vec2 speed;        // canvas units a second
    float scale = 1;   // pixels to a canvas unit
};

class TouchTarget : public Component {
public:
    virtual bool TakesPress() const { return true; }
    virtual bool Reacts() const { return true; } // else OnRefuse comes in place of a click
    virtual bool TakesDrag(Vec2 /*direction*/) const { return false; }
    virtual bool Scrolls(Vec2 /*direction*/) const { return false; } // there is more to see on that side

    // Called on all targets above a new touch. What moves by itself, such as a list that glides, stops, and
    // returns true: then the touch presses nothing.
    virtual bool HaltForTouch() { return false; }

    virtual void OnPress(const CanvasTouch&) {}
    virtual void OnRelease(const CanvasTouch&) {} // after every press, also when a drag took over
    virtual void OnClick(const CanvasTouch&) {}   // released where it was pressed; before OnRelease
    virtual void OnRefuse(const CanvasTouch&) {}  // in place of a click that does nothing; after OnRelease
    virtual void OnDragBegin(const CanvasTouch&) {}
    virtual void OnDrag(const CanvasTouch&) {}
    virtual void OnDragEnd(const CanvasTouch&) {}
    virtual void OnHover(bool /*over*/) {} // by a mouse
    virtual void OnWheel(float /*steps*/) {}
};

// Raises an event for each of these, for objects that aren't controls.
class TouchArea final : public TouchTarget {
public:
    Event<const CanvasTouch&> pressed, released, clicked, dragBegan, dragged, dragEnded;
    bool takesDrag = false;
    bool sideways = false; // only takes drags that begin sideways

    COMPONENT_FIELDS()
    bool TakesDrag(Vec2 way) const override {
        return takesDrag && (!sideways || std::abs(way.x) > std::abs(way.y));
    }
    void OnPress(const CanvasTouch& touch) override { pressed.Raise(touch); }
    void OnRelease(const CanvasTouch& touch) override { released.Raise(touch); }
    void OnClick(const CanvasTouch& touch) override { clicked.Raise(touch); }
    void OnDragBegin(const CanvasTouch& touch) override { dragBegan.Raise(touch); }
    void OnDrag(const CanvasTouch& touch) override { dragged.Raise(touch); }
    void OnDragEnd(const CanvasTouch& touch) override { dragEnded.Raise(touch); }
};

namespace CanvasInput {

// All places are pixels from the lower left corner of the screen.
Object* ObjectAt(Vec2 pixels); // the topmost touchable one there; null where the interface has none
inline bool IsOverInterface(Vec2 pixels) { return ObjectAt(pixels) != nullptr; }
TouchTarget* TargetAt(Vec2 pixels); // what a touch there would press; null when nothing reacts
bool BeganOnInterface(int finger);  // for touches that are down or have ended in this frame

extern Event<const TouchTarget&> clicking; // any part of the interface; raised before that does anything
extern Event<> backPressed;                // the back key, unless a text is being typed

}

}
