// A lane without a picture, at which a ball can be thrown again and again: by games, before a throw is shown,
// by sparring partners and by tools. The same throw always gives the same result, to the last bit. Each
// instance belongs to one thread.
#pragma once
#include "common/lane/LanePhysics.h"
#include "common/lane/ThrowRecords.h"

#include <array>

namespace game {

inline constexpr float kPinGap = 0.3f;          // between neighbouring pins
inline constexpr float kHeadPinZ = -0.5196152f; // the first pin, from the centre of the rack

// In seconds. A throw is over when the ball has hit no pin, or pins still move, after so long.
inline constexpr float kLongestRoll = 10, kLongestFall = 5;

struct SimulatedThrow {
    engine::Vec3 position; // of the ball as it leaves the hand, from the centre of the rack; y doesn't count
    float velocityX = 0, velocityZ = 0, acceleration = 0; // as in ThrowParam
    float ballMass = 3.2f, ballRadius = 0.11f;
    std::uint32_t chance = 0; // by which pins are set a little beside their spots: see PinSetting

    // A throw that meets the head pin. At this moment, the ball's centre is `offset` to the right of the
    // pin's, and it moves to the left at an angle of `degrees`. An `offset` beyond 0.17 would miss the pin.
    static SimulatedThrow AtHeadPin(float offset, float degrees, float speed, float acceleration);
};

struct SimulatedResult {
    int pinStatus = 0; // a mask of the fallen pins
    // Seconds since the ball has left the hand, until it hits a pin and until all pins are at rest. -1: it
    // didn't happen in time.
    float hitTime = -1, sleepTime = -1;
    int steps = 0;            // of the simulation
    float untouchedDrift = 0; // the furthest that a pin has moved which nothing has touched; should be 0
};

struct StandingPin {
    int pinIndex = 0;
    engine::Vec3 position; // from the centre of the rack
    engine::Quat rotation;
};

class ThrowSimulation {
public:
    struct Pin {
        std::unique_ptr<engine::PhysicsBody> body; // never null
        engine::Vec3 spot;                         // where it stood before the throw
        bool isTouched = false;                    // by the ball or another pin

        bool IsAtRest() const { return !body->IsActive() || body->IsAsleep(); }
    };

    explicit ThrowSimulation(float pinMass = 0.75f, float pinBounce = kPinBounce, int pinCount = kPinCount,
                             const LaneSize& size = {});
    ~ThrowSimulation();

    // ---- a whole throw at ten pins, which the lane must have

    SimulatedResult Run(const SimulatedThrow& thrown);
    std::array<engine::PhysicsPose, kPinCount> PinPoses() const; // as the last throw left them
    // Called by Run after each step once the ball has hit a pin, with the seconds since it has left the hand.
    std::function<void(float time)> onStep;

    // ---- a throw step by step, at any pins

    void Begin(const SimulatedThrow& thrown, std::span<const StandingPin> standing);
    void Step();
    bool IsBallInGutter() const { return isBallInGutter; }
    bool HasBallHitPin() const { return hasBallHitPin; }
    engine::Vec3 TouchPoint() const { return touchPoint; } // where the ball has first touched a pin
    bool AreAllAtRest() const { return std::ranges::all_of(pins, &Pin::IsAtRest); }
    bool IsFallen(int pin, float upright = kUprightPin) const; // `upright`: see IsPinDown
    const std::vector<Pin>& Pins() const { return pins; }
    const engine::PhysicsBody& Ball() const { return *ball; }

private:
    void OnContact(const engine::PhysicsContact& contact);
    void OnTouched(engine::PhysicsBody& body, const engine::PhysicsBody& by, engine::Vec3 point);
    Pin* FindPin(const engine::PhysicsBody* body); // null: it is something else
    void JudgePins(SimulatedResult& result) const;

    const float halfWidth;      // of the lane
    engine::PhysicsWorld world; // its bodies follow, and so go before it
    std::vector<std::unique_ptr<engine::PhysicsBody>> lane;
    std::vector<const engine::PhysicsBody*> pits;
    std::vector<Pin> pins;
    std::unique_ptr<engine::PhysicsBody> ball;
    bool hasBallHitPin = false, isBallInGutter = false;
    engine::Vec3 touchPoint;
    float acceleration = 0;
};

}
