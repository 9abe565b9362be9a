// One lane without a picture: throws a ball at ten pins, as often as asked. Each instance belongs to one
// thread; the same throw gives the same bits.
#pragma once
#include "common/lane/LanePhysics.h"
#include "common/lane/ThrowRecords.h"

#include <array>

namespace game {

inline constexpr float kPinGap = 0.3f;
inline constexpr float kHeadPinZ = -0.5196152f; // from the rack centre

inline constexpr float kLongestRoll = 10, kLongestFall = 5; // seconds

struct SimulatedThrow {
    engine::Vec3 position; // of the ball as it leaves the hand, from the rack centre; y is put on the lane
    float velocityX = 0, velocityZ = 0, acceleration = 0;
    float ballMass = 3.2f, ballRadius = 0.11f;
    std::uint32_t chance = 0; // of the pins' setting

    // Meets the head pin with the ball's centre `offset` to its right, moving left at `degrees`.
    static SimulatedThrow AtHeadPin(float offset, float degrees, float speed, float acceleration);
};

struct SimulatedResult {
    int pinStatus = 0;    // mask of the fallen pins
    float hitTime = -1;   // seconds after the release: first pin touched
    float sleepTime = -1; // all pins at rest; -1 when they weren't within 5 seconds of the hit
    int steps = 0;
    float untouchedDrift = 0; // how far the pins that nothing touched have moved
};

struct StandingPin {
    int pinIndex = 0;
    engine::Vec3 position; // from the rack centre
    engine::Quat rotation;
};

class ThrowSimulation {
public:
    struct Pin {
        std::unique_ptr<engine::PhysicsBody> body;
        engine::Vec3 spot;
        bool touched = false;

        bool IsAtRest() const { return !body->IsActive() || body->IsAsleep(); }
    };

    explicit ThrowSimulation(float pinMass = 0.75f, float pinBounce = kPinBounce, int pinCount = kPinCount,
                             const LaneSize& size = {});
    ~ThrowSimulation();

    SimulatedResult Run(const SimulatedThrow& thrown);

    // ---- the same step by step, with any pins
    void Begin(const SimulatedThrow& thrown, std::span<const StandingPin> standing);
    void Step();
    bool IsBallInGutter() const { return ballInGutter; }
    bool HasBallHitPin() const { return ballHitPin; }
    engine::Vec3 TouchPoint() const { return touchPoint; } // of the first pin
    bool AreAllAtRest() const { return std::ranges::all_of(pins, &Pin::IsAtRest); }
    bool IsFallen(int pin, float upright = kUprightPin) const;

    std::array<engine::PhysicsPose, kPinCount> PinPoses() const; // as the last throw left them

    // After each step from the ball's first touch on, with the seconds since the release.
    std::function<void(float time)> onStep;
    const std::vector<Pin>& Pins() const { return pins; }
    const engine::PhysicsBody& Ball() const { return *ball; }

private:
    void OnContact(const engine::PhysicsContact& contact);
    Pin* FindPin(const engine::PhysicsBody* body);

    engine::PhysicsWorld world;
    std::vector<std::unique_ptr<engine::PhysicsBody>> lane;
    std::vector<const engine::PhysicsBody*> pits;
    std::vector<Pin> pins;
    std::unique_ptr<engine::PhysicsBody> ball;
    bool ballHitPin = false, ballInGutter = false;
    engine::Vec3 touchPoint;
    float acceleration = 0;
};

}
