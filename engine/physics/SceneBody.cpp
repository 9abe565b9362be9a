#include "engine/physics/SceneBody.h"

#include "engine/physics/Physics.h"
#include "engine/scene/Object.h"

namespace engine {

namespace {

constexpr float kLongestSweep = 0.5f; // in one step; what moves further was put there

std::vector<SceneBody*>& Bodies() {
    static auto* bodies = new std::vector<SceneBody*>;
    return *bodies;
}

Vec3 ScaleOf(const Object& object) {
    const Matrix& m = object.WorldMatrix();
    return {m.Direction({1, 0, 0}).Length(), m.Direction({0, 1, 0}).Length(),
            m.Direction({0, 0, 1}).Length()};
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
    scale = ScaleOf(object);
    ApplyForm();
    Pull();
}

void SceneBody::ApplyForm() {
    std::vector<PhysicsShape> shapes = form.shapes;
    for (PhysicsShape& shape : shapes) {
        shape.size = shape.size * scale;
        shape.center = shape.center * scale;
    }
    body.SetShapes(std::move(shapes));
    body.SetBounce(form.bounce);
    body.SetTrigger(form.trigger);
    auto scaled = [](std::optional<Vec3> value, Vec3 by) {
        return value ? std::optional(*value * by) : value;
    };
    body.SetCenterOfMass(scaled(form.centerOfMass, scale));
    body.SetInertia(scaled(form.inertiaPerMass, scale * scale));
}

void SceneBody::Pull() {
    if (body.Tag() != object.tag) body.SetTag(object.tag);
    if (!isNew && object.MatrixVersion() == seenVersion) return;
    seenVersion = object.MatrixVersion();
    if (const Vec3 newScale = ScaleOf(object); (newScale - scale).Length() > 1e-5f) {
        scale = newScale;
        ApplyForm();
    }
    const Place place{object.Position(), object.Rotation()};
    if (!isNew && place == seen) return;
    // What was not changed stays exactly where the body has it.
    const bool moved = isNew || place.position != seen.position,
               turned = isNew || place.rotation != seen.rotation;
    const Vec3 position = moved ? place.position : body.Position();
    const Quat rotation = turned ? place.rotation : body.Rotation();
    const bool sweeps = body.Mass() <= 0 && !body.IsTrigger() && !isNew &&
                        (place.position - seen.position).Length() < kLongestSweep;
    if (sweeps)
        body.SweepTo(position, rotation);
    else
        body.MoveTo(position, rotation);
    if (moved) before.position = now.position = position;
    if (turned) before.rotation = now.rotation = rotation;
    seen = place;
    isSettled = false;
}

void SceneBody::MoveObject(const Place& place) {
    object.SetPosition(place.position);
    object.SetRotation(place.rotation);
    seen = {object.Position(), object.Rotation()};
    seenVersion = object.MatrixVersion();
}

void SceneBody::Push() {
    isNew = false;
    if (IsDriven() || (isSettled && body.IsAsleep())) return;
    before = now;
    now = PlaceOfBody();
    MoveObject(now);
    isSettled = before == now;
}

void SceneBody::Show(float share) {
    if (IsDriven() || before == now) return;
    MoveObject(
        {Lerp(before.position, now.position, share), Quat::Slerp(before.rotation, now.rotation, share)});
}

void SceneBody::SetTrigger(bool trigger) {
    form.trigger = trigger;
    body.SetTrigger(trigger);
}

void SceneBody::SetBounce(float bounce) {
    form.bounce = bounce;
    body.SetBounce(bounce);
}

}
