#include "engine/physics/Physics.h"

#include "engine/base/Clock.h"
#include "engine/base/Guard.h"
#include "engine/physics/SceneBody.h"
#include "engine/scene/Object.h"
#include "engine/scene/World.h"

namespace engine::Physics {

namespace {

constexpr int kMostStepsPerFrame = 5; // after a hitch the game falls behind rather than stalls

bool automatic = true;
float behind = 0; // seconds of game time not yet stepped

// Callbacks may destroy objects and components, or switch them off.
template <class F> void ForEachComponent(Handle<Object> object, F&& call) {
    for (std::size_t i = 0; object && i < object->Components().size(); i++) {
        Component& component = *object->Components()[i];
        if (component.IsActive()) RunGuarded(component.Type().name, [&] { call(component); });
    }
}

void Tell(const PhysicsContact& contact) {
    const Handle<Object> first = static_cast<SceneBody*>(contact.first->owner)->object;
    const Handle<Object> second = static_cast<SceneBody*>(contact.second->owner)->object;
    for (auto [self, other] : {std::pair{first, second}, {second, first}})
        ForEachComponent(self, [&, other = other](Component& component) {
            if (!other) return;
            if (contact.trigger)
                component.OnTriggerEnter(*other);
            else
                component.OnCollisionEnter({*other, contact.point});
        });
}

const bool added =
    (engine::World::AddStep(Phase::Events, "physics", [] { Advance(Clock::FrameDelta()); }), true);

}

PhysicsWorld& World() {
    static PhysicsWorld* world = [] { // outlives every object
        auto* made = new PhysicsWorld;
        made->onContact = Tell;
        return made;
    }();
    return *world;
}

bool IsAutomatic() { return automatic; }

void SetAutomatic(bool newAutomatic) {
    if (automatic == newAutomatic) return;
    automatic = newAutomatic;
    behind = automatic ? kStep : 0; // what is shown lags by a step, for which it would stand still
    for (SceneBody* body : SceneBody::All()) {
        body->Pull();
        body->Show(1);
    }
}

void Advance(float seconds) {
    if (!automatic) return;
    behind = std::min(behind + seconds, kStep * kMostStepsPerFrame);
    const std::vector<SceneBody*>& bodies = SceneBody::All();
    for (SceneBody* body : bodies) body->Pull();
    if (behind >= kStep)
        for (SceneBody* body : bodies) body->Show(1);
    for (; automatic && behind >= kStep; behind -= kStep) Step();
    if (!automatic) return;
    // Frames and steps don't keep time: without this, movement would stutter.
    for (SceneBody* body : bodies) body->Show(behind / kStep);
}

void Step(float seconds) {
    const std::vector<SceneBody*>& bodies = SceneBody::All();
    for (std::size_t i = 0; i < bodies.size(); i++)
        if (bodies[i]->body.Mass() > 0 && bodies[i]->body.IsActive())
            ForEachComponent(bodies[i]->object, [](Component& component) { component.OnFixedUpdate(); });
    for (SceneBody* body : bodies) body->Pull();
    World().Step(seconds);
    for (SceneBody* body : bodies) body->Push();
}

void Restart() {
    for (SceneBody* body : SceneBody::All()) body->Pull();
    World().Restart();
}

Object* Raycast(Vec3 from, Vec3 to) {
    for (SceneBody* body : SceneBody::All()) body->Pull();
    const PhysicsBody* hit = World().Raycast(from, to).body;
    return hit ? &static_cast<SceneBody*>(hit->owner)->object : nullptr;
}

}
