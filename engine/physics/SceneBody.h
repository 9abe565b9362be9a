// Keeps a body and its object in the same place. Internal to the physics of the scene.
#pragma once
#include "engine/physics/PhysicsWorld.h"

#include <optional>

namespace engine {

class Object;

// All colliders of a body together, in the object's units.
struct PhysicsForm {
    std::vector<PhysicsShape> shapes;
    std::optional<Vec3> centerOfMass, inertiaPerMass; // unless they follow from the shapes
    float bounce = 0;
    bool trigger = false;
};

class SceneBody {
public:
    SceneBody(Object& object, float mass);
    ~SceneBody();

    void SetForm(PhysicsForm newForm);
    void Pull();            // takes over what the game has changed on the object
    void Push();            // moves the object to the body
    void Show(float share); // shows the object between the body's last two positions
    void SetTrigger(bool trigger);
    void SetBounce(float bounce);

    Object& object;
    PhysicsBody body;

    static const std::vector<SceneBody*>& All();

private:
    struct Place {
        Vec3 position;
        Quat rotation;
        bool operator==(const Place&) const = default;
    };
    Place PlaceOfBody() const { return {body.Position(), body.Rotation()}; }
    void MoveObject(const Place& place);
    void ApplyForm();
    bool IsDriven() const { return body.Mass() <= 0 || body.IsKinematic(); }

    PhysicsForm form;
    Vec3 scale{1, 1, 1};
    Place before, now; // of the body, at the last two steps
    Place seen;        // of the object
    std::uint32_t seenVersion = 0;
    bool isNew = true; // was never stepped: wherever it is put, it just starts there
    bool isSettled = false;
};

}
