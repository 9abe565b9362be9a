#include "engine/canvas/RectTransform.h"

#include "engine/base/Guard.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Graphic.h"
#include "engine/canvas/LayoutGroup.h"

namespace engine {

REGISTER_COMPONENT(RectTransform)

static constexpr const char* kAnchorNames[] = {"top-left",     "top",       "top-right",   "left",
                                               "center",       "right",     "bottom-left", "bottom",
                                               "bottom-right", "fill",      "fill-top",    "fill-middle",
                                               "fill-bottom",  "fill-left", "fill-center", "fill-right"};
static_assert(std::size(kAnchorNames) == std::size_t(Anchor::FillRight) + 1);
std::span<const char* const> NamesOf(Anchor) { return kAnchorNames; }

static constexpr const char* kFitNames[] = {"none", "width", "height", "both"};
static_assert(std::size(kFitNames) == std::size_t(Fit::Both) + 1);
std::span<const char* const> NamesOf(Fit) { return kFitNames; }

namespace {

std::vector<Handle<RectTransform>> markedRects; // to be arranged

// While groups arrange their children, sizes that change don't ask for another layout, which this one
// reaches, and don't count as the children's own.
bool isArranging = false;
class Arranging {
public:
    Arranging() : wasArranging(isArranging) { isArranging = true; }
    ~Arranging() { isArranging = wasArranging; }

private:
    const bool wasArranging;
};

Vec2 PartOf(Vec2 min, Vec2 max, Vec2 part) { return min + (max - min) * part; }

}

RectTransform& RectTransform::Of(Object& object) {
    return object.rect ? *object.rect : object.Add<RectTransform>();
}

// ---- fields of layouts
// Some write the same numbers: `anchor` and `anchors`, or `size` and `inset`. So only those count that a
// layout has changed, and anchors come first, since they decide what the others mean.

void RectTransform::VisitFields(FieldVisitor& visitor) {
    VisitAnchors(visitor);
    VisitPlace(visitor);
    visitor("fit", fit);
    visitor("grow", grow);
    visitor("floating", floating);
}

void RectTransform::VisitAnchors(FieldVisitor& visitor) {
    constexpr auto kNone = Anchor(-1); // stays unless the layout has one
    Anchor preset = kNone;
    visitor("anchor", preset);
    if (preset != kNone) SetAnchor(preset);
    Vec4 anchors{anchorMin.x, anchorMin.y, anchorMax.x, anchorMax.y};
    const Vec4 before = anchors;
    visitor("anchors", anchors);
    if (anchors != before) SetAnchors({anchors.x, anchors.y}, {anchors.z, anchors.w});
    Vec2 newPivot = pivot;
    visitor("pivot", newPivot);
    SetPivot(newPivot);
}

void RectTransform::VisitPlace(FieldVisitor& visitor) {
    Vec2 newPosition = AnchoredPosition(), newSize = sizeDelta;
    visitor("position", newPosition);
    visitor("size", newSize);
    SetAnchoredPosition(OnFreeAxes(newPosition, AnchoredPosition()));
    SetSizeDelta(OnFreeAxes(newSize, sizeDelta));

    const Vec2 min = OffsetMin(), max = OffsetMax();
    Vec4 inset{-max.y, -max.x, min.y, min.x};
    const Vec4 before = inset;
    visitor("inset", inset);
    if (inset != before)
        SetOffsets(OnFreeAxes(min, {inset.w, inset.z}), OnFreeAxes(max, {-inset.y, -inset.x}));
}

// Attributes have numbers for both axes, though one that fills has none of its own: there the other counts.
Vec2 RectTransform::OnFreeAxes(Vec2 value, Vec2 other) const {
    return {IsStretched(0) ? other.x : value.x, IsStretched(1) ? other.y : value.y};
}

// ---- its object

void RectTransform::OnAttach() {
    Owner().rect = this;
    objectPlace = Owner().LocalPosition().XY();
    OnTreeMove();
}

void RectTransform::OnTreeMove() {
    if (formerParent && formerParent.Get() != Parent()) formerParent->MarkLayout();
    formerParent = Parent();
    FollowParent();
    MarkLayout();
}

void RectTransform::OnEnable() { MarkLayout(); }

void RectTransform::OnDisable() {
    if (RectTransform* parent = Parent(); parent && parent->layout) parent->MarkLayout();
}

// ---- place and size

bool RectTransform::IsStretched(int axis) const { return Along(anchorMin, axis) != Along(anchorMax, axis); }

void RectTransform::SetAnchors(Vec2 min, Vec2 max) {
    Vec2 newPosition = AnchoredPosition();
    for (int axis : {0, 1}) {
        const bool stretches = Along(min, axis) != Along(max, axis);
        if (stretches == IsStretched(axis)) continue;
        // From now on, the numbers mean something else there.
        Along(sizeDelta, axis) = 0;
        Along(newPosition, axis) = 0;
    }
    anchorMin = min;
    anchorMax = max;
    SetAnchoredPosition(newPosition);
    FollowParent();
}

void RectTransform::SetAnchor(Anchor anchor) {
    struct Anchors {
        Vec2 min, max;
    };
    static constexpr Anchors kAnchors[] = {
        {{0, 1}, {0, 1}},       {{0.5f, 1}, {0.5f, 1}},       {{1, 1}, {1, 1}}, // the top row
        {{0, 0.5f}, {0, 0.5f}}, {{0.5f, 0.5f}, {0.5f, 0.5f}}, {{1, 0.5f}, {1, 0.5f}},
        {{0, 0}, {0, 0}},       {{0.5f, 0}, {0.5f, 0}},       {{1, 0}, {1, 0}},
        {{0, 0}, {1, 1}},                                                       // Fill
        {{0, 1}, {1, 1}},       {{0, 0.5f}, {1, 0.5f}},       {{0, 0}, {1, 0}}, // as wide as the parent
        {{0, 0}, {0, 1}},       {{0.5f, 0}, {0.5f, 1}},       {{1, 0}, {1, 1}}, // as high
    };
    static_assert(std::size(kAnchors) == std::size_t(Anchor::FillRight) + 1);
    const auto& [min, max] = kAnchors[std::size_t(anchor)];
    SetPivot(PartOf(min, max, {0.5f, 0.5f}));
    SetAnchors(min, max);
}

void RectTransform::SetPivot(Vec2 newPivot) {
    if (pivot == newPivot) return;
    pivot = newPivot;
    FollowParent();
    LeadChildren();
}

Vec2 RectTransform::AnchoredPosition() const {
    const Vec2 place = Owner().LocalPosition().XY();
    return place == objectPlace ? position : place - anchorPlace;
}

void RectTransform::SetAnchoredPosition(Vec2 newPosition) {
    position = newPosition;
    objectPlace = anchorPlace + newPosition;
    Owner().SetLocalPosition({objectPlace.x, objectPlace.y, Owner().LocalPosition().z});
}

void RectTransform::SetSizeDelta(Vec2 delta) {
    if (sizeDelta == delta) return;
    for (int axis : {0, 1})
        if (!isArranging && Along(sizeDelta, axis) != Along(delta, axis))
            hasOwnLength[axis] = Along(delta, axis) != 0;
    sizeDelta = delta;
    FollowParent();
}

void RectTransform::SetSize(Vec2 newSize) { SetSizeDelta(sizeDelta + newSize - size); }

void RectTransform::SetSizeAlong(int axis, float length) {
    Vec2 newSize = size;
    Along(newSize, axis) = length;
    SetSize(newSize);
}

Vec2 RectTransform::OffsetMin() const { return AnchoredPosition() - sizeDelta * pivot; }
Vec2 RectTransform::OffsetMax() const { return AnchoredPosition() + sizeDelta * (Vec2{1, 1} - pivot); }

void RectTransform::SetOffsets(Vec2 min, Vec2 max) {
    SetSizeDelta(max - min);
    SetAnchoredPosition(PartOf(min, max, pivot));
}

void RectTransform::StretchToParent() {
    SetAnchors({0, 0}, {1, 1});
    SetOffsets({}, {});
}

// Computes place and size anew, and then those of all children.
void RectTransform::FollowParent() {
    const RectTransform* parent = Parent();
    const Rect outer = parent ? parent->LocalRect() : Rect{};
    const Vec2 newSize = (anchorMax - anchorMin) * outer.Size() + sizeDelta;
    const Vec2 newAnchorPlace = outer.Min() + PartOf(anchorMin, anchorMax, pivot) * outer.Size();
    if (newAnchorPlace != anchorPlace) {
        const Vec2 samePosition = AnchoredPosition();
        anchorPlace = newAnchorPlace;
        SetAnchoredPosition(samePosition);
    }
    if (newSize == size) return;
    size = newSize;
    LeadChildren();
}

void RectTransform::LeadChildren() {
    for (auto& child : Owner().Children())
        if (child->rect) child->rect->FollowParent();
    if (!isArranging) MarkLayout();
}

std::array<Vec3, 4> RectTransform::WorldCorners() const {
    const Vec2 a = LocalRect().Min(), b = LocalRect().Max();
    return {Owner().ToWorld({a.x, a.y, 0}), Owner().ToWorld({a.x, b.y, 0}), Owner().ToWorld({b.x, b.y, 0}),
            Owner().ToWorld({b.x, a.y, 0})};
}

bool RectTransform::Contains(Vec3 worldPoint) const {
    // The canvas is flat: x and y are two equations, where inverting the matrix has more.
    const Matrix& m = Owner().WorldMatrix();
    const float determinant = m.m[0] * m.m[5] - m.m[4] * m.m[1];
    if (determinant == 0) return false;
    const float x = worldPoint.x - m.m[12], y = worldPoint.y - m.m[13];
    return LocalRect().Contains(
        {(x * m.m[5] - y * m.m[4]) / determinant, (y * m.m[0] - x * m.m[1]) / determinant});
}

Canvas* RectTransform::FindCanvas() const { return Owner().GetInParents<Canvas>(); }

// ---- layout groups

void RectTransform::MarkLayout() {
    if (isArranging || !Owner().IsActive()) return; // it is marked again when it is switched on
    RectTransform* outermost = this; // of the groups that it stands in: its size changes them all
    while (RectTransform* parent = outermost->Parent()) {
        if (!parent->layout) break; // one that is switched off may be about to be switched on
        outermost = parent;
    }
    const bool hasLayout = outermost->layout || outermost->fit != Fit::None;
    if (outermost->isMarked || !hasLayout) return;
    outermost->isMarked = true;
    markedRects.push_back(*outermost);
}

void RectTransform::RebuildMarked() {
    for (std::size_t i = 0; i < markedRects.size(); i++) { // by index: who reads of an error may mark others
        RectTransform* rect = markedRects[i].Get();
        if (!rect) continue;
        rect->isMarked = false;
        RunGuarded("canvas layout", [&] { rect->Rebuild(); });
    }
    markedRects.clear();
}

void RectTransform::Rebuild() {
    if (!Owner().IsActive()) return;
    const Arranging arranging;
    for (int axis : {0, 1}) Arrange(axis, false);
}

void RectTransform::Arrange(int axis, bool hasLengthFromGroup) {
    if (Fits(axis) && !hasLengthFromGroup) SetSizeAlong(axis, Preferred(axis));
    const bool arrangesChildren = layout && layout->IsActive();
    if (arrangesChildren) layout->Arrange(axis);
    for (auto& child : Owner().Children())
        if (child->rect && child->IsActive())
            child->rect->Arrange(axis, arrangesChildren && !child->rect->floating);
}

bool RectTransform::Fits(int axis) const {
    return fit == Fit::Both || fit == (axis ? Fit::Height : Fit::Width) || IsFreeInGroup(axis);
}

// A group inside a group that was given no length on this axis, and doesn't grow. Groups that are switched
// off count too: they keep the sizes that they had.
bool RectTransform::IsFreeInGroup(int axis) const {
    const RectTransform* outer = Parent();
    if (!layout || !outer || !outer->layout) return false;
    const bool grows = grow != 0 && axis == outer->layout->MainAxis();
    return !grows && !floating && !hasOwnLength[axis] && !IsStretched(axis);
}

float RectTransform::Preferred(int axis) const {
    if (layout && layout->IsActive()) return layout->Preferred(axis);
    if (graphic) return graphic->Preferred(axis);
    return Along(size, axis);
}

float RectTransform::Wanted(int axis) const { return Fits(axis) ? Preferred(axis) : Along(size, axis); }

}
