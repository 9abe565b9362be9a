#include "engine/canvas/LayoutGroup.h"

namespace engine {

REGISTER_COMPONENT(LayoutGroup)
DEFINE_FIELDS(LayoutGroup, arrangement, spacing, padding, align, stretch, reversed, cellSize, columns)

std::span<const char* const> NamesOf(Arrangement) {
    static const char* const names[] = {"row", "column", "grid"};
    return names;
}

void LayoutGroup::OnAttach() { RectTransform::Of(Owner()).layout = this; }
void LayoutGroup::OnDetach() { Owner().rect->layout = nullptr; }
void LayoutGroup::OnEnable() { Owner().rect->MarkLayout(); }

std::vector<RectTransform*> LayoutGroup::Items() const {
    std::vector<RectTransform*> items;
    for (auto& child : Owner().Children())
        if (child->IsActive() && child->rect && !child->rect->floating) items.push_back(child->rect);
    if (reversed) std::reverse(items.begin(), items.end());
    return items;
}

float LayoutGroup::Wanted(const RectTransform& item, int axis) const {
    // A growing one has the size that it got last time; it starts from nothing again.
    return item.grow > 0 && axis == MainAxis() && !item.Fits(axis) ? 0 : item.Wanted(axis);
}

int LayoutGroup::ColumnCount(int items) const {
    float room = Owner().rect->Size().x - Around(0) + spacing.x;
    int count = columns > 0 ? columns : int(room / std::max(1.f, cellSize.x + spacing.x));
    return std::clamp(count, 1, std::max(1, items));
}

float LayoutGroup::Lead(int axis) const {
    int index = std::min(int(align), int(Anchor::BottomRight));
    return float(axis ? index / 3 : index % 3) / 2;
}

float LayoutGroup::Preferred(int axis) const {
    std::vector<RectTransform*> items = Items();
    int count = int(items.size());
    float length = 0;
    if (arrangement == Arrangement::Grid) {
        int wide = columns > 0 ? std::min(columns, count) : axis ? ColumnCount(count) : count;
        count = axis && wide ? (count + wide - 1) / wide : wide;
        length = float(count) * Along(cellSize, axis);
    } else {
        for (RectTransform* item : items) {
            float wanted = Wanted(*item, axis);
            length = axis == MainAxis() ? length + wanted : std::max(length, wanted);
        }
        if (axis != MainAxis()) count = 1;
    }
    return length + Along(spacing, axis) * float(std::max(0, count - 1)) + Around(axis);
}

void LayoutGroup::Arrange(int axis) {
    if (arrangement == Arrangement::Grid)
        ArrangeGrid(axis);
    else if (axis == MainAxis())
        ArrangeLine(axis);
    else
        ArrangeAcross(axis);
}

void LayoutGroup::ArrangeLine(int axis) {
    std::vector<RectTransform*> items = Items();
    float spare = Along(Owner().rect->Size(), axis) - Preferred(axis), grow = 0, gives = 0;
    for (RectTransform* item : items) {
        grow += item->grow;
        if (axis == 0 && item->Fits(axis)) gives += Wanted(*item, axis);
    }
    const bool grows = grow > 0 && spare > 0;
    // What has no size of its own makes room for the rest: texts shrink.
    const float kept = spare < 0 && gives > 0 ? std::max(0.f, 1 + spare / gives) : 1;
    float from = Before(axis) + (grows || kept < 1 ? 0 : spare * Lead(axis));
    for (RectTransform* item : items) {
        float length = Wanted(*item, axis) + (grows ? spare * item->grow / grow : 0);
        if (item->Fits(axis)) length *= kept;
        Put(*item, axis, from, length);
        from += length + Along(spacing, axis);
    }
}

void LayoutGroup::ArrangeAcross(int axis) {
    float room = Along(Owner().rect->Size(), axis) - Around(axis);
    for (RectTransform* item : Items()) {
        float length = stretch ? room : Wanted(*item, axis);
        Put(*item, axis, Before(axis) + (room - length) * Lead(axis), length);
    }
}

void LayoutGroup::ArrangeGrid(int axis) {
    std::vector<RectTransform*> items = Items();
    int count = int(items.size()), wide = ColumnCount(count), lines = axis ? (count + wide - 1) / wide : wide;
    float length = Along(cellSize, axis), step = length + Along(spacing, axis);
    float spare =
        Along(Owner().rect->Size(), axis) - Around(axis) - (step * float(lines) - Along(spacing, axis));
    for (int i = 0; i < count; i++)
        Put(*items[std::size_t(i)], axis,
            Before(axis) + spare * Lead(axis) + step * float(axis ? i / wide : i % wide), length);
}

// `from` counts from the left or the top.
void LayoutGroup::Put(RectTransform& item, int axis, float from, float length) const {
    item.SetSizeAlong(axis, length);
    Rect outer = Owner().rect->LocalRect();
    float low = axis ? outer.y + outer.height - from - length : outer.x + from;
    Vec2 position = item.AnchoredPosition();
    Along(position, axis) = low + Along(item.pivot, axis) * length - Along(item.reference, axis);
    item.SetAnchoredPosition(position);
}

}
