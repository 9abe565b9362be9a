// A world of rigid bodies, in metres, kilograms and seconds, which moves only when Step is called. Physics.h
// has the one of the scenes' objects; a throw that is computed ahead has its own. Each may be used on any
// thread, by one at a time. The same calls on a fresh or restarted world give the same bits.
#pragma once
#include "engine/math/Vectors.h"

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace engine {

class PhysicsBody;

// Two bodies began to touch, or one entered the other when that is a trigger.
struct PhysicsContact {
    PhysicsBody* first;
    PhysicsBody* second;
    Vec3 point;
    bool trigger; // one of them is
};

class PhysicsWorld {
public:
    PhysicsWorld();
    ~PhysicsWorld(); // must be gone after its bodies
    PhysicsWorld(const PhysicsWorld&) = delete;

    // Called before Step returns. It may move, switch or destroy any body, but not call Step.
    std::function<void(const PhysicsContact&)> onContact;

    void Step(float seconds);
    // Forgets all contacts and timers, so that what follows depends on places and velocities only.
    void Restart();
    static constexpr Vec3 Gravity() { return {0, -9.81f, 0}; }

    // Friction between bodies of two tags; 0.2 and no rolling friction where nothing is set.
    void SetFriction(std::string_view tag, std::string_view otherTag, float friction, float rolling = 0);
    // From now on, bodies of these tags pass through each other unnoticed.
    void IgnoreContacts(std::string_view tag, std::string_view otherTag);

    struct Hit {
        PhysicsBody* body = nullptr;
        Vec3 point;
    };
    Hit Raycast(Vec3 from, Vec3 to); // the nearest solid body

private:
    friend class PhysicsBody;
    void TellContacts();
    struct Data;
    std::unique_ptr<Data> data;
};

// A piece of a body. It stands upright as long as the body does.
struct PhysicsShape {
    enum class Kind { Sphere, Box, Cylinder };
    Kind kind;
    Vec3 size; // from end to end
    Vec3 center;

    static PhysicsShape Sphere(float radius, Vec3 center = {}) {
        return {Kind::Sphere, Vec3::One() * (2 * radius), center};
    }
    static PhysicsShape Box(Vec3 size, Vec3 center = {}) { return {Kind::Box, size, center}; }
    static PhysicsShape Cylinder(float radius, float height, Vec3 center = {}) {
        return {Kind::Cylinder, {2 * radius, height, 2 * radius}, center};
    }
};

// A body's exact place. Keeping it, and putting the body back there between steps, leaves no trace.
struct PhysicsPose {
    float numbers[12] = {}; // nine of its rotation, row by row, then three of its centre of mass
    bool operator==(const PhysicsPose&) const = default;
};

class PhysicsBody {
public:
    // Without mass it belongs to the surroundings: nothing pushes it. It begins active, at the origin.
    PhysicsBody(PhysicsWorld& world, std::vector<PhysicsShape> shapes, float mass = 0);
    ~PhysicsBody();
    PhysicsBody(const PhysicsBody&) = delete;

    void* owner = nullptr; // for whoever receives contacts, to know what it is

    const std::string& Tag() const; // decides about friction; see PhysicsWorld::SetFriction
    void SetTag(std::string_view tag);
    bool IsActive() const;
    void SetActive(bool active); // inactive: not in the world
    void SetShapes(std::vector<PhysicsShape> shapes);
    void SetBounce(float bounce); // two bodies rebound by the product of theirs

    float Mass() const;
    void SetMass(float mass); // surroundings that have swept stay without
    // Nothing: the middle of its shapes, and their inertia.
    void SetCenterOfMass(std::optional<Vec3> center);
    void SetInertia(std::optional<Vec3> inertiaPerMass);

    Vec3 Position() const;
    Quat Rotation() const;
    // It is there at once. Its velocity stays, and so does the time for which it has been at rest.
    void MoveTo(Vec3 position, const Quat& rotation);
    PhysicsPose Pose() const;
    void SetPose(const PhysicsPose& pose);
    // For surroundings that move: gets there during the next step and pushes what is in the way.
    void SweepTo(Vec3 position, const Quat& rotation);

    Vec3 Velocity() const;
    void SetVelocity(Vec3 velocity);
    Vec3 AngularVelocity() const; // radians per second
    void SetAngularVelocity(Vec3 velocity);
    void AddForce(Vec3 force); // during the next step

    bool IsKinematic() const;
    // Only moved by code. It is solid until it is moved, or gets other shapes; from then on it reports
    // contacts, but pushes nothing.
    void SetKinematic(bool kinematic);
    bool IsTrigger() const;
    void SetTrigger(bool trigger); // reports what enters, and lets it pass

    bool IsAsleep() const; // it has come to rest, and isn't computed any more until something touches it
    void Sleep();
    void Wake();
    void SetCanSleep(bool canSleep);

private:
    friend class PhysicsWorld;
    struct Data;
    std::unique_ptr<Data> data;
};

}
