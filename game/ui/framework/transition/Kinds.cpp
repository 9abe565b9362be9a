// The kinds of transitions that layouts can name.
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Graphic.h"
#include "engine/tween/Tween.h"
#include "game/ui/framework/transition/Transition.h"

using namespace engine;

namespace game {

namespace {

class TweenTransition : public MonoTransition {
public:
    float Length() override { return delay + duration * float(std::max(loop, 0) + 1); }
    bool IsEndless() const override { return loop < 0; }
    COMPONENT_FIELDS()

protected:
    virtual Tween GetTween() = 0; // a dead one when there is nothing to move

    Handle<Object> target;
    float delay = 0, duration = 0;

private:
    void OnPlay() override {
        tween = GetTween();
        if (!tween.IsAlive()) return Finish();
        tween.SetEase(ease).SetDelay(delay).OnComplete(Guarded(this, [this] { Finish(); }));
        if (loop != 0) tween.SetCycles(loop < 0 ? Tween::kEndless : loop + 1, loopType);
        if (inverse) tween.SetFrom();
    }
    void OnStop(bool finish) override {
        tween.OnComplete({});
        tween.Kill(finish);
    }
    void OnPause() override { tween.Pause(); }
    void OnResume() override { tween.Resume(); }

    int loop = 0; // how often it is repeated; -1: for ever
    CycleMode loopType{};
    Ease ease{};
    bool inverse = false; // from the end value back to what the target shows
    Tween tween;
};
DEFINE_DERIVED_FIELDS(TweenTransition, MonoTransition, target, delay, duration, loop, loopType, ease, inverse)

// Changes some parts of one value.
class ValueTransition : public TweenTransition {
public:
    void ResetState() override {
        Subject subject = GetSubject();
        if (!initValue || !subject.entity) return;
        Vec4 value = subject.property.read(*subject.entity);
        if (subject.axes & kX) value.x = initValue->x;
        if (subject.axes & kY) value.y = initValue->y;
        if (subject.axes & kZ) value.z = initValue->z;
        subject.property.write(*subject.entity, value);
    }
    COMPONENT_FIELDS()

protected:
    static constexpr int kX = 1, kY = 2, kZ = 4, kAll = 7;
    struct Subject {
        Entity* entity = nullptr;
        TweenProperty property{};
        int axes = kAll;
    };
    virtual Subject GetSubject() = 0;

    std::optional<Vec3> initValue; // without one it starts from what the target shows
    Vec3 destValue;

private:
    Tween GetTween() override {
        Subject subject = GetSubject();
        if (!subject.entity) return {};
        Vec4 to{subject.axes & kX ? destValue.x : kKeep, subject.axes & kY ? destValue.y : kKeep,
                subject.axes & kZ ? destValue.z : kKeep, kKeep};
        return Tween::Of(*subject.entity, subject.property, to, duration);
    }
};
DEFINE_DERIVED_FIELDS(ValueTransition, TweenTransition, initValue, destValue)

Vec4 Widen(Vec3 v) { return {v.x, v.y, v.z, 0}; }
Vec4 Widen(Vec2 v) { return {v.x, v.y, 0, 0}; }
Vec3 Narrow(const Vec4& v) { return {v.x, v.y, v.z}; }
Object& AsObject(Entity& e) { return static_cast<Object&>(e); }

// The opacity of everything in the target's group, else of its own picture or text.
class FadeTransition final : public ValueTransition {
public:
    FadeTransition() { destValue = {1, 1, 1}; }

private:
    Subject GetSubject() override {
        static constexpr TweenProperty group{
            [](Entity& e) {
                return Vec4{static_cast<CanvasGroup&>(e).alpha, 0, 0, 0};
            },
            [](Entity& e, const Vec4& v) { static_cast<CanvasGroup&>(e).alpha = v.x; }};
        static constexpr TweenProperty graphic{
            [](Entity& e) {
                return Vec4{static_cast<Graphic&>(e).color.a, 0, 0, 0};
            },
            [](Entity& e, const Vec4& v) { static_cast<Graphic&>(e).SetAlpha(v.x); }};
        RectTransform* rect = target ? target->rect : nullptr;
        if (rect && rect->group) return {rect->group, group, kX};
        if (rect && rect->graphic) return {rect->graphic, graphic, kX};
        return {};
    }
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
    AnchorPosY
};
std::span<const char* const> NamesOf(MoveType) {
    static const char* const names[] = {"local",   "world",   "local-x",  "local-y",  "local-z", "world-x",
                                        "world-y", "world-z", "anchored", "anchor-x", "anchor-y"};
    return names;
}

class MoveTransition final : public ValueTransition {
public:
    COMPONENT_FIELDS()

private:
    Subject GetSubject() override {
        static constexpr TweenProperty local{
            [](Entity& e) { return Widen(AsObject(e).LocalPosition()); },
            [](Entity& e, const Vec4& v) { AsObject(e).SetLocalPosition(Narrow(v)); }};
        static constexpr TweenProperty world{
            [](Entity& e) { return Widen(AsObject(e).Position()); },
            [](Entity& e, const Vec4& v) { AsObject(e).SetPosition(Narrow(v)); }};
        static constexpr TweenProperty anchored{
            [](Entity& e) { return Widen(AsObject(e).rect->AnchoredPosition()); },
            [](Entity& e, const Vec4& v) {
                AsObject(e).rect->SetAnchoredPosition({v.x, v.y});
            }};
        static constexpr struct {
            const TweenProperty& property;
            int axes;
        } kinds[] = {{local, kAll},       {world, kAll},  {local, kX},   {local, kY},
                     {local, kZ},         {world, kX},    {world, kY},   {world, kZ},
                     {anchored, kX | kY}, {anchored, kX}, {anchored, kY}};
        const auto& kind = kinds[int(moveType)];
        if (!target || (&kind.property == &anchored && !target->rect)) return {};
        return {target.Get(), kind.property, kind.axes};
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

class ScaleTransition final : public ValueTransition {
public:
    ScaleTransition() { destValue = {1, 1, 1}; }
    COMPONENT_FIELDS()

private:
    Subject GetSubject() override {
        static constexpr TweenProperty scale{
            [](Entity& e) { return Widen(AsObject(e).LocalScale()); },
            [](Entity& e, const Vec4& v) { AsObject(e).SetLocalScale(Narrow(v)); }};
        static constexpr int axes[] = {kAll, kX, kY, kZ};
        return {target.Get(), scale, axes[int(axis)]};
    }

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
        static constexpr TweenProperty size{[](Entity& e) { return Widen(AsObject(e).rect->SizeDelta()); },
                                            [](Entity& e, const Vec4& v) {
                                                AsObject(e).rect->SetSizeDelta({v.x, v.y});
                                            }};
        static constexpr int axes[] = {kX | kY, kX, kY, 0};
        if (!target || !target->rect) return {};
        return {target.Get(), size, axes[int(axis)]};
    }

    EAxis axis{};
};
REGISTER_COMPONENT(RectSizeTransition)
DEFINE_DERIVED_FIELDS(RectSizeTransition, ValueTransition, axis)

class RotateTransition final : public TweenTransition {
public:
    void ResetState() override {
        if (!initValue || !target) return;
        Quat rotation = Quat::Euler(*initValue);
        space == Space::World ? target->SetRotation(rotation) : target->SetLocalRotation(rotation);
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

}

}
