#include "engine/physics/Physics.h"

#include "engine/base/Clock.h"
#include "engine/base/Guard.h"
#include "engine/physics/SceneBody.h"
#include "engine/scene/Object.h"
#include "engine/scene/World.h"

namespace engine::Physics {

namespace {

constexpr int kMostStepsPerFrame = 5; // after a hitch the game falls behind rather than stalls

bool isAutomatic = true;
float secondsBehind = 0; // game time that has passed since the last step

// Calls may destroy objects and components, or switch them off.
template <class F> void ForEachComponent(Handle<Object> object, F&& call) {
    for (std::size_t i = 0; object && i < object->Components().size(); i++) {
        Component& component = *object->Components()[i];
        if (component.IsActive()) RunGuarded(component.Type().name, [&] { call(component); });
    }
}

// All bodies of this world have been made by a SceneBody.
Object& ObjectOf(const PhysicsBody& body) { return static_cast<SceneBody*>(body.owner)->object; }

void TellObject(Handle<Object> object, Handle<Object> other, const PhysicsContact& contact) {
    ForEachComponent(object, [&](Component& component) {
        if (!other) return;
        if (contact.trigger)
            component.OnTriggerEnter(*other);
        else
            component.OnCollisionEnter({*other, contact.point});
    });
}

void TellBoth(const PhysicsContact& contact) {
    const Handle<Object> first = ObjectOf(*contact.first), second = ObjectOf(*contact.second);
    TellObject(first, second, contact);
    TellObject(second, first, contact);
}

const bool added = engine::World::AddStep(Phase::Events, "physics", [] { Advance(Clock::FrameDelta()); });

}

PhysicsWorld& World() {
    static PhysicsWorld* world = [] { // never destroyed, so that it outlives every object
        auto* made = new PhysicsWorld;
        made->onContact = TellBoth;
        return made;
    }();
    return *world;
}

bool IsAutomatic() { return isAutomatic; }

void SetAutomatic(bool newAutomatic) {
    if (isAutomatic == newAutomatic) return;
    isAutomatic = newAutomatic;
    // What is shown lags by a step; without one at once, everything would stand still for that long.
    secondsBehind = isAutomatic ? kStep : 0;
    for (SceneBody* body : SceneBody::All()) {
        body->FollowObject();
        body->ShowBetweenSteps(1);
    }
}

void Advance(float seconds) {
    if (!isAutomatic) return;
    secondsBehind = std::min(secondsBehind + seconds, kStep * kMostStepsPerFrame);
    const std::vector<SceneBody*>& bodies = SceneBody::All();
    for (SceneBody* body : bodies) body->FollowObject();
    // Whoever is called by a step sees objects where their bodies are, and not on the way there.
    if (secondsBehind >= kStep)
        for (SceneBody* body : bodies) body->ShowBetweenSteps(1);
    while (isAutomatic && secondsBehind >= kStep) { // a contact may end it
        Step();
        secondsBehind -= kStep;
    }
    if (!isAutomatic) return;
    // Frames and steps don't keep time: without this, movement would stutter.
    for (SceneBody* body : bodies) body->ShowBetweenSteps(secondsBehind / kStep);
}

void Step(float seconds) {
    const std::vector<SceneBody*>& bodies = SceneBody::All();
    // By index: a callback may make or destroy some. When one goes, the next may miss this call.
    for (std::size_t i = 0; i < bodies.size(); i++)
        if (bodies[i]->body.Mass() > 0 && bodies[i]->body.IsActive())
            ForEachComponent(bodies[i]->object, [](Component& component) { component.OnFixedUpdate(); });
    for (SceneBody* body : bodies) body->FollowObject();
    World().Step(seconds);
    for (SceneBody* body : bodies) body->MoveObject();
}

void Restart() {
    for (SceneBody* body : SceneBody::All()) body->FollowObject();
    World().Restart();
}

Object* Raycast(Vec3 from, Vec3 to) {
    for (SceneBody* body : SceneBody::All()) body->FollowObject();
    const PhysicsBody* hit = World().Raycast(from, to).body;
    return hit ? &ObjectOf(*hit) : nullptr;
}

}
