// The kinds of transitions that layouts can name. Each says which value of its target it changes.
#include "engine/animation/Animator.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Graphic.h"
#include "game/ui/framework/transition/CustomGetter.h"
#include "game/ui/framework/transition/TweenTransition.h"

using namespace engine;

namespace game {

namespace {

// ---- what can be moved

constexpr int kX = 1, kY = 2, kZ = 4, kAll = kX | kY | kZ; // axes

// A value of an object or of a part of it, as far as these axes.
struct Subject {
    Entity* entity = nullptr; // null: there is nothing to move
    TweenProperty property{}; // of this kind of entity, which it doesn't check
    int axes = kAll;

    void Set(Vec3 to) const {
        if (!entity) return;
        Vec4 value = property.read(*entity);
        if (axes & kX) value.x = to.x;
        if (axes & kY) value.y = to.y;
        if (axes & kZ) value.z = to.z;
        property.write(*entity, value);
    }
};

constexpr TweenProperty kGraphicAlpha{
    [](Entity& e) { return Vec4{static_cast<Graphic&>(e).color.a, 0, 0, 0}; },
    [](Entity& e, const Vec4& v) { static_cast<Graphic&>(e).SetAlpha(v.x); }};

// With the depth, which a canvas doesn't show but its objects have.
constexpr TweenProperty kAnchoredPosition3D{
    [](Entity& e) {
        const auto& rect = static_cast<RectTransform&>(e);
        const Vec2 place = rect.AnchoredPosition();
        return Vec4{place.x, place.y, rect.Owner().LocalPosition().z, 0};
    },
    [](Entity& e, const Vec4& v) {
        auto& rect = static_cast<RectTransform&>(e);
        rect.SetAnchoredPosition({v.x, v.y});
        const Vec3 place = rect.Owner().LocalPosition();
        rect.Owner().SetLocalPosition({place.x, place.y, v.z});
    },
};

// Of all that is inside the target if it has a group, else of its own picture or text.
Subject OpacityOf(const Object* target) {
    const RectTransform* rect = target ? target->rect : nullptr;
    if (rect && rect->group) return {rect->group, Tween::kGroupAlpha, kX};
    if (rect && rect->graphic) return {rect->graphic, kGraphicAlpha, kX};
    return {};
}
Subject OnCanvas(const Object* target, const TweenProperty& property, int axes) {
    return {target ? target->rect : nullptr, property, axes};
}

// ---- one value

class ValueTransition : public TweenTransition {
public:
    void ResetState() override {
        if (initGetter)
            GetSubject().Set(initGetter->GetValue());
        else if (initValue)
            GetSubject().Set(*initValue);
    }
    COMPONENT_FIELDS()

protected:
    virtual Subject GetSubject() = 0; // what it changes

    std::optional<Vec3> initValue; // without one it starts from what the target shows
    Vec3 destValue;

private:
    Tween GetTween() override {
        const Subject subject = GetSubject();
        if (!subject.entity) return {};
        const Vec3 dest = destGetter ? destGetter->GetValue() : destValue;
        const auto along = [&subject](int axis, float value) { return subject.axes & axis ? value : kKeep; };
        const Vec4 to{along(kX, dest.x), along(kY, dest.y), along(kZ, dest.z), kKeep};
        return Tween::Of(*subject.entity, subject.property, to, duration);
    }

    Handle<CustomGetter> initGetter, destGetter; // in place of the values
};
DEFINE_DERIVED_FIELDS(ValueTransition, TweenTransition, initValue, destValue, initGetter, destGetter)

class FadeTransition final : public ValueTransition {
public:
    FadeTransition() { destValue = {1, 1, 1}; }

private:
    Subject GetSubject() override { return OpacityOf(target.Get()); }
};
REGISTER_COMPONENT(FadeTransition)

enum class MoveType {
    Local,
    World,
    LocalX,
    LocalY,
    LocalZ,
    WorldX,
    WorldY,
    WorldZ,
    AnchorPos,
    AnchorPosX,
    AnchorPosY,
    AnchorPos3D
};
std::span<const char* const> NamesOf(MoveType) {
    static const char* const names[] = {"local",    "world",    "local-x",  "local-y",
                                        "local-z",  "world-x",  "world-y",  "world-z",
                                        "anchored", "anchor-x", "anchor-y", "anchored-3d"};
    static_assert(std::size(names) == std::size_t(MoveType::AnchorPos3D) + 1);
    return names;
}

class MoveTransition final : public ValueTransition {
public:
    COMPONENT_FIELDS()

private:
    Subject GetSubject() override {
        Object* object = target.Get();
        // In the order of MoveType.
        const Subject subjects[] = {
            {object, Tween::kLocalPosition, kAll},
            {object, Tween::kPosition, kAll},
            {object, Tween::kLocalPosition, kX},
            {object, Tween::kLocalPosition, kY},
            {object, Tween::kLocalPosition, kZ},
            {object, Tween::kPosition, kX},
            {object, Tween::kPosition, kY},
            {object, Tween::kPosition, kZ},
            OnCanvas(object, Tween::kAnchoredPosition, kX | kY),
            OnCanvas(object, Tween::kAnchoredPosition, kX),
            OnCanvas(object, Tween::kAnchoredPosition, kY),
            OnCanvas(object, kAnchoredPosition3D, kAll),
        };
        static_assert(std::size(subjects) == std::size_t(MoveType::AnchorPos3D) + 1);
        return subjects[std::size_t(moveType)];
    }

    MoveType moveType = MoveType::AnchorPos;
};
REGISTER_COMPONENT(MoveTransition)
DEFINE_DERIVED_FIELDS(MoveTransition, ValueTransition, moveType)

enum class EAxis { All, X, Y, Z };
std::span<const char* const> NamesOf(EAxis) {
    static const char* const names[] = {"all", "x", "y", "z"};
    return names;
}
int AxesOf(EAxis axis) {
    constexpr int kAxes[] = {kAll, kX, kY, kZ};
    static_assert(std::size(kAxes) == std::size_t(EAxis::Z) + 1);
    return kAxes[int(axis)];
}

class ScaleTransition final : public ValueTransition {
public:
    ScaleTransition() { destValue = {1, 1, 1}; }
    COMPONENT_FIELDS()

private:
    Subject GetSubject() override { return {target.Get(), Tween::kScale, AxesOf(axis)}; }

    EAxis axis{};
};
REGISTER_COMPONENT(ScaleTransition)
DEFINE_DERIVED_FIELDS(ScaleTransition, ValueTransition, axis)

// The size beyond what the anchors give.
class RectSizeTransition final : public ValueTransition {
public:
    COMPONENT_FIELDS()

private:
    Subject GetSubject() override {
        return OnCanvas(target.Get(), Tween::kSizeDelta, AxesOf(axis) & (kX | kY));
    }

    EAxis axis{};
};
REGISTER_COMPONENT(RectSizeTransition)
DEFINE_DERIVED_FIELDS(RectSizeTransition, ValueTransition, axis)

class RotateTransition final : public TweenTransition {
public:
    void ResetState() override {
        if (!initValue || !target) return;
        const Quat rotation = Quat::Euler(*initValue);
        if (space == Space::World)
            target->SetRotation(rotation);
        else
            target->SetLocalRotation(rotation);
    }
    COMPONENT_FIELDS()

private:
    Tween GetTween() override {
        return target ? Tween::Rotate(*target, destValue, duration, rotateMode, space) : Tween();
    }

    std::optional<Vec3> initValue; // in degrees
    Vec3 destValue;
    RotateMode rotateMode{};
    Space space = Space::Local;
};
REGISTER_COMPONENT(RotateTransition)
DEFINE_DERIVED_FIELDS(RotateTransition, TweenTransition, initValue, destValue, rotateMode, space)

class PathTransition final : public TweenTransition {
public:
    COMPONENT_FIELDS()

private:
    Tween GetTween() override {
        if (!target || path.empty()) return {};
        return Tween::Along(*target, {path, pathType, pathMode, space, resolution}, duration);
    }

    std::vector<Vec3> path;
    TweenPath::Kind pathType{};
    TweenPath::Turn pathMode = TweenPath::Turn::None;
    Space space = Space::Local;
    int resolution = 10;
};
REGISTER_COMPONENT(PathTransition)
DEFINE_DERIVED_FIELDS(PathTransition, TweenTransition, path, pathType, pathMode, space, resolution)

// ---- several at once

// Width and height, each in its own time.
class StretchTransitionMono final : public RunningTransition {
public:
    float Length() override {
        return std::max(horizonDelay + horizonDuration, verticalDelay + verticalDuration);
    }
    void ResetState() override {
        OnCanvas(target.Get(), Tween::kSizeDelta, kX | kY).Set({initSize.x, initSize.y, 0});
    }
    COMPONENT_FIELDS()

private:
    Tween Start() override {
        if (!target || !target->rect) return {};
        Sequence both = Sequence::Create(*this);
        both.Insert(horizonDelay,
                    Tween::Size(*target->rect, {destSize.x, kKeep}, horizonDuration).SetEase(horizonEase));
        both.Insert(verticalDelay,
                    Tween::Size(*target->rect, {kKeep, destSize.y}, verticalDuration).SetEase(verticalEase));
        return both;
    }

    Handle<Object> target;
    Vec2 initSize, destSize; // beyond what the anchors give
    float horizonDuration = 0, verticalDuration = 0, horizonDelay = 0, verticalDelay = 0;
    Ease horizonEase{}, verticalEase{};
};
REGISTER_COMPONENT(StretchTransitionMono)
DEFINE_DERIVED_FIELDS(StretchTransitionMono, MonoTransition, target, initSize, destSize, horizonDuration,
                      verticalDuration, horizonDelay, verticalDelay, horizonEase, verticalEase)

// Plays a state of an animator.
class AnimationTransitionMono final : public RunningTransition {
public:
    float Length() override { return anim ? anim->Length(clip) : 0; }
    COMPONENT_FIELDS()

private:
    Tween Start() override {
        if (!anim) return {};
        anim->Play(clip);
        return Tween::Number(*this, 0, 1, Length(), [](float) {}); // only tells when it is over
    }
    void OnStop(bool finish) override {
        RunningTransition::OnStop(finish);
        if (!anim) return;
        anim->speed = 1;
        if (finish) anim->Play(clip, 1);
    }
    void OnPause() override {
        RunningTransition::OnPause();
        if (anim) anim->speed = 0;
    }
    void OnResume() override {
        RunningTransition::OnResume();
        if (anim) anim->speed = 1;
    }

    Handle<Animator> anim;
    std::string clip; // the state's name
};
REGISTER_COMPONENT(AnimationTransitionMono)
DEFINE_DERIVED_FIELDS(AnimationTransitionMono, MonoTransition, anim, clip)

}

}
