// What makes ball, pins and lane behave as they do: their shapes, weights and surfaces. All lanes have them,
// with and without a picture. How often pins fall depends on each number here: after a change, run
// tools/throws.
#pragma once
#include "engine/physics/PhysicsWorld.h"

namespace game {

inline constexpr float kBallRadius = 0.126f; // at scale 1

// A pin is made of these, and stands on its origin.
std::vector<engine::PhysicsShape> PinShapes();
inline constexpr float kPinHeight = 0.38f, kPinRadius = 0.0605f; // the latter where it is thickest
inline constexpr engine::Vec3 kPinCenterOfMass{0, 0.146f, 0};
inline constexpr engine::Vec3 kPinInertia{0.0082f, 0.0012f, 0.0082f}; // for each unit of mass

// How much of its speed a body keeps. Those of two bodies are multiplied: a pin and a ball keep 0.64.
inline constexpr float kPinBounce = 0.8f, kBallBounce = 0.8f, kWallBounce = 0.5f;
// Sets how pins, ball and lane rub against each other.
void SetLaneContacts(engine::PhysicsWorld& world);

// The centre of the rack in the world, in every hall.
inline constexpr engine::Vec3 kRackCentre{0, 0, 10.7f};

// The boxes that a lane is made of. Their coordinates begin at the centre of the rack, at the height of the
// floor: x to the right, y up, z away from the bowler.
struct LaneBox {
    enum class Use {
        Solid,
        Gutter, // a trigger that notices what is in a gutter
        Pit     // a trigger behind the pins, which takes away what falls in there
    };
    Use use = Use::Solid;
    const char* tag = "";
    engine::Vec3 low, high; // two opposite corners
    float bounce = 0;
};
struct LaneSize {
    float length = 18;        // from the centre of the rack to the bowler
    float deckLength = 0.38f; // from the centre of the rack to the pit, 0.12 behind the last row of pins
    // How far before the centre of the rack the high walls begin. Fun modes have pins, and walls, all along
    // the lane.
    float sideLength = 1.4f;
    float halfWidth = 0.6f;
};
std::vector<LaneBox> LaneBoxes(const LaneSize& size = {});

// Whether a pin that was touched, and is still on the lane, counts as fallen: it leans too much, or stands
// beside the lane. `upright`: how high the axis of a standing pin rises at least, as a share of its length.
constexpr float kUprightPin = 0.9f;
constexpr float kUprightActivityPin = 0.8f; // in the daily challenge and the fun modes
bool IsPinDown(engine::Vec3 base, engine::Vec3 top, engine::Vec3 rackCentre, engine::Vec3 right,
               float halfWidth, float upright = kUprightPin);

}
