// The rectangle of an object on a canvas, in canvas units: x right, y up. Its anchors are places in the
// parent's rectangle, given as parts of it. On an axis on which both are the same, the rectangle has a size
// of its own; where they differ, it fills what is between them, and grows with the parent.
//
// Places and sizes are always up to date, except those that layout groups and `fit` give: these follow once a
// frame, or with Rebuild. A group inside a group takes the size of its content on each axis on which it was
// given none.
//
// Functions with an `axis` are for the width, or the place from left to right (0), or for the height (1).
#pragma once
#include "engine/scene/Object.h"

#include <array>

namespace engine {

class Canvas;
class CanvasGroup;
class Control;
class Graphic;
class LayoutGroup;
class Mask;

// Where a rectangle is anchored in its parent.
enum class Anchor {
    TopLeft,
    Top,
    TopRight,
    Left,
    Center,
    Right,
    BottomLeft,
    Bottom,
    BottomRight,
    Fill,    // as wide and as high as the parent
    FillTop, // these three are as wide as the parent
    FillMiddle,
    FillBottom,
    FillLeft, // and these as high
    FillCenter,
    FillRight
};
std::span<const char* const> NamesOf(Anchor); // "top-left"

// On which axes the rectangle takes the size that its text, picture or group prefers.
enum class Fit { None, Width, Height, Both };
std::span<const char* const> NamesOf(Fit);

// It lives as long as its object.
class RectTransform final : public Component {
public:
    static RectTransform& Of(Object& object); // adds one where there is none

    // In a layout: anchor="top" or anchors="0 0 1 0.5" (left bottom right top, as parts of the parent),
    // pivot, position, size, inset="top right bottom left" for the axes that fill, fit, grow, floating.
    COMPONENT_FIELDS()

    Vec2 AnchorMin() const { return anchorMin; } // the lower left one
    Vec2 AnchorMax() const { return anchorMax; } // the upper right one
    void SetAnchors(Vec2 min, Vec2 max);
    void SetAnchor(Anchor anchor); // and the pivot to the same place
    // The place in the rectangle, as parts of it, on the object's own origin: it turns and grows around that.
    Vec2 Pivot() const { return pivot; }
    void SetPivot(Vec2 newPivot);

    // The pivot's position, from its anchor. Moving the object in other ways changes it too.
    Vec2 AnchoredPosition() const;
    void SetAnchoredPosition(Vec2 position);
    Vec2 Size() const { return size; }
    void SetSize(Vec2 newSize);
    Vec2 SizeDelta() const { return sizeDelta; } // the size beyond what the anchors give
    void SetSizeDelta(Vec2 delta);
    Vec2 OffsetMin() const; // of the lower left corner from its anchor
    Vec2 OffsetMax() const; // of the upper right one
    void SetOffsets(Vec2 min, Vec2 max);
    void StretchToParent();

    Rect LocalRect() const { return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y}; }
    std::array<Vec3, 4> WorldCorners() const; // from the lower left, clockwise
    bool Contains(Vec3 worldPoint) const;
    RectTransform* Parent() const { return Owner().Parent() ? Owner().Parent()->rect : nullptr; }
    Canvas* FindCanvas() const;

    // ---- in layout groups. After changing one of the first three, call MarkLayout
    Fit fit = Fit::None;
    float grow = 0;        // its share of spare room in a row or column
    bool floating = false; // the group leaves it alone
    void MarkLayout();     // the size that it prefers has changed: it is arranged anew in this frame
    void Rebuild();        // arranges it now, with all that is inside
    static void RebuildMarked();

    // Components of the same object, at most one of each, or null; they set these themselves. See IfActive.
    Graphic* graphic = nullptr;
    LayoutGroup* layout = nullptr;
    CanvasGroup* group = nullptr;
    Mask* mask = nullptr;
    Control* control = nullptr;

    void OnAttach() override;
    void OnTreeMove() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    friend class LayoutGroup;
    void VisitAnchors(FieldVisitor& visitor);
    void VisitPlace(FieldVisitor& visitor);
    Vec2 OnFreeAxes(Vec2 value, Vec2 other) const;

    bool IsStretched(int axis) const; // it fills the room between its anchors
    bool Fits(int axis) const;        // it takes the length that it prefers
    bool IsFreeInGroup(int axis) const;
    float Preferred(int axis) const;
    float Wanted(int axis) const; // what a group should give it
    void SetSizeAlong(int axis, float length);
    void Arrange(int axis, bool hasLengthFromGroup);
    void FollowParent();
    void LeadChildren(); // when its size or pivot has changed

    Vec2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f}, sizeDelta;
    Vec2 size;
    bool hasOwnLength[2] = {}; // by axis: its size was changed to another one than 0, and not by a group
    Vec2 anchorPlace;          // where the pivot is anchored, from the parent's pivot
    Vec2 position;             // from there, as it was set last: the difference of both places is rounded
    Vec2 objectPlace;          // where that has put the object: `position` holds while it is exactly there
    bool isMarked = false;
    Handle<RectTransform> formerParent;
};

// Null also when the component is switched off.
template <class T> T* IfActive(T* component) {
    return component && component->IsActive() ? component : nullptr;
}

// One of the two numbers.
inline float& Along(Vec2& v, int axis) { return axis ? v.y : v.x; }
inline float Along(const Vec2& v, int axis) { return axis ? v.y : v.x; }

}
