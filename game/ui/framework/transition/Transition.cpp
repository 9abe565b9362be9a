#include "game/ui/framework/transition/Transition.h"

#include "engine/base/Clock.h"
#include "engine/scene/Object.h"

using namespace engine;

namespace game {

std::span<const char* const> NamesOf(ECombineType) {
    static const char* const names[] = {"insert", "append"};
    return names;
}

DEFINE_FIELDS(MonoTransition, combineType, insertPosition, autoPlay)

void MonoTransition::Play() {
    Stop();
    state = State::Playing;
    ResetState();
    onStart.Raise();
    if (state == State::Playing) OnPlay(); // nobody has stopped it there
}

static Task AwaitEnd(Handle<MonoTransition> transition) {
    if (!transition) co_return;
    transition->Play();
    co_await Until([transition] { return !transition || transition->IsFinished(); });
}
Task MonoTransition::PlayUntilFinish() { return AwaitEnd(*this); }

void MonoTransition::Pause() {
    if (state != State::Playing) return;
    state = State::Paused;
    OnPause();
}
void MonoTransition::Resume() {
    if (state != State::Paused) return;
    state = State::Playing;
    OnResume();
}

void MonoTransition::Stop(bool finish) {
    if (state != State::Playing && state != State::Paused) return;
    OnStop(finish);
    if (finish)
        Finish();
    else
        state = State::Finished;
}

void MonoTransition::Finish() {
    if (state == State::Finished) return;
    state = State::Finished;
    onComplete.Raise();
}

// ---- several on one time line

REGISTER_COMPONENT(TransitionCombiner)

void TransitionCombiner::Combine() {
    if (isCombined) return;
    isCombined = true;
    const auto addAllOf = [this](const Object& object) {
        for (auto& component : object.Components()) {
            auto* member = dynamic_cast<MonoTransition*>(component.get());
            if (member && member != this) Add(*member);
        }
    };
    addAllOf(Owner());
    for (auto& child : Owner().Children()) addAllOf(*child);
}

void TransitionCombiner::Add(MonoTransition& member) {
    const bool isAppended = member.combineType == ECombineType::Append;
    const float position = isAppended ? length : member.insertPosition;
    length = std::max(length, position + member.Length());
    const auto next = std::ranges::upper_bound(entries, position, {}, &Entry::position);
    entries.insert(next, {member, position});
}

float TransitionCombiner::Length() {
    Combine();
    return length;
}

void TransitionCombiner::ResetState() {
    Combine();
    for (const Entry& entry : entries)
        if (entry.transition) entry.transition->ResetState();
}

void TransitionCombiner::OnPlay() {
    begun = 0;
    if (!IsActive()) return Stop(true); // nobody would see it, and no task runs there
    timeLine = StartTask(*this, RunTimeLine());
}

Task TransitionCombiner::RunTimeLine() {
    const auto isOver = [](const Entry& entry) {
        return !entry.transition || entry.transition->IsFinished() || entry.transition->IsEndless();
    };
    // What begins during a pause, such as the panel over it, goes on through it.
    const auto passed = Clock::IsHeld() ? Clock::RealDelta : Clock::FrameDelta;
    float time = 0;
    while (true) {
        while (IsPlaying() && begun < entries.size() && entries[begun].position <= time) {
            MonoTransition* member = entries[begun].transition.Get();
            begun++;
            if (member) member->Play();
        }
        if (begun == entries.size() && std::ranges::all_of(entries, isOver)) break;
        co_await NextFrame();
        if (IsPlaying()) time += passed();
    }
    Finish();
}

void TransitionCombiner::OnStop(bool finish) {
    timeLine.Stop();
    for (std::size_t i = 0; i < entries.size(); i++) {
        MonoTransition* member = entries[i].transition.Get();
        if (!member) continue;
        const bool hasBegun = i < begun;
        if (finish && !hasBegun) member->Play(); // or it would have no end to show
        member->Stop(finish);
    }
}

void TransitionCombiner::TellBegun(void (MonoTransition::*call)()) {
    for (std::size_t i = 0; i < begun; i++)
        if (MonoTransition* member = entries[i].transition.Get()) (member->*call)();
}

}
