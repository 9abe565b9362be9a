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

void TweenRun::Call(const std::function<void()>& call, bool isQuiet) {
    if (call && !isQuiet && IsAlive()) RunGuarded("tween", call);
}

// What is shown and called here may kill the tween, or destroy its owner.
void TweenRun::Forwards(double to, bool isQuiet) {
    if (to < delay) {
        time = to;
        return;
    }
    NoteStart();
    const bool isStart = stage == Stage::Waiting;
    if (isStart) {
        stage = Stage::Running;
        Call(onStart, isQuiet);
    }
    Moment now = At(isStart ? 0 : time); // the delay may have been shortened while it ran
    const Moment then = At(to);
    for (; now.cycle < then.cycle && IsAlive(); now.cycle++) {
        Show({now.cycle, 1}, isQuiet);
        Call(onCycle, isQuiet);
        if (mode == CycleMode::Restart && owner) motion->Restart(*owner);
    }
    if (!IsAlive()) return;
    Show(then, isQuiet);
    time = to;
    Call(onUpdate, isQuiet);
    if (to < Total() || stage == Stage::Ended) return;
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
        if (mode == CycleMode::Restart && owner) Show({now.cycle - 1, 1}, true);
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
    const auto isOver = [](const std::shared_ptr<TweenRun>& run) { return run->isDead || run->isNested; };
    if (std::ranges::none_of(runs, isOver)) return;
    // What they hold may start others when it is freed, so that it is kept until the list is in order.
    std::vector<std::shared_ptr<TweenRun>> over;
    std::ranges::copy_if(runs, std::back_inserter(over), isOver);
    std::erase_if(runs, isOver);
}

void AdvanceAll() {
    const std::size_t count = runs.size(); // those that start meanwhile wait for the next frame
    for (std::size_t i = 0; i < count; i++) {
        TweenRun& run = *runs[i];
        if (run.isDead || run.isNested) continue;
        const bool hasOwner = bool(run.owner);
        const bool hasFailed = hasOwner && run.isPlaying && !RunGuarded("tween", [&] { run.Advance(); });
        if (!hasOwner || hasFailed || run.IsOver()) run.isDead = true;
    }
    DropOver();
}

[[maybe_unused]] const bool isAdded = World::AddStep(Phase::Tweens, "tweens", AdvanceAll);

}

}
