// A body of the scenes' physics, and its object: keeps both in the same place. Internal; the game uses
// RigidBody and colliders.
#pragma once
#include "engine/physics/PhysicsWorld.h"

#include <optional>

namespace engine {

class Object;

// All colliders of a body together, in the object's units: those before it is scaled.
struct PhysicsForm {
    std::vector<PhysicsShape> shapes;
    std::optional<Vec3> centerOfMass, inertiaPerMass; // nothing: they follow from the shapes
    float bounce = 0;
    bool trigger = false;
};

class SceneBody {
public:
    SceneBody(Object& object, float mass);
    ~SceneBody();

    void SetForm(PhysicsForm newForm);
    void SetTrigger(bool trigger);
    void SetBounce(float bounce);

    void FollowObject(); // before a step: takes over what the game has changed on the object
    void MoveObject();   // after a step: moves the object to the body
    // Shows the object on the way between the body's last two places, from 0 to 1.
    void ShowBetweenSteps(float part);

    Object& object; // outlives this
    PhysicsBody body;

    static const std::vector<SceneBody*>& All();

private:
    struct Place {
        Vec3 position;
        Quat rotation;
        bool operator==(const Place&) const = default;
    };
    void PutObjectAt(const Place& place); // which is no change by the game
    void ApplyForm();
    void FollowScale();
    void FollowPlace(const Place& place);
    bool IsMovedByCode() const { return body.Mass() <= 0 || body.IsKinematic(); }

    PhysicsForm form;
    Vec3 scale{1, 1, 1};       // of the object, when the form was applied
    Place before, now;         // of the body, after the last two steps
    Place placeOfObject;       // when it was last looked at, or moved
    std::uint32_t version = 0; // of its matrix, then
    bool isNew = true;         // has seen no step yet: wherever it is put, it just starts there
    bool isSettled = false;    // didn't move in the last step
};

}
