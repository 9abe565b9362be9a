#include "game/makers/ObstacleDrawing.h"

namespace game {

using engine::Quat;
using engine::Vec3;

namespace {

// From where the obstacle stands to the end of its way. It moves along one axis only.
Vec3 MovementOf(const ObstacleConfig& obstacle, const LaneAxes& axes) {
    const auto along = [](Vec3 axis, int direction, float range) {
        return axis * (ObstacleConfig::GetDirectionSign(direction) * range);
    };
    if (obstacle.xMove) return along(axes.right, obstacle.initXMoveDir, obstacle.xMoveRange);
    if (obstacle.yMove) return along(Vec3::Up(), obstacle.initYMoveDir, obstacle.yMoveRange);
    if (obstacle.zMove) return along(axes.forward, obstacle.initZMoveDir, obstacle.zMoveRange);
    return {};
}

ObstacleDrawing::Line AreaAround(Vec3 start, Vec3 end, const LaneAxes& axes) {
    constexpr float kMargin = ObstacleDrawing::length;
    const Vec3 right = axes.right, forward = axes.forward;
    const float left = std::min(Dot(start, right), Dot(end, right)) - kMargin;
    const float near = std::min(Dot(start, forward), Dot(end, forward)) - kMargin;
    const float width = std::abs(Dot(end - start, right)) + 2 * kMargin;
    const float depth = std::abs(Dot(end - start, forward)) + 2 * kMargin;
    const Vec3 corner = right * left + forward * near + Vec3::Up() * start.y;
    return {corner, corner + right * width, corner + right * width + forward * depth,
            corner + forward * depth, corner};
}

}

ObstacleDrawing::ObstacleDrawing(const ObstacleConfig& obstacle, const LaneGeometry& lane) {
    const Vec3 right = lane.axes.right, up = Vec3::Up(), forward = lane.axes.forward;
    startPos = lane.startPoint + right * obstacle.xpos + up * obstacle.ypos + forward * obstacle.zpos;
    endPos = startPos + MovementOf(obstacle, lane.axes);
    area = AreaAround(startPos, endPos, lane.axes);
    if (endPos != startPos) AddArrow({startPos, endPos}, obstacle.yMove ? forward : up);
    if (obstacle.rotate) AddTurn(obstacle);
}

void ObstacleDrawing::AddTurn(const ObstacleConfig& obstacle) {
    if (obstacle.rotateAxis < 0 || obstacle.rotateAxis > 2) return;    // a level's file may say anything
    const std::array axes{Vec3::Right(), Vec3::Up(), Vec3::Forward()}; // of the world; lanes lie along them
    const Vec3 axis = axes[std::size_t(obstacle.rotateAxis)];
    const Vec3 from = (obstacle.rotateAxis == 2 ? Vec3::Up() : Vec3::Forward()) * circleRadius;
    Line circle;
    for (int i = 0; i <= circleSeg; i++) {
        const float turned = std::copysign(360.f, obstacle.GetSignedRotateSpeed()) * float(i) / circleSeg;
        circle.push_back(startPos + Quat::AngleAxis(turned, axis) * from);
    }
    AddArrow(std::move(circle), axis);
}

void ObstacleDrawing::AddArrow(Line line, Vec3 normal) {
    const Vec3 tip = line.back(), back = (line[line.size() - 2] - tip).Normalized() * arrowLength;
    for (const float side : {-arrowAngle, arrowAngle})
        arrows.push_back({tip, tip + Quat::AngleAxis(side, normal) * back});
    arrows.push_back(std::move(line));
}

}
