#include "engine/animation/Animator.h"

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/canvas/CanvasGroup.h"
#include "engine/canvas/Graphic.h"

namespace engine {

REGISTER_COMPONENT(Animator)
DEFINE_FIELDS(Animator, speed, states)

std::span<const char* const> NamesOf(Animator::Property) {
    static constexpr const char* names[] = {"x",     "y",       "z",       "turn-x", "turn-y", "turn-z",
                                            "scale", "scale-x", "scale-y", "alpha",  "active"};
    static_assert(std::size(names) == std::size_t(Animator::Property::Active) + 1);
    return names;
}

// ---- properties of objects, in the world and on the canvas

namespace {

using Property = Animator::Property;

Vec3 PlaceOf(const Object& object) {
    if (!object.rect) return object.LocalPosition();
    const Vec2 place = object.rect->AnchoredPosition();
    return {place.x, place.y, object.LocalPosition().z};
}

void SetPlace(Object& object, Vec3 place) {
    if (!object.rect) return object.SetLocalPosition(place);
    object.rect->SetAnchoredPosition({place.x, place.y});
    object.SetLocalPosition({object.LocalPosition().x, object.LocalPosition().y, place.z});
}

// Of the whole group, or else of its picture; null when it has neither.
float* AlphaOf(const Object& object) {
    if (!object.rect) return nullptr;
    if (object.rect->group) return &object.rect->group->alpha;
    return object.rect->graphic ? &object.rect->graphic->color.a : nullptr;
}

Animator::Pose PoseOf(const Object& object) {
    const float* alpha = AlphaOf(object);
    return {PlaceOf(object), object.LocalRotation(), object.LocalScale(), alpha ? *alpha : 1,
            object.IsActiveSelf()};
}

void Write(Object& object, Property property, const Animator::Pose& rest, float value) {
    const Vec3 place = PlaceOf(object), scale = object.LocalScale();
    const auto turn = [&](Vec3 axis) { object.SetLocalRotation(rest.turn * Quat::AngleAxis(value, axis)); };
    switch (property) {
    case Property::X:
        return SetPlace(object, {rest.place.x + value, place.y, place.z});
    case Property::Y:
        return SetPlace(object, {place.x, rest.place.y + value, place.z});
    case Property::Z:
        return SetPlace(object, {place.x, place.y, rest.place.z + value});
    case Property::TurnX:
        return turn({1, 0, 0});
    case Property::TurnY:
        return turn({0, 1, 0});
    case Property::TurnZ:
        return turn({0, 0, 1});
    case Property::Scale:
        return object.SetLocalScale(rest.scale * value);
    case Property::ScaleX:
        return object.SetLocalScale({rest.scale.x * value, scale.y, scale.z});
    case Property::ScaleY:
        return object.SetLocalScale({scale.x, rest.scale.y * value, scale.z});
    case Property::Alpha:
        if (float* alpha = AlphaOf(object)) *alpha = rest.alpha * value;
        return;
    case Property::Active:
        return object.SetActive(value >= 0.5f);
    }
}

float NeutralValue(Property property, const Animator::Pose& rest) {
    if (property == Property::Active) return rest.isActive ? 1 : 0;
    return property < Property::Scale ? 0 : 1; // added, or multiplied with it
}

}

// ---- states

float Animator::Track::At(float time) const {
    const auto& all = keys.keys;
    const auto next = std::ranges::find_if(all, [time](auto& key) { return key.time > time; });
    const bool isBetweenKeys = next != all.begin() && next != all.end();
    if (ease == Ease::Linear || !isBetweenKeys) return keys.At(time);
    const Curve::Key& last = next[-1];
    return Lerp(last.value, next->value, Apply(ease, (time - last.time) / (next->time - last.time)));
}

float Animator::State::Length() const {
    float length = 0;
    for (const Track& track : tracks) length = std::max(length, track.keys.Duration());
    for (const Moment& event : events) length = std::max(length, event.at);
    return length;
}

Object* Animator::TargetOf(const Track& track) const {
    const bool hasTarget = track.target.Id() != EntityId{}; // also one that is gone
    return hasTarget ? track.target.Get() : &Owner();
}

const Animator::State* Animator::Find(std::string_view name) const {
    for (const State& state : states)
        if (state.name == name) return &state;
    LogError("\"", Owner().name, "\" has no state \"", name, "\"");
    return nullptr;
}

float Animator::Length(std::string_view state) const {
    const State* found = Find(state);
    return found ? found->Length() : 0;
}

void Animator::SetTrigger(std::string_view name) { triggers.emplace_back(name); }
void Animator::ResetTrigger(std::string_view name) { std::erase(triggers, name); }

void Animator::Play(std::string_view state, float part) {
    if (const State* found = Find(state)) Enter(*found, part * found->Length());
}

void Animator::OnEnable() {
    if (!current && !states.empty()) Enter(states.front(), 0);
}

void Animator::OnDisable() {
    if (!Owner().IsActive()) current = nullptr; // else it goes on once it is enabled again
}

void Animator::Enter(const State& state, float from) {
    current = &state;
    time = from;
    toldUpTo = from > 0 ? from : -1;
    const auto isOver = [&](const Rest& rest) {
        return std::ranges::none_of(state.tracks, [&](const Track& track) {
            return TargetOf(track) == rest.target.Get() && track.property == rest.property;
        });
    };
    // One by one, since who is switched on or off may play another state, and that sees to the others.
    while (!current || current == &state) { // without one, this object was hidden: the rest is still put back
        const auto found = std::ranges::find_if(rests, isOver);
        if (found == rests.end()) break;
        const Rest rest = *found;
        rests.erase(found);
        if (rest.target)
            Write(*rest.target, rest.property, rest.pose, NeutralValue(rest.property, rest.pose));
    }
    Show(state);
}

void Animator::Show(const State& state) {
    for (const Track& track : state.tracks) {
        if (current != &state) return; // switching something off may have ended it
        Object* const target = TargetOf(track);
        if (!target) continue;
        auto rest = std::ranges::find_if(rests, [&](const Rest& known) {
            return known.target.Get() == target && known.property == track.property;
        });
        if (rest == rests.end()) rest = rests.insert(rest, {*target, track.property, PoseOf(*target)});
        Write(*target, track.property, rest->pose, track.At(time));
    }
}

void Animator::FollowTriggers() {
    const auto set = std::move(triggers);
    triggers.clear(); // a state may set others
    for (const std::string& trigger : set) {
        const auto state = std::ranges::find(states, trigger, &State::on);
        if (state != states.end())
            Enter(*state, 0);
        else
            LogWarning("\"", Owner().name, "\" knows no trigger \"", trigger, "\"");
    }
}

void Animator::OnLateUpdate() {
    if (!triggers.empty()) FollowTriggers();
    if (current) Advance(Clock::FrameDelta() * speed);
}

void Animator::Advance(float seconds) {
    if (seconds <= 0) return;
    const State& state = *current;
    const float length = state.Length();
    const bool isOver = !state.loops && time + seconds >= length;
    const bool goesOn = isOver && !state.next.empty();
    const bool stoodAtEnd = !state.loops && toldUpTo >= length;
    if (stoodAtEnd && !goesOn) return;
    time = state.loops && length > 0 ? std::fmod(time + seconds, length) : std::min(time + seconds, length);
    Show(state);
    if (current == &state) TellEvents();
    if (!IsAlive() || current != &state) return; // switched off or destroyed, or plays another one
    toldUpTo = time;
    if (goesOn) Play(state.next); // from its very start, whatever the frame has left
}

void Animator::TellEvents() {
    const State& state = *current;
    const float from = toldUpTo;
    const bool beganAnew = state.loops && time < from;
    for (const Moment& event : state.events) {
        const bool wasAhead = event.at > from, isReached = event.at <= time;
        const bool happens = beganAnew ? wasAhead || isReached : wasAhead && isReached;
        if (happens) happened.Raise(event.name);
        if (!IsAlive() || current != &state) return;
    }
}

}
