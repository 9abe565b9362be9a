// Puts the children of its object in a row, column or grid. It does so only after a size, the number or the
// order of children has changed: children that are moved by hand meanwhile stay where they are. Switched off,
// it leaves everything alone. After changing its values call RectTransform::MarkLayout.
//
// All widths are arranged before the heights, as texts need less height where they are wide. So most
// functions are for one axis: 0 for the width, 1 for the height. Places count from the left, or from the top.
#pragma once
#include "engine/canvas/RectTransform.h"

namespace engine {

enum class Arrangement { Row, Column, Grid };
std::span<const char* const> NamesOf(Arrangement);

class LayoutGroup final : public Component {
public:
    COMPONENT_FIELDS()
    Arrangement arrangement = Arrangement::Column;
    Vec2 spacing;
    Vec4 padding; // top, right, bottom, left
    // Of all together, and of each in its row or column. Only the nine that don't fill.
    Anchor align = Anchor::TopLeft;
    bool stretch = false;    // children get the whole width of a column, or height of a row
    bool reversed = false;   // the last child comes first
    Vec2 cellSize{100, 100}; // of a grid
    int columns = 0;         // of a grid; 0: as many as fit into its width

    void OnAttach() override;
    void OnDetach() override;
    void OnEnable() override;

private:
    friend class RectTransform;
    std::vector<RectTransform*> Items() const; // the children that it arranges, in their order
    float Preferred(int axis) const;           // the length that suits the items
    void Arrange(int axis);
    void ArrangeAlong(int axis);  // one after another, in the direction of a row or column
    void ArrangeAcross(int axis); // in its other direction
    void ArrangeGrid(int axis);
    void Put(RectTransform& item, int axis, float from, float length) const;

    int MainAxis() const { return arrangement == Arrangement::Row ? 0 : 1; }
    float WantedBy(const RectTransform& item, int axis) const;
    int ColumnCount(int items) const; // of a grid
    int LineCount(int items, int axis) const;
    float PaddingBefore(int axis) const { return axis ? padding.x : padding.w; }
    float PaddingAround(int axis) const { return axis ? padding.x + padding.z : padding.y + padding.w; }
    float PartBefore(int axis) const; // of spare room: 0 at the left or top, 1 at the other end
};

}
