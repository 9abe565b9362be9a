#include "engine/canvas/RectTransform.h"

#include "engine/base/Guard.h"
#include "engine/canvas/Canvas.h"
#include "engine/canvas/Graphic.h"
#include "engine/canvas/LayoutGroup.h"

namespace engine {

REGISTER_COMPONENT(RectTransform)

std::span<const char* const> NamesOf(Anchor) {
    static const char* const names[] = {"top-left",     "top",       "top-right",   "left",
                                        "center",       "right",     "bottom-left", "bottom",
                                        "bottom-right", "fill",      "fill-top",    "fill-middle",
                                        "fill-bottom",  "fill-left", "fill-center", "fill-right"};
    return names;
}

std::span<const char* const> NamesOf(Fit) {
    static const char* const names[] = {"none", "width", "height", "both"};
    return names;
}

namespace {
std::vector<Handle<RectTransform>> marked;

// Meanwhile, sizes that change don't ask for another layout.
bool arranging = false;
struct Arranging {
    bool outer = std::exchange(arranging, true);
    ~Arranging() { arranging = outer; }
};

Vec2 PartOf(Vec2 min, Vec2 max, Vec2 part) { return min + (max - min) * part; }
}

RectTransform& RectTransform::Of(Object& object) {
    return object.rect ? *object.rect : object.Add<RectTransform>();
}

void RectTransform::VisitFields(FieldVisitor& visitor) {
    auto preset = Anchor(-1);
    visitor("anchor", preset);
    if (int(preset) >= 0) SetAnchor(preset);
    Vec4 anchors{anchorMin.x, anchorMin.y, anchorMax.x, anchorMax.y};
    const Vec4 before = anchors;
    visitor("anchors", anchors);
    if (anchors != before) SetAnchors({anchors.x, anchors.y}, {anchors.z, anchors.w});
    Vec2 newPivot = pivot;
    visitor("pivot", newPivot);
    SetPivot(newPivot);

    // One attribute may hold both axes, though a filling one has no size of its own.
    auto ownAxes = [this](Vec2 value, Vec2 other) {
        return Vec2{IsStretched(0) ? other.x : value.x, IsStretched(1) ? other.y : value.y};
    };
    Vec2 position = AnchoredPosition(), newSize = sizeDelta;
    visitor("position", position);
    visitor("size", newSize);
    SetAnchoredPosition(ownAxes(position, AnchoredPosition()));
    SetSizeDelta(ownAxes(newSize, sizeDelta));

    Vec2 min = OffsetMin(), max = OffsetMax();
    Vec4 inset{-max.y, -max.x, min.y, min.x};
    const Vec4 insetBefore = inset;
    visitor("inset", inset);
    if (inset != insetBefore) {
        Vec2 low = ownAxes(min, {inset.w, inset.z}), high = ownAxes(max, {-inset.y, -inset.x});
        SetOffsets(low, high);
    }
    visitor("fit", fit);
    visitor("grow", grow);
    visitor("floating", floating);
}

void RectTransform::OnAttach() {
    Owner().rect = this;
    held = Owner().LocalPosition().XY();
    OnTreeMove();
}

void RectTransform::OnTreeMove() {
    if (formerParent && formerParent.Get() != Parent()) formerParent->MarkLayout();
    formerParent = Parent();
    Place();
    MarkLayout();
}

void RectTransform::OnEnable() { MarkLayout(); }

void RectTransform::OnDisable() {
    if (RectTransform* parent = Parent(); parent && parent->layout) parent->MarkLayout();
}

// ---- place

bool RectTransform::Fits(int axis) const {
    if (fit == Fit::Both || fit == (axis ? Fit::Height : Fit::Width)) return true;
    const RectTransform* outer =
        layout && !sized[axis] && !floating && !IsStretched(axis) ? Parent() : nullptr;
    return outer && outer->layout && (grow == 0 || axis != outer->layout->MainAxis());
}

bool RectTransform::IsStretched(int axis) const { return Along(anchorMin, axis) != Along(anchorMax, axis); }

void RectTransform::SetAnchors(Vec2 min, Vec2 max) {
    // Sizes and positions of a filling axis mean something else than those of a held one.
    Vec2 position = AnchoredPosition();
    for (int axis = 0; axis < 2; axis++) {
        bool stretches = Along(min, axis) != Along(max, axis);
        if (stretches != IsStretched(axis)) Along(sizeDelta, axis) = Along(position, axis) = 0;
    }
    anchorMin = min;
    anchorMax = max;
    SetAnchoredPosition(position);
    Place();
}

void RectTransform::SetAnchor(Anchor anchor) {
    constexpr float kSides[] = {0, 0.5f, 1};
    int index = int(anchor);
    Vec2 min, max, newPivot{0.5f, 0.5f};
    if (anchor == Anchor::Fill) {
        max = {1, 1};
    } else if (index >= int(Anchor::FillLeft)) {
        newPivot.x = min.x = max.x = kSides[index - int(Anchor::FillLeft)];
        max.y = 1;
    } else if (index >= int(Anchor::FillTop)) {
        newPivot.y = min.y = max.y = kSides[2 - (index - int(Anchor::FillTop))];
        max.x = 1;
    } else {
        newPivot = min = max = {kSides[index % 3], kSides[2 - index / 3]};
    }
    SetPivot(newPivot);
    SetAnchors(min, max);
}

void RectTransform::SetPivot(Vec2 newPivot) {
    if (pivot == newPivot) return;
    pivot = newPivot;
    Place(true);
}

Vec2 RectTransform::AnchoredPosition() const {
    Vec2 now = Owner().LocalPosition().XY();
    return now == held ? anchored : now - reference;
}

void RectTransform::SetAnchoredPosition(Vec2 position) {
    anchored = position;
    held = reference + position;
    Owner().SetLocalPosition({held.x, held.y, Owner().LocalPosition().z});
}

void RectTransform::SetSizeDelta(Vec2 delta) {
    if (sizeDelta == delta) return;
    for (int axis : {0, 1})
        if (!arranging && Along(sizeDelta, axis) != Along(delta, axis)) sized[axis] = Along(delta, axis) != 0;
    sizeDelta = delta;
    Place();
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

void RectTransform::Place(bool pivotMoved) {
    Rect outer;
    if (RectTransform* parent = Parent()) outer = parent->LocalRect();
    Vec2 newSize = (anchorMax - anchorMin) * outer.Size() + sizeDelta;
    Vec2 newReference = outer.Min() + PartOf(anchorMin, anchorMax, pivot) * outer.Size();
    if (newReference != reference) {
        Vec2 position = AnchoredPosition();
        reference = newReference;
        SetAnchoredPosition(position);
    }
    if (newSize == size && !pivotMoved) return;
    size = newSize;
    for (auto& child : Owner().Children())
        if (child->rect) child->rect->Place();
    if (!arranging) MarkLayout();
}

std::array<Vec3, 4> RectTransform::WorldCorners() const {
    Rect r = LocalRect();
    Vec2 a = r.Min(), b = r.Max();
    return {Owner().ToWorld({a.x, a.y, 0}), Owner().ToWorld({a.x, b.y, 0}), Owner().ToWorld({b.x, b.y, 0}),
            Owner().ToWorld({b.x, a.y, 0})};
}

bool RectTransform::Contains(Vec3 worldPoint) const {
    // Only x and y count; the canvas is flat.
    const Matrix& m = Owner().WorldMatrix();
    float det = m.m[0] * m.m[5] - m.m[4] * m.m[1];
    if (det == 0) return false;
    float x = worldPoint.x - m.m[12], y = worldPoint.y - m.m[13];
    return LocalRect().Contains({(x * m.m[5] - y * m.m[4]) / det, (y * m.m[0] - x * m.m[1]) / det});
}

Canvas* RectTransform::FindCanvas() const { return Owner().GetInParents<Canvas>(); }

// ---- groups

void RectTransform::MarkLayout() {
    if (arranging || !Owner().IsActive()) return; // marked again when it is switched on
    RectTransform* top = this;
    while (RectTransform* parent = top->Parent()) {
        if (!parent->layout) break;
        top = parent;
    }
    if (top->marked || (!top->layout && top->fit == Fit::None)) return;
    top->marked = true;
    engine::marked.push_back(*top);
}

void RectTransform::Rebuild() {
    if (!Owner().IsActive()) return;
    Arranging now;
    for (int axis : {0, 1}) Arrange(axis, false);
}

void RectTransform::RebuildMarked() {
    for (std::size_t i = 0; i < engine::marked.size(); i++) {
        RectTransform* rect = engine::marked[i].Get();
        if (!rect) continue;
        rect->marked = false;
        RunGuarded("canvas layout", [&] { rect->Rebuild(); });
    }
    engine::marked.clear();
}

float RectTransform::Preferred(int axis) const {
    if (layout && layout->IsActive()) return layout->Preferred(axis);
    if (graphic) return graphic->Preferred(axis);
    return Along(size, axis);
}

float RectTransform::Wanted(int axis) const { return Fits(axis) ? Preferred(axis) : Along(size, axis); }

void RectTransform::Arrange(int axis, bool sized) {
    if (Fits(axis) && !sized) SetSizeAlong(axis, Preferred(axis));
    bool arranges = layout && layout->IsActive();
    if (arranges) layout->Arrange(axis);
    for (auto& child : Owner().Children())
        if (child->rect && child->IsActive()) child->rect->Arrange(axis, arranges && !child->rect->floating);
}

}
