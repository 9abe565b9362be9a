// Where things are on a lane.
#pragma once
#include "common/lane/ThrowUtil.h"

namespace game {

struct LaneGeometry {
    engine::Vec3 startPoint; // where balls leave the hand: on the middle line, at floor height
    engine::Vec3 endPoint;   // the rack's centre
    LaneAxes axes;
    float halfWidth = 0.6f;
    float gutterOffset = 0.725f; // from the middle line to that of each gutter

    float Across(engine::Vec3 point) const { return Dot(point - startPoint, axes.right); }
    float Along(engine::Vec3 point) const { return Dot(point - startPoint, axes.forward); }
    float Height(engine::Vec3 point) const { return point.y - startPoint.y; }
    float Length() const { return Along(endPoint); }

    // The edge belongs to the lane.
    bool WithinLaneRange(engine::Vec3 point) const { return std::abs(Across(point)) <= halfWidth; }
    bool BallWithinLane(engine::Vec3 ball, float radius) const {
        return std::abs(Across(ball)) < halfWidth - radius;
    }
    // Not sunk into a gutter or the pit.
    bool BallBeyondLane(engine::Vec3 ball, float radius) const { return Height(ball) >= radius - 0.05f; }
    bool IsInGutter(engine::Vec3 ball) const { return std::abs(Across(ball)) > gutterOffset; }
    // Share of the way from the start spot to the rack, 0 to 1.
    float Progress(engine::Vec3 point) const { return engine::Clamp01(Along(point) / Length()); }

    // The ball `seconds` after it left the hand at `from`, unless something is in its way.
    engine::Vec3 PathPoint(engine::Vec3 from, const ThrowParam& thrown, float seconds) const;
};

// The ball's way along the floor for as far as its aim line reaches, as if there were no gutters.
std::vector<engine::Vec3> ThrowCurve(const LaneGeometry& lane, engine::Vec3 ball, float radius,
                                     const ThrowParam& thrown, int resolution);

// What a throw promises: its curve while the ball stays on the lane.
struct AimPreview {
    std::vector<engine::Vec3> points;
    bool leavesLane = false;
};
AimPreview PreviewThrow(const LaneGeometry& lane, engine::Vec3 ball, float radius, const ThrowParam& thrown,
                        int resolution);

}
