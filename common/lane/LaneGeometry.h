// A lane as an area in the world: where a point is on it, where a ball goes, and what the aim line shows.
#pragma once
#include "common/lane/ThrowUtil.h"

namespace game {

struct LaneGeometry {
    engine::Vec3 startPoint; // where balls leave the hand: on the middle line, at floor height
    engine::Vec3 endPoint;   // the rack's centre
    LaneAxes axes;
    float halfWidth = 0.6f;
    float gutterOffset = 0.725f; // from the lane's middle line to that of each gutter

    // A point in the lane's own measures: from the middle line to the right, from the start towards the pins,
    // and above the floor.
    float Across(engine::Vec3 point) const { return Dot(point - startPoint, axes.right); }
    float Along(engine::Vec3 point) const { return Dot(point - startPoint, axes.forward); }
    float Height(engine::Vec3 point) const { return point.y - startPoint.y; }
    float Length() const { return Along(endPoint); }

    bool WithinLaneRange(engine::Vec3 point) const { return std::abs(Across(point)) <= halfWidth; }
    // The whole ball, not only its centre.
    bool BallWithinLane(engine::Vec3 ball, float radius) const {
        return std::abs(Across(ball)) < halfWidth - radius;
    }
    // In spite of its name: whether the ball is still as high as the lane, not sunk into a gutter or the pit.
    bool BallBeyondLane(engine::Vec3 ball, float radius) const { return Height(ball) >= radius - 0.05f; }
    bool IsInGutter(engine::Vec3 ball) const { return std::abs(Across(ball)) > gutterOffset; }
    // Share of the way from the start spot to the rack, 0 to 1. Both must be set.
    float Progress(engine::Vec3 point) const { return engine::Clamp01(Along(point) / Length()); }

    // Where the ball is `seconds` after it has left the hand at `from`, if nothing is in its way. Only counts
    // velocityX: for a ball that was thrown, add its velocityXOffset to that before.
    engine::Vec3 PathPoint(engine::Vec3 from, const ThrowParam& thrown, float seconds) const;
};

// The ball's way along the floor, as far as its aim line reaches and as if there were no gutters.
// `thrown`: must have a speed. `resolution`: how many points the result has.
std::vector<engine::Vec3> ThrowCurve(const LaneGeometry& lane, engine::Vec3 ball, float radius,
                                     const ThrowParam& thrown, int resolution);

// The aim line that players see: the same curve, but a ball that leaves the lane goes straight on into the
// gutter and stays there.
struct AimPreview {
    std::vector<engine::Vec3> points;
    bool leavesLane = false;
};
AimPreview PreviewThrow(const LaneGeometry& lane, engine::Vec3 ball, float radius, const ThrowParam& thrown,
                        int resolution);

}
