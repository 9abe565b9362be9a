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
    OnPlay();
}

namespace {
Task AwaitEnd(Handle<MonoTransition> transition) {
    if (!transition) co_return;
    transition->Play();
    co_await Until([transition] { return !transition || transition->IsFinished(); });
}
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
    if (std::exchange(state, State::Finished) != State::Finished) onComplete.Raise();
}

REGISTER_COMPONENT(TransitionCombiner)

void TransitionCombiner::Combine() {
    if (std::exchange(combined, true)) return;
    std::vector<MonoTransition*> members;
    auto add = [&](const Object& object) {
        for (auto& component : object.Components())
            if (auto* member = dynamic_cast<MonoTransition*>(component.get()); member && member != this)
                members.push_back(member);
    };
    add(Owner());
    for (auto& child : Owner().Children()) add(*child);
    for (MonoTransition* member : members) {
        float position = member->combineType == ECombineType::Append ? length : member->insertPosition;
        length = std::max(length, position + member->Length());
        auto later = [](float at, const Entry& entry) { return at < entry.position; };
        entries.insert(std::upper_bound(entries.begin(), entries.end(), position, later),
                       {*member, position});
    }
}

float TransitionCombiner::Length() {
    Combine();
    return length;
}

void TransitionCombiner::ResetState() {
    Combine();
    for (Entry& entry : entries)
        if (entry.transition) entry.transition->ResetState();
}

void TransitionCombiner::OnPlay() {
    begun = 0;
    if (!IsActive()) return Stop(true); // nobody would see it, and no task runs there
    timeLine = StartTask(*this, RunTimeLine());
}

Task TransitionCombiner::RunTimeLine() {
    const auto passed = Clock::IsHeld() ? Clock::RealDelta : Clock::FrameDelta;
    for (float time = 0;; time += IsPlaying() ? passed() : 0) {
        while (IsPlaying() && begun < entries.size() && entries[begun].position <= time)
            if (auto* member = entries[begun++].transition.Get()) member->Play();
        auto isOver = [](const Entry& entry) {
            return !entry.transition || entry.transition->IsFinished() || entry.transition->IsEndless();
        };
        if (begun == entries.size() && std::all_of(entries.begin(), entries.end(), isOver)) break;
        co_await NextFrame();
    }
    Finish();
}

void TransitionCombiner::OnStop(bool finish) {
    timeLine.Stop();
    for (std::size_t i = 0; i < entries.size(); i++) {
        MonoTransition* member = entries[i].transition.Get();
        if (!member) continue;
        if (finish && i >= begun) member->Play();
        member->Stop(finish);
    }
}

void TransitionCombiner::OnPause() {
    for (std::size_t i = 0; i < begun; i++)
        if (entries[i].transition) entries[i].transition->Pause();
}
void TransitionCombiner::OnResume() {
    for (std::size_t i = 0; i < begun; i++)
        if (entries[i].transition) entries[i].transition->Resume();
}

}
