#include "common/lane/LanePhysics.h"

#include "common/GameConstDefine.h"

namespace game {

using namespace GameConstDefine;

using engine::PhysicsShape;
using engine::Vec3;

namespace {
constexpr float kGutterWidth = 0.25f, kGutterDepth = 0.12f;
constexpr float kPitDepth = 0.35f, kPitLength = 0.9f;
constexpr float kWallHeight = 3, kThickness = 0.5f;
}

std::vector<PhysicsShape> PinShapes() {
    return {
        PhysicsShape::Cylinder(0.028f, 0.051f, {0, 0.0255f, 0}),
        PhysicsShape::Sphere(0.051f, {0, 0.076f, 0}),
        PhysicsShape::Sphere(0.0605f, {0, 0.119f, 0}),
        PhysicsShape::Sphere(0.047f, {0, 0.175f, 0}),
        PhysicsShape::Sphere(0.030f, {0, 0.221f, 0}),
        PhysicsShape::Sphere(0.023f, {0, 0.267f, 0}),
        PhysicsShape::Sphere(0.032f, {0, 0.349f, 0}),
    };
}

void SetLaneContacts(engine::PhysicsWorld& world) {
    world.SetFriction(PIN_TAG, FLOOR_TAG, 0.3f, 0.003f);
    world.SetFriction(PIN_TAG, PIN_TAG, 0.12f); // more of it, and a straight ball strikes as often as a hook
    world.IgnoreContacts(PIN_TAG, GUTTER_TAG);  // only the ball is asked for, and pins lie there for long
    // None at all: until the first pin, playback draws the ball by formula.
    world.SetFriction(BOWLING_BALL_TAG, FLOOR_TAG, 0);
}

std::vector<LaneBox> LaneBoxes(const LaneSize& size) {
    using Use = LaneBox::Use;
    const float start = -size.length, end = size.deckLength, curtain = end + kPitLength;
    std::vector<LaneBox> boxes{
        {Use::Solid, FLOOR_TAG, {-size.halfWidth, -kThickness, start}, {size.halfWidth, 0, end}},
        {Use::Solid, "", {-2, -kPitDepth - kThickness, end}, {2, -kPitDepth, curtain}},
        {Use::Solid, "", {-2, -kPitDepth, curtain}, {2, kWallHeight, curtain + kThickness}},
        {Use::Pit, "", {-2, -kPitDepth, end + 0.05f}, {2, -kGutterDepth, curtain}},
    };
    auto addOnBothSides = [&](Use use, const char* tag, Vec3 low, Vec3 high, float bounce) {
        boxes.push_back({use, tag, low, high, bounce});
        boxes.push_back({use, tag, {-high.x, low.y, low.z}, {-low.x, high.y, high.z}, bounce});
    };
    const float edge = size.halfWidth, side = edge + kGutterWidth;
    addOnBothSides(Use::Solid, FLOOR_TAG, {edge, -kThickness, start}, {side, -kGutterDepth, end},
                   kWallBounce);
    addOnBothSides(Use::Gutter, GUTTER_TAG, {edge, -kGutterDepth, start}, {side, -0.02f, end}, 0);
    addOnBothSides(Use::Solid, "", {side, -kThickness, start}, {side + 0.3f, 0, -size.sideLength},
                   kWallBounce);
    addOnBothSides(Use::Solid, "", {side, -1, -size.sideLength}, {side + 0.3f, kWallHeight, curtain},
                   kWallBounce);
    return boxes;
}

bool IsPinDown(Vec3 base, Vec3 top, Vec3 rackCentre, Vec3 right, float halfWidth, float upright) {
    return (top - base).Normalized().y < upright || std::abs(Dot(base - rackCentre, right)) > halfWidth;
}

}
