// Rigid bodies, stepped by hand. Needs no window, scene or main thread; each world belongs to one thread.
// The same calls on a fresh or restarted world give the same bits.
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
    bool trigger;
};

class PhysicsWorld {
public:
    PhysicsWorld();
    ~PhysicsWorld(); // after its bodies
    PhysicsWorld(const PhysicsWorld&) = delete;

    // Called before Step returns. May move, switch or destroy any body, but not step.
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
    struct Data;
    std::unique_ptr<Data> data;
};

// A piece of a body, upright in the body's frame.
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

// A body's exact place. Keeping and restoring it between steps leaves no trace.
struct PhysicsPose {
    float numbers[12] = {};
    bool operator==(const PhysicsPose&) const = default;
};

class PhysicsBody {
public:
    // Without mass it is part of the surroundings.
    PhysicsBody(PhysicsWorld& world, std::vector<PhysicsShape> shapes, float mass = 0);
    ~PhysicsBody();
    PhysicsBody(const PhysicsBody&) = delete;

    void* owner = nullptr; // for those who receive contacts

    const std::string& Tag() const;
    void SetTag(std::string_view tag);
    bool IsActive() const;
    void SetActive(bool active); // inactive: not in the world
    void SetShapes(std::vector<PhysicsShape> shapes);
    void SetBounce(float bounce); // two bodies rebound by the product of theirs

    float Mass() const;
    void SetMass(float mass);
    // By default in the middle of its shapes, with their inertia.
    void SetCenterOfMass(std::optional<Vec3> center);
    void SetInertia(std::optional<Vec3> inertiaPerMass);

    Vec3 Position() const;
    Quat Rotation() const;
    // Moves the body directly. Its velocity and its time to sleep stay.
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
    // Only moved by code. At rest it is solid; while it is moved, it reports contacts but pushes nothing.
    void SetKinematic(bool kinematic);
    bool IsTrigger() const;
    void SetTrigger(bool trigger); // reports what enters, and lets it pass

    bool IsAsleep() const;
    void Sleep();
    void Wake();
    void SetCanSleep(bool canSleep);

private:
    friend class PhysicsWorld;
    struct Data;
    std::unique_ptr<Data> data;
};

}
