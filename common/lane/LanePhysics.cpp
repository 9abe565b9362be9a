#include "common/lane/LanePhysics.h"

#include "common/GameConstDefine.h"

namespace game {

using namespace GameConstDefine;

using engine::PhysicsShape;
using engine::Vec3;

namespace {
constexpr float kGutterWidth = 0.25f, kGutterDepth = 0.12f;
constexpr float kPitDepth = 0.35f, kPitLength = 0.9f, kPitHalfWidth = 2;
constexpr float kWallHeight = 3, kWallThickness = 0.3f;
constexpr float kThickness = 0.5f; // of the floor and all else
}

std::vector<PhysicsShape> PinShapes() {
    return {
        // from the foot to the head
        PhysicsShape::Cylinder(0.028f, 0.051f, {0, 0.0255f, 0}),
        PhysicsShape::Sphere(0.051f, {0, 0.076f, 0}),
        PhysicsShape::Sphere(kPinRadius, {0, 0.119f, 0}),
        PhysicsShape::Sphere(0.047f, {0, 0.175f, 0}),
        PhysicsShape::Sphere(0.030f, {0, 0.221f, 0}),
        PhysicsShape::Sphere(0.023f, {0, 0.267f, 0}),
        PhysicsShape::Sphere(0.032f, {0, 0.349f, 0}),
    };
}

void SetLaneContacts(engine::PhysicsWorld& world) {
    world.SetFriction(PIN_TAG, FLOOR_TAG, 0.3f, 0.003f);
    // With more friction between pins, a straight ball would strike as often as one that hooks.
    world.SetFriction(PIN_TAG, PIN_TAG, 0.12f);
    // Nobody asks for pins in a gutter, and they lie there for long.
    world.IgnoreContacts(PIN_TAG, GUTTER_TAG);
    // The other player's game draws the ball by a formula until it hits a pin, and that knows no friction.
    world.SetFriction(BOWLING_BALL_TAG, FLOOR_TAG, 0);
}

std::vector<LaneBox> LaneBoxes(const LaneSize& size) {
    using Use = LaneBox::Use;
    const float start = -size.length, end = size.deckLength, curtain = end + kPitLength;
    const float pitSide = kPitHalfWidth;
    std::vector<LaneBox> boxes{
        // the lane
        {Use::Solid, FLOOR_TAG, {-size.halfWidth, -kThickness, start}, {size.halfWidth, 0, end}},
        // the pit's floor, the curtain behind it, and what notices things in it
        {Use::Solid, "", {-pitSide, -kPitDepth - kThickness, end}, {pitSide, -kPitDepth, curtain}},
        {Use::Solid, "", {-pitSide, -kPitDepth, curtain}, {pitSide, kWallHeight, curtain + kThickness}},
        {Use::Pit, "", {-pitSide, -kPitDepth, end + 0.05f}, {pitSide, -kGutterDepth, curtain}},
    };
    // `low` and `high` are corners on the right.
    auto addOnBothSides = [&](Use use, const char* tag, Vec3 low, Vec3 high, float bounce) {
        boxes.push_back({use, tag, low, high, bounce});
        boxes.push_back({use, tag, {-high.x, low.y, low.z}, {-low.x, high.y, high.z}, bounce});
    };
    const float edge = size.halfWidth, side = edge + kGutterWidth;
    const float outside = side + kWallThickness, wallStart = -size.sideLength;
    // the gutters' floor, and what notices a ball that sinks below the lane
    addOnBothSides(Use::Solid, FLOOR_TAG, {edge, -kThickness, start}, {side, -kGutterDepth, end},
                   kWallBounce);
    addOnBothSides(Use::Gutter, GUTTER_TAG, {edge, -kGutterDepth, start}, {side, -0.02f, end}, 0);
    // what holds the ball in the gutters, and the high walls beside the pins
    addOnBothSides(Use::Solid, "", {side, -kThickness, start}, {outside, 0, wallStart}, kWallBounce);
    addOnBothSides(Use::Solid, "", {side, -1, wallStart}, {outside, kWallHeight, curtain}, kWallBounce);
    return boxes;
}

bool IsPinDown(Vec3 base, Vec3 top, Vec3 rackCentre, Vec3 right, float halfWidth, float upright) {
    return (top - base).Normalized().y < upright || std::abs(Dot(base - rackCentre, right)) > halfWidth;
}

}
