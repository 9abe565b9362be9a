// The rectangle of an object on a canvas, in canvas units: x right, y up. Places and sizes are always up to
// date, except those that layout groups and `fit` give: these follow once a frame, or with Rebuild.
// A group inside a group takes the size of its content on each axis on which it was given none.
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

// Where a rectangle is anchored in its parent. Its pivot is set to the same place.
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
    Fill,
    FillTop,
    FillMiddle,
    FillBottom, // as wide as the parent
    FillLeft,
    FillCenter,
    FillRight // as high
};
std::span<const char* const> NamesOf(Anchor); // "top-left"

enum class Fit { None, Width, Height, Both }; // takes the size that the text, picture or group prefers
std::span<const char* const> NamesOf(Fit);

// It lives as long as its object.
class RectTransform final : public Component {
public:
    static RectTransform& Of(Object& object); // adds one where there is none

    // In a layout: anchor="top" or anchors="0 0 1 0.5" (left bottom right top, as parts of the parent),
    // pivot, position, size, inset="top right bottom left" for the axes that fill, fit, grow, floating.
    COMPONENT_FIELDS()

    Vec2 AnchorMin() const { return anchorMin; }
    Vec2 AnchorMax() const { return anchorMax; }
    void SetAnchors(Vec2 min, Vec2 max);
    void SetAnchor(Anchor anchor);
    Vec2 Pivot() const { return pivot; }
    void SetPivot(Vec2 newPivot);

    // The pivot's position, relative to its anchor. Moving the object in other ways changes it too.
    Vec2 AnchoredPosition() const;
    void SetAnchoredPosition(Vec2 position);
    Vec2 SizeDelta() const { return sizeDelta; } // the size beyond what the anchors give
    void SetSizeDelta(Vec2 delta);
    Vec2 Size() const { return size; }
    void SetSize(Vec2 newSize);
    Vec2 OffsetMin() const; // of the lower left corner from its anchor, and of the upper right one
    Vec2 OffsetMax() const;
    void SetOffsets(Vec2 min, Vec2 max);
    void StretchToParent();

    Rect LocalRect() const { return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y}; }
    std::array<Vec3, 4> WorldCorners() const; // from the lower left, clockwise
    bool Contains(Vec3 worldPoint) const;
    RectTransform* Parent() const { return Owner().Parent() ? Owner().Parent()->rect : nullptr; }
    Canvas* FindCanvas() const;

    // ---- in layout groups
    Fit fit = Fit::None;
    float grow = 0;        // the part of spare room that it takes in a row or column
    bool floating = false; // the group leaves it alone
    void MarkLayout();     // the size that it prefers has changed
    void Rebuild();        // now, with all that is inside
    static void RebuildMarked();

    // Components of the same object; each sets its own pointer.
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
    bool Fits(int axis) const;
    bool IsStretched(int axis) const;
    float Preferred(int axis) const;
    float Wanted(int axis) const; // what a group should give it
    void SetSizeAlong(int axis, float length);
    void Arrange(int axis, bool sized);
    void Place(bool pivotMoved = false);

    Vec2 anchorMin{0.5f, 0.5f}, anchorMax{0.5f, 0.5f}, pivot{0.5f, 0.5f}, sizeDelta;
    Vec2 size;
    bool sized[2] = {};  // whether its size was set explicitly, not by a group
    Vec2 reference;      // the anchor, from the parent's pivot
    Vec2 anchored, held; // the position asked for, and where that put the object
    bool marked = false;
    Handle<RectTransform> formerParent;
};

inline float& Along(Vec2& v, int axis) { return axis ? v.y : v.x; }
inline float Along(const Vec2& v, int axis) { return axis ? v.y : v.x; }

}
