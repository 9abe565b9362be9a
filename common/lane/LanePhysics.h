// What makes ball, pins and lane behave as they do: shapes, weights and surfaces. Measured with tools/throws;
// run it again after any change here.
#pragma once
#include "engine/physics/PhysicsWorld.h"

namespace game {

inline constexpr float kBallRadius = 0.126f; // at scale 1

// A pin stands on its origin, 0.38 high.
std::vector<engine::PhysicsShape> PinShapes();
inline constexpr engine::Vec3 kPinCenterOfMass{0, 0.146f, 0};
inline constexpr engine::Vec3 kPinInertia{0.0082f, 0.0012f, 0.0082f}; // for each unit of mass

// Bounces multiply: pin on pin and pin on ball come to 0.64.
inline constexpr float kPinBounce = 0.8f, kBallBounce = 0.8f, kWallBounce = 0.5f;
void SetLaneContacts(engine::PhysicsWorld& world);

// The boxes that a lane is made of, in lane coordinates: x across from the middle, y up from the floor, z
// from the rack centre on, down the lane.
struct LaneBox {
    enum class Use {
        Solid,
        Gutter, // trigger below each side's edge; its middle is the gutter line
        Pit     // trigger that takes away what falls behind the deck
    };
    Use use = Use::Solid;
    const char* tag = "";
    engine::Vec3 low, high;
    float bounce = 0;
};
struct LaneSize {
    float length = 18;        // before the rack centre
    float deckLength = 0.38f; // behind it: ends 0.12 behind the last row
    float sideLength =
        1.4f; // high side walls, before the rack centre; all along where more than the rack is hit
    float halfWidth = 0.6f;
};
std::vector<LaneBox> LaneBoxes(const LaneSize& size = {});

constexpr float kUprightPin = 0.9f;         // the least that its axis rises, of 1
constexpr float kUprightActivityPin = 0.8f; // in the daily challenge and the fun modes
// Whether a touched pin that is still on the lane counts as fallen.
bool IsPinDown(engine::Vec3 base, engine::Vec3 top, engine::Vec3 rackCentre, engine::Vec3 right,
               float halfWidth, float upright = kUprightPin);

}
