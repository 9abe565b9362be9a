#include "engine/tween/TweenRun.h"

#include "engine/scene/Object.h"
#include "engine/scene/World.h"

namespace engine::detail {

void TweenRun::SetOwner(Entity& entity) {
    owner = entity;
    ownerId = entity.Id();
    const auto* component = dynamic_cast<Component*>(&entity);
    objectId = component ? component->Owner().Id() : ownerId;
}

bool TweenRun::IsOf(const EntityId& target) const {
    return target != EntityId{} && (target == ownerId || target == objectId);
}

double TweenRun::Total() const {
    return cycles < 0 ? std::numeric_limits<double>::infinity() : delay + double(duration) * cycles;
}

void TweenRun::SetDuration(float seconds) {
    constexpr float kShortest = 0.001f; // of an endless one's cycle, by which times are divided
    duration = cycles < 0 ? std::max(seconds, kShortest) : seconds;
}

void TweenRun::NoteStart() {
    if (hasNotedStart) return;
    hasNotedStart = true;
    motion->Begin(*owner);
}

void TweenRun::Advance() {
    const bool isNew = frame == Clock::FrameCount();
    const double frameTime = isInRealTime ? Clock::RealDelta() : Clock::FrameDelta();
    const double step = isNew ? 0 : frameTime;
    MoveTo(isBackwards ? time - step : time + step, false);
    if (isBackwards && time <= 0) isPlaying = false;
}

void TweenRun::MoveTo(double to, bool isQuiet) {
    if (!IsAlive()) return;
    to = std::clamp(to, 0., Total());
    if (stage == Stage::Waiting || to >= time)
        Forwards(to, isQuiet);
    else
        Backwards(to, isQuiet);
}

void TweenRun::Rewind() {
    if (hasNotedStart && owner) {
        if (isInverse)
            motion->Show(*owner, 1, true);
        else
            motion->Restart(*owner);
    }
    time = 0;
    frame = Clock::FrameCount();
    stage = Stage::Waiting;
}

TweenRun::Moment TweenRun::At(double when) const {
    if (when >= Total()) return {cycles - 1, 1};
    if (duration <= 0) return {0, 0};
    const double local = std::max(0., when - delay);
    const double cycle = std::floor(local / duration);
    return {std::int64_t(cycle), std::clamp(local / duration - cycle, 0., 1.)};
}

void TweenRun::Show(Moment moment, bool isQuiet) {
    const bool isWayBack = mode == CycleMode::Yoyo && moment.cycle % 2 == 1;
    const float part = float(isWayBack ? 1 - moment.part : moment.part);
    double amount = Apply(ease, part);
    if (mode == CycleMode::Incremental) amount += double(moment.cycle);
    motion->Show(*owner, isInverse ? 1 - amount : amount, isQuiet);
}

void TweenRun::Call(const std::function<void()>& listener, bool isQuiet) {
    if (!listener || isQuiet || !IsAlive()) return;
    const auto call = listener; // which may set another one in its place
    RunGuarded("tween", call);
}

void TweenRun::Begin(bool isQuiet) {
    NoteStart();
    stage = Stage::Running;
    Call(onStart, isQuiet);
}

// What is shown and called on the way may kill the tween, or destroy its owner. When it moves the tween
// elsewhere, `time = to` overrules that; only onComplete and onRewind come later.
void TweenRun::Forwards(double to, bool isQuiet) {
    if (to < delay) {
        time = to;
        return;
    }
    const bool isStart = stage == Stage::Waiting;
    if (isStart) Begin(isQuiet);
    Moment now = At(isStart ? 0 : time); // the delay may have been shortened while it ran
    const Moment then = At(to);
    for (; now.cycle < then.cycle && IsAlive(); now.cycle++) {
        Show({now.cycle, 1}, isQuiet);
        Call(onCycle, isQuiet);
        if (mode == CycleMode::Restart && owner) motion->Restart(*owner); // calls of a sequence come again
    }
    if (!IsAlive()) return;
    Show(then, isQuiet);
    time = to;
    Call(onUpdate, isQuiet);
    if (to >= Total() && stage != Stage::Ended) End(isQuiet);
}

void TweenRun::End(bool isQuiet) {
    stage = Stage::Ended;
    isPlaying = false;
    Call(onCycle, isQuiet);
    Call(onComplete, isQuiet);
}

void TweenRun::Backwards(double to, bool isQuiet) {
    Moment now = At(time);
    const Moment then = At(to);
    for (; now.cycle > then.cycle && IsAlive(); now.cycle--) {
        Show({now.cycle, 0}, isQuiet);
        if (mode == CycleMode::Restart && owner) Show({now.cycle - 1, 1}, true); // from its end
    }
    if (!IsAlive()) return;
    Show(then, isQuiet);
    time = to;
    stage = Stage::Running;
    Call(onUpdate, isQuiet);
    if (to <= 0) Call(onRewind, isQuiet);
}

// ---- all tweens

std::vector<std::shared_ptr<TweenRun>> runs;

namespace {

void DropOver() {
    const auto isToDrop = [](auto& run) { return run->mover != TweenRun::Mover::Frames; };
    if (std::ranges::none_of(runs, isToDrop)) return;
    const auto all = runs; // what they hold may start others when it is freed: once the list is in order
    std::erase_if(runs, isToDrop);
}

void AdvanceAll() {
    const std::size_t count = runs.size(); // those that start meanwhile wait for the next frame
    for (std::size_t i = 0; i < count; i++) {
        TweenRun& run = *runs[i];
        if (run.mover != TweenRun::Mover::Frames) continue;
        const bool hasOwner = bool(run.owner);
        const bool hasFailed = hasOwner && run.isPlaying && !RunGuarded("tween", [&] { run.Advance(); });
        if (!hasOwner || hasFailed || run.IsUsedUp()) run.mover = TweenRun::Mover::Nobody;
    }
    DropOver();
}

[[maybe_unused]] const bool isAdded = World::AddStep(Phase::Tweens, "tweens", AdvanceAll);

}

}
