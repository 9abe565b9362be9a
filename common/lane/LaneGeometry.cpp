#include "common/lane/LaneGeometry.h"

namespace game {

using engine::Vec3;

Vec3 LaneGeometry::PathPoint(Vec3 from, const ThrowParam& thrown, float seconds) const {
    const float across = thrown.velocityX * seconds + 0.5f * thrown.acceleration * seconds * seconds;
    return from + axes.right * across + axes.forward * (thrown.velocityZ * seconds);
}

std::vector<Vec3> ThrowCurve(const LaneGeometry& lane, Vec3 ball, float radius, const ThrowParam& thrown,
                             int resolution) {
    constexpr float kAboveFloor = 0.01f;
    const Vec3 from = ball - Vec3::Up() * (radius - kAboveFloor);
    const float duration = thrown.lineLength / thrown.velocityZ;
    std::vector<Vec3> curve;
    for (int i = 0; i < resolution; i++)
        curve.push_back(lane.PathPoint(from, thrown, duration * float(i) / float(resolution)));
    return curve;
}

// What is beyond a gutter's middle line moves onto it.
static Vec3 HeldByGutters(const LaneGeometry& lane, Vec3 point) {
    const float across = lane.Across(point);
    const float held = std::clamp(across, -lane.gutterOffset, lane.gutterOffset);
    return point - lane.axes.right * (across - held);
}

AimPreview PreviewThrow(const LaneGeometry& lane, Vec3 ball, float radius, const ThrowParam& thrown,
                        int resolution) {
    const std::vector<Vec3> curve = ThrowCurve(lane, ball, radius, thrown, resolution);
    AimPreview preview;
    Vec3 exit;      // the last point on the lane
    Vec3 direction; // in which the ball leaves it there; zero until then
    for (std::size_t i = 0; i < curve.size(); i++) {
        Vec3 point = curve[i];
        const bool isBeforePins = lane.Along(point) < lane.Length();
        if (isBeforePins && !lane.WithinLaneRange(point)) preview.leavesLane = true;
        if (preview.leavesLane) {
            if (i > 0 && direction == Vec3{}) {
                exit = curve[i - 1];
                direction = (point - exit).Normalized();
            }
            if (direction != Vec3{}) point = exit + direction * Dot(point - exit, direction);
            point = HeldByGutters(lane, point);
        }
        preview.points.push_back(point);
    }
    return preview;
}

}
