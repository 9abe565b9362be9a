// The kinds of transitions that layouts can name.
#include "engine/animation/Animator.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Graphic.h"
#include "engine/tween/Tween.h"
#include "game/ui/framework/transition/CustomGetter.h"
#include "game/ui/framework/transition/Transition.h"
#include "game/ui/framework/transition/TweenSequence.h"

using namespace engine;

namespace game {

namespace {

// ---- what can be moved

constexpr int kX = 1, kY = 2, kZ = 4, kAll = 7;

// Some axes of one value.
struct Subject {
    Entity* entity = nullptr;
    TweenProperty property{};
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

// Of everything in the target's group, else of its own picture or text.
Subject OpacityOf(const Object* target) {
    const RectTransform* rect = target ? target->rect : nullptr;
    if (rect && rect->group) return {rect->group, Tween::kGroupAlpha, kX};
    if (rect && rect->graphic) return {rect->graphic, kGraphicAlpha, kX};
    return {};
}
Subject OnCanvas(const Object* target, const TweenProperty& property, int axes) {
    return {target ? target->rect : nullptr, property, axes};
}

// ---- one movement

// Runs one tween, or several on one time line.
class RunningTransition : public MonoTransition {
protected:
    virtual Tween Start() = 0; // a dead one when there is nothing to move
    void OnPlay() override {
        tween = Start();
        if (!tween.IsAlive()) return Finish();
        tween.OnComplete(Guarded(this, [this] { Finish(); }));
    }
    void OnStop(bool finish) override {
        tween.OnComplete({});
        tween.Kill(finish);
    }
    void OnPause() override { tween.Pause(); }
    void OnResume() override { tween.Resume(); }
    bool IsMoving() const override { return tween.IsAlive(); }

    Tween tween;
};

class TweenTransition : public RunningTransition {
public:
    float Length() override { return delay + duration * float(loop < 0 ? 1 : Cycles()); }
    bool IsEndless() const override { return loop < 0; }
    Tween Start() override {
        Tween tween = GetTween();
        tween.SetEase(ease).SetDelay(delay);
        if (loop != 0) tween.SetCycles(Cycles(), loopType);
        if (inverse) tween.SetFrom();
        return tween;
    }
    COMPONENT_FIELDS()

protected:
    virtual Tween GetTween() = 0; // one cycle
    void OnStop(bool finish) override {
        if (ComesHome()) tween.Rewind();
        RunningTransition::OnStop(finish && !ComesHome());
    }

    Handle<Object> target;
    float delay = 0, duration = 0;

private:
    // What goes back and forth ends where it began, however it ends.
    bool ComesHome() const { return loop != 0 && loopType == CycleMode::Yoyo; }
    int Cycles() const {
        if (loop < 0) return Tween::kEndless;
        return ComesHome() ? (loop + 2) / 2 * 2 : loop + 1;
    }

    int loop = 0; // how often it is repeated; -1: for ever
    CycleMode loopType{};
    Ease ease{};
    bool inverse = false; // from the end value back to what the target shows
};
DEFINE_DERIVED_FIELDS(TweenTransition, MonoTransition, target, delay, duration, loop, loopType, ease, inverse)

// Changes some parts of one value.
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
    virtual Subject GetSubject() = 0;

    std::optional<Vec3> initValue; // without one it starts from what the target shows
    Vec3 destValue;

private:
    Tween GetTween() override {
        Subject subject = GetSubject();
        if (!subject.entity) return {};
        const Vec3 dest = destGetter ? destGetter->GetValue() : destValue;
        Vec4 to{subject.axes & kX ? dest.x : kKeep, subject.axes & kY ? dest.y : kKeep,
                subject.axes & kZ ? dest.z : kKeep, kKeep};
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
    return names;
}

class MoveTransition final : public ValueTransition {
public:
    COMPONENT_FIELDS()

private:
    Subject GetSubject() override {
        static constexpr auto &local = Tween::kLocalPosition, &world = Tween::kPosition,
                              &anchored = Tween::kAnchoredPosition;
        static constexpr struct {
            const TweenProperty& property;
            int axes;
        } kinds[] = {{local, kAll},       {world, kAll},  {local, kX},    {local, kY},
                     {local, kZ},         {world, kX},    {world, kY},    {world, kZ},
                     {anchored, kX | kY}, {anchored, kX}, {anchored, kY}, {kAnchoredPosition3D, kAll}};
        const auto& kind = kinds[int(moveType)];
        if (moveType >= MoveType::AnchorPos) return OnCanvas(target.Get(), kind.property, kind.axes);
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
        static constexpr int axes[] = {kAll, kX, kY, kZ};
        return {target.Get(), Tween::kScale, axes[int(axis)]};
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
        static constexpr int axes[] = {kX | kY, kX, kY, 0};
        return OnCanvas(target.Get(), Tween::kSizeDelta, axes[int(axis)]);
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
        return Tween::Number(*this, 0, 1, Length(), [](float) {});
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
    std::string clip; // the state
};
REGISTER_COMPONENT(AnimationTransitionMono)
DEFINE_DERIVED_FIELDS(AnimationTransitionMono, MonoTransition, anim, clip)

}

// ---- the tweens of an object, without a combiner

REGISTER_COMPONENT(TweenSequence)
DEFINE_FIELDS(TweenSequence, autoPlay, autoKill)

void TweenSequence::OnEnable() {
    sequence.Kill();
    Sequence all = Sequence::Create(*this);
    for (auto& part : Owner().Components())
        if (auto* transition = dynamic_cast<TweenTransition*>(part.get())) all.Append(transition->Start());
    const auto tell = [this](Event<>& event) { return Guarded(this, [&event] { event.Raise(); }); };
    all.OnStart(tell(onStart)).OnUpdate(tell(onUpdate)).OnCycle(tell(onStepComplete));
    all.OnComplete(tell(onComplete)).OnRewind(tell(onRewind));
    if (!autoKill) all.SetKept();
    all.Pause();
    sequence = all;
    if (autoPlay) Play();
}

void TweenSequence::Begin(void (Tween::*how)()) {
    const bool wasPlaying = sequence.IsPlaying();
    (sequence.*how)();
    if (!wasPlaying && sequence.IsPlaying()) onPlay.Raise();
}

}
