// Puts the children of its object in a row, column or grid. It does so only after a size, the number or the
// order of children has changed: children that are moved by hand meanwhile stay where they are.
// Switched off, it leaves everything alone. After changing its values call RectTransform::MarkLayout.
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
    Vec4 padding;                   // top, right, bottom, left
    Anchor align = Anchor::TopLeft; // of all together, and of each in its row or column
    bool stretch = false;           // children get the whole width of a column, or height of a row
    bool reversed = false;          // the last child comes first
    Vec2 cellSize{100, 100};        // of a grid
    int columns = 0;                // of a grid; 0: as many as fit

    void OnAttach() override;
    void OnDetach() override;
    void OnEnable() override;

private:
    friend class RectTransform;
    std::vector<RectTransform*> Items() const;
    float Wanted(const RectTransform& item, int axis) const;
    int MainAxis() const { return arrangement == Arrangement::Row ? 0 : 1; }
    int ColumnCount(int items) const;
    float Before(int axis) const { return axis ? padding.x : padding.w; } // left or top
    float Around(int axis) const { return axis ? padding.x + padding.z : padding.y + padding.w; }
    float Lead(int axis) const; // 0 at the left or top, 1 at the other end
    float Preferred(int axis) const;
    void Arrange(int axis);
    void ArrangeLine(int axis);
    void ArrangeAcross(int axis);
    void ArrangeGrid(int axis);
    void Put(RectTransform& item, int axis, float from, float length) const;
};

}
