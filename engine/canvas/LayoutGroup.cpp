#include "engine/canvas/LayoutGroup.h"

#include "engine/base/Guard.h"

namespace engine {

REGISTER_COMPONENT(LayoutGroup)
DEFINE_FIELDS(LayoutGroup, arrangement, spacing, padding, align, stretch, reversed, cellSize, columns)

static constexpr const char* kArrangementNames[] = {"row", "column", "grid"};
static_assert(std::size(kArrangementNames) == std::size_t(Arrangement::Grid) + 1);
std::span<const char* const> NamesOf(Arrangement) { return kArrangementNames; }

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

float LayoutGroup::WantedBy(const RectTransform& item, int axis) const {
    // One that grows has the length that it got last time, but should get what is spare now.
    const bool onlyGrows = item.grow > 0 && axis == MainAxis() && !item.Fits(axis);
    return onlyGrows ? 0 : item.Wanted(axis);
}

int LayoutGroup::ColumnCount(int items) const {
    const float room = Owner().rect->Size().x - PaddingAround(0) + spacing.x;
    const int count = columns > 0 ? columns : int(room / std::max(1.f, cellSize.x + spacing.x));
    return std::clamp(count, 1, std::max(1, items));
}

// The columns of a grid (axis 0), or its rows.
int LayoutGroup::LineCount(int items, int axis) const {
    const int wide = ColumnCount(items);
    return axis ? (items + wide - 1) / wide : wide;
}

float LayoutGroup::PartBefore(int axis) const {
    if (align > Anchor::BottomRight) throw Fault("a layout group can't be aligned to fill");
    const int index = int(align); // in three rows of three
    return float(axis ? index / 3 : index % 3) / 2;
}

float LayoutGroup::Preferred(int axis) const {
    const std::vector<RectTransform*> items = Items();
    int count = int(items.size()); // of those side by side
    float length = 0;
    if (arrangement == Arrangement::Grid) {
        // A grid that may choose its width would have all items in one row.
        const int widest = columns > 0 ? std::min(columns, count) : count;
        count = axis ? LineCount(count, axis) : widest;
        length = float(count) * Along(cellSize, axis);
    } else if (axis == MainAxis()) {
        for (const RectTransform* item : items) length += WantedBy(*item, axis);
    } else {
        for (const RectTransform* item : items) length = std::max(length, WantedBy(*item, axis));
        count = 1;
    }
    return length + Along(spacing, axis) * float(std::max(0, count - 1)) + PaddingAround(axis);
}

void LayoutGroup::Arrange(int axis) {
    if (arrangement == Arrangement::Grid)
        ArrangeGrid(axis);
    else if (axis == MainAxis())
        ArrangeAlong(axis);
    else
        ArrangeAcross(axis);
}

void LayoutGroup::ArrangeAlong(int axis) {
    const std::vector<RectTransform*> items = Items();
    const float spare = Along(Owner().rect->Size(), axis) - Preferred(axis); // negative: they don't fit
    float sumOfGrow = 0, canShrink = 0;
    for (const RectTransform* item : items) {
        sumOfGrow += item->grow;
        if (axis == 0 && item->Fits(axis)) canShrink += WantedBy(*item, axis);
    }
    const bool grows = sumOfGrow > 0 && spare > 0;
    // What has no width of its own makes room for the rest: texts shrink.
    const float kept = spare < 0 && canShrink > 0 ? std::max(0.f, 1 + spare / canShrink) : 1;
    const bool isFilled = grows || kept < 1;
    float from = PaddingBefore(axis) + (isFilled ? 0 : spare * PartBefore(axis));
    for (RectTransform* item : items) {
        float length = WantedBy(*item, axis) + (grows ? spare * item->grow / sumOfGrow : 0);
        if (item->Fits(axis)) length *= kept;
        Put(*item, axis, from, length);
        from += length + Along(spacing, axis);
    }
}

void LayoutGroup::ArrangeAcross(int axis) {
    const float room = Along(Owner().rect->Size(), axis) - PaddingAround(axis);
    for (RectTransform* item : Items()) {
        const float length = stretch ? room : WantedBy(*item, axis);
        Put(*item, axis, PaddingBefore(axis) + (room - length) * PartBefore(axis), length);
    }
}

void LayoutGroup::ArrangeGrid(int axis) {
    const std::vector<RectTransform*> items = Items();
    const int count = int(items.size()), wide = ColumnCount(count), lines = LineCount(count, axis);
    const float length = Along(cellSize, axis), step = length + Along(spacing, axis);
    const float room = Along(Owner().rect->Size(), axis) - PaddingAround(axis);
    const float spare = room - (step * float(lines) - Along(spacing, axis));
    for (int i = 0; i < count; i++) {
        const int line = axis ? i / wide : i % wide;
        const float from = PaddingBefore(axis) + spare * PartBefore(axis) + step * float(line);
        Put(*items[std::size_t(i)], axis, from, length);
    }
}

void LayoutGroup::Put(RectTransform& item, int axis, float from, float length) const {
    item.SetSizeAlong(axis, length);
    const Rect outer = Owner().rect->LocalRect();
    const float low = axis ? outer.y + outer.height - from - length : outer.x + from; // y runs up
    Vec2 position = item.AnchoredPosition();
    Along(position, axis) = low + Along(item.pivot, axis) * length - Along(item.anchorPlace, axis);
    item.SetAnchoredPosition(position);
}

}
