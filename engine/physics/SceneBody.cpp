/*
 * Keeps a physics body and its scene object in one place, in both directions. Before a step,
 * FollowObject hands the body only what differs from the place and scale last recorded; after it,
 * MoveObject writes the body's place back to the object. PutObjectAt records each such write, so
 * that the next FollowObject doesn't take it for a change by the game.
 */
#include "engine/physics/SceneBody.h"

#include "engine/physics/Physics.h"
#include "engine/scene/Object.h"

namespace engine {

namespace {

constexpr float kLongestSweep = 0.5f; // metres in one step; what moves further was put there

std::vector<SceneBody*>& Bodies() {
    static auto* bodies = new std::vector<SceneBody*>; // never destroyed, so that it outlives every object
    return *bodies;
}

}

const std::vector<SceneBody*>& SceneBody::All() { return Bodies(); }

SceneBody::SceneBody(Object& object, float mass) : object(object), body(Physics::World(), {}, mass) {
    body.owner = this;
    Bodies().push_back(this);
}

SceneBody::~SceneBody() { std::erase(Bodies(), this); }

void SceneBody::SetForm(PhysicsForm newForm) {
    form = std::move(newForm);
    // Set before ApplyForm, which scales by it; FollowScale then finds no difference and doesn't
    // apply the form twice.
    scale = object.WorldScale();
    ApplyForm();
    FollowObject();
}

void SceneBody::ApplyForm() {
    // A copy, since the form must stay unscaled: going from scale 2 to 3 makes a size of 1 into 3,
    // not 6.
    std::vector<PhysicsShape> shapes = form.shapes;
    for (PhysicsShape& shape : shapes) {
        shape.size = shape.size * scale;
        shape.center = shape.center * scale;
    }
    body.SetShapes(std::move(shapes));
    body.SetBounce(form.bounce);
    body.SetTrigger(form.trigger);
    const auto scaled = [](std::optional<Vec3> value, Vec3 by) {
        return value ? std::optional(*value * by) : value;
    };
    body.SetCenterOfMass(scaled(form.centerOfMass, scale));
    body.SetInertia(scaled(form.inertiaPerMass, scale * scale)); // right when it is the same on each axis
}

void SceneBody::SetTrigger(bool trigger) {
    form.trigger = trigger;
    body.SetTrigger(trigger);
}

void SceneBody::SetBounce(float bounce) {
    form.bounce = bounce;
    body.SetBounce(bounce);
}

// ---- from the object to the body

void SceneBody::FollowObject() {
    // Ahead of the early return, so that a new tag arrives even when the object hasn't moved.
    if (body.Tag() != object.tag) body.SetTag(object.tag);
    if (!isNew && object.MatrixVersion() == version) return;
    version = object.MatrixVersion();
    FollowScale();
    const Place place{object.Position(), object.Rotation()};
    if (isNew || place != placeOfObject) FollowPlace(place);
}

void SceneBody::FollowScale() {
    const Vec3 newScale = object.WorldScale();
    const bool isScaled = (newScale - scale).Length() > 1e-5f;
    if (!isScaled) return;
    scale = newScale;
    ApplyForm();
}

void SceneBody::FollowPlace(const Place& place) {
    // What was not changed stays exactly where the body has it.
    const bool hasMoved = isNew || place.position != placeOfObject.position;
    const bool hasTurned = isNew || place.rotation != placeOfObject.rotation;
    const Vec3 position = hasMoved ? place.position : body.Position();
    const Quat rotation = hasTurned ? place.rotation : body.Rotation();
    // A move of 0.4 can sweep, one of 0.5 can't; turning on the spot counts as near.
    const bool isNear = !isNew && (place.position - placeOfObject.position).Length() < kLongestSweep;
    const bool pushesOthers = body.Mass() <= 0 && !body.IsTrigger(); // surroundings: see SweepTo
    if (isNear && pushesOthers)
        body.SweepTo(position, rotation);
    else
        body.MoveTo(position, rotation);
    // Both places, or ShowBetweenSteps would draw the object sliding across the jump.
    if (hasMoved) before.position = now.position = position;
    if (hasTurned) before.rotation = now.rotation = rotation;
    placeOfObject = place;
    isSettled = false;
}

// ---- from the body to the object

void SceneBody::MoveObject() {
    isNew = false;
    // Sleep alone isn't enough: one more pass must make both places equal, or the object would
    // stay between them.
    if (IsMovedByCode() || (isSettled && body.IsAsleep())) return;
    before = now;
    now = {body.Position(), body.Rotation()};
    PutObjectAt(now);
    isSettled = before == now;
}

void SceneBody::ShowBetweenSteps(float part) {
    if (IsMovedByCode() || before == now) return;
    PutObjectAt(
        {Lerp(before.position, now.position, part), Quat::Slerp(before.rotation, now.rotation, part)});
}

void SceneBody::PutObjectAt(const Place& place) {
    object.SetPosition(place.position);
    object.SetRotation(place.rotation);
    // As the object tells it, which may round.
    placeOfObject = {object.Position(), object.Rotation()};
    // Read after both setters, so that it covers their changes.
    version = object.MatrixVersion();
}

}
