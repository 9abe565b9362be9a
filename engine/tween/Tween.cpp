/*
 * Creates tweens and steers them through handles. Start makes a run, puts it in the shared list
 * detail::runs and returns a handle with a weak pointer to it. Settings and controls then look the
 * run up with Find and change its fields, or tell it to move. Setting mover to Nobody ends a run:
 * from then on Find returns null, and settings and controls do nothing.
 */
#include "engine/tween/Tween.h"

#include "engine/scene/Object.h"
#include "engine/tween/TweenRun.h"

namespace engine {

static constexpr const char* kCycleModes[] = {"restart", "yoyo", "incremental"};
std::span<const char* const> NamesOf(CycleMode) { return kCycleModes; }
static constexpr const char* kRotateModes[] = {"shortest", "full", "add-world", "add-local"};
std::span<const char* const> NamesOf(RotateMode) { return kRotateModes; }
static constexpr const char* kSpaces[] = {"world", "local"};
std::span<const char* const> NamesOf(Space) { return kSpaces; }
static constexpr const char* kPathKinds[] = {"linear", "catmull-rom", "bezier"};
std::span<const char* const> NamesOf(TweenPath::Kind) { return kPathKinds; }
static constexpr const char* kPathTurns[] = {"none", "full", "top-down", "side-scroller"};
std::span<const char* const> NamesOf(TweenPath::Turn) { return kPathTurns; }

using detail::TweenRun;
using Mover = TweenRun::Mover;

// ---- what moves; see also TweenMotion.cpp

Tween Tween::Start(Entity& owner, std::unique_ptr<detail::TweenMotion> motion, float seconds) {
    auto run = std::make_shared<TweenRun>();
    run->SetOwner(owner);
    run->motion = std::move(motion);
    run->duration = std::max(0.f, seconds);
    detail::runs.push_back(run);
    return Tween(run);
}

namespace {
Vec4 Widen(Vec3 v) { return {v.x, v.y, v.z, 0}; }
Vec3 Narrow(const Vec4& v) { return {v.x, v.y, v.z}; }
// Throws std::bad_cast for an entity that isn't an Object, so the properties below must only go
// with Objects.
Object& AsObject(Entity& entity) { return dynamic_cast<Object&>(entity); }
}

// constinit has these ready before any dynamic initialisation, so other static objects may use
// them early.
constinit const TweenProperty Tween::kPosition{
    [](Entity& e) { return Widen(AsObject(e).Position()); },
    [](Entity& e, const Vec4& v) { AsObject(e).SetPosition(Narrow(v)); }};
constinit const TweenProperty Tween::kLocalPosition{
    [](Entity& e) { return Widen(AsObject(e).LocalPosition()); },
    [](Entity& e, const Vec4& v) { AsObject(e).SetLocalPosition(Narrow(v)); }};
constinit const TweenProperty Tween::kScale{
    [](Entity& e) { return Widen(AsObject(e).LocalScale()); },
    [](Entity& e, const Vec4& v) { AsObject(e).SetLocalScale(Narrow(v)); }};

Tween Tween::Move(Object& target, Vec3 to, float seconds, Space space) {
    return Of(target, space == Space::World ? kPosition : kLocalPosition, Widen(to), seconds);
}

Tween Tween::Scale(Object& target, Vec3 to, float seconds) { return Of(target, kScale, Widen(to), seconds); }

// ---- settings

// None once it has ended: then nothing happens.
std::shared_ptr<TweenRun> Tween::Find() const {
    auto found = run.lock();
    return found && found->mover != Mover::Nobody ? found : nullptr;
}

template <class T> Tween& Tween::Set(T detail::TweenSettings::* setting, T value) {
    if (const auto r = Find()) (*r).*setting = std::move(value);
    return *this;
}

Tween& Tween::SetDelay(float seconds) { return Set(&TweenRun::delay, std::max(0.f, seconds)); }
Tween& Tween::SetEase(Ease ease) { return Set(&TweenRun::ease, ease); }
Tween& Tween::SetRealTime() { return Set(&TweenRun::isInRealTime, true); }
Tween& Tween::SetKept() { return Set(&TweenRun::isKept, true); }
Tween& Tween::SetCycles(int count, CycleMode mode) {
    if (const auto r = Find()) {
        r->cycles = count < 0 ? kEndless : std::max(1, count);
        r->mode = mode;
        r->SetDuration(r->duration);
    }
    return *this;
}
Tween& Tween::SetFrom() {
    const auto r = Find();
    if (!r || !r->owner) return *this;
    // The start has to be noted before Show puts the target at its end value, or the place to
    // return to would be lost.
    r->NoteStart();
    r->isInverse = true;
    r->motion->Show(*r->owner, 1, true);
    return *this;
}

Tween& Tween::OnStart(std::function<void()> call) { return Set(&TweenRun::onStart, std::move(call)); }
Tween& Tween::OnUpdate(std::function<void()> call) { return Set(&TweenRun::onUpdate, std::move(call)); }
Tween& Tween::OnCycle(std::function<void()> call) { return Set(&TweenRun::onCycle, std::move(call)); }
Tween& Tween::OnComplete(std::function<void()> call) { return Set(&TweenRun::onComplete, std::move(call)); }
Tween& Tween::OnRewind(std::function<void()> call) { return Set(&TweenRun::onRewind, std::move(call)); }

// ---- control

void Tween::Pause() {
    if (const auto r = Find()) r->isPlaying = false;
}
void Tween::Resume() {
    // At its end a tween has nowhere to go but back.
    if (const auto r = Find()) r->isPlaying = r->stage != TweenRun::Stage::Ended || r->isBackwards;
}
void Tween::Rewind() {
    if (const auto r = Find()) r->Rewind();
    Pause();
}
void Tween::Restart() {
    // Without rewinding first, Resume would leave a tween that has reached its end paused.
    if (const auto r = Find()) r->Rewind();
    PlayForwards();
}
void Tween::PlayForwards() {
    if (const auto r = Find()) r->isBackwards = false;
    Resume();
}
void Tween::PlayBackwards() {
    const auto r = Find();
    if (!r) return;
    r->isBackwards = true;
    r->isPlaying = r->time > 0;
}
void Tween::Complete() {
    const auto r = Find();
    if (!r) return;
    const bool isEndless = r->cycles < 0;
    // The count must be finite before Total() is asked for the end. With a delay of 1, a duration
    // of 2 and a time of 6, 5 / 2 is cut to 2, and the third cycle becomes the last.
    if (isEndless) r->cycles = 1 + int(std::max(0., r->time - r->delay) / r->duration);
    // Stopped before MoveTo rather than after it, so that a Restart from an OnComplete listener
    // isn't undone.
    r->isPlaying = false;
    r->MoveTo(r->Total(), false);
    if (r->IsUsedUp()) r->mover = Mover::Nobody;
}
void Tween::Kill(bool complete) {
    if (complete) Complete();
    // Looked up anew, as Complete may have ended the run already; one that it left usable ends
    // here.
    if (const auto r = Find()) r->mover = Mover::Nobody;
}

bool Tween::IsAlive() const {
    const auto r = Find();
    return r && r->owner;
}
bool Tween::IsPlaying() const {
    const auto r = Find();
    return r && r->owner && r->isPlaying;
}
detail::WaitAwaiter Tween::Done() const {
    // Captures a weak handle, so waiting doesn't keep the run alive. A kill or the loss of the
    // target ends the wait too; a pause doesn't.
    return Until([tween = *this] {
        const auto r = tween.Find();
        return !r || !r->owner || r->stage == TweenRun::Stage::Ended;
    });
}

void Tween::KillAll(const Entity& target, bool complete) {
    // Listeners of those that are completed may destroy the target, and start others.
    const EntityId id = target.Id();
    // Taken once, so that tweens started by listeners are spared. The loop goes by index and
    // copies each pointer because the list may grow meanwhile; nothing may remove entries during
    // it.
    const std::size_t count = detail::runs.size();
    for (std::size_t i = 0; i < count; i++) {
        const auto run = detail::runs[i];
        // Tweens inside a sequence are passed over: the sequence moves them, and is itself killed
        // only if it belongs to the target.
        if (run->mover == Mover::Frames && run->IsOf(id)) Tween(run).Kill(complete);
    }
}
bool Tween::IsAnyPlaying(const Entity& target) {
    return std::ranges::any_of(detail::runs, [&](auto& run) {
        // As in KillAll, a tween inside a sequence doesn't count by itself.
        return run->isPlaying && run->mover == Mover::Frames && run->owner && run->IsOf(target.Id());
    });
}

}
