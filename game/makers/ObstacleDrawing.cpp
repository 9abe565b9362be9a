#include "game/makers/ObstacleDrawing.h"

namespace game {

using engine::Quat;
using engine::Vec3;

ObstacleDrawing::ObstacleDrawing(const ObstacleConfig& obstacle, const LaneGeometry& lane) {
    const Vec3 right = lane.axes.right, up = Vec3::Up(), forward = lane.axes.forward;
    startPos = lane.startPoint + right * obstacle.xpos + up * obstacle.ypos + forward * obstacle.zpos;
    const auto way = [](Vec3 axis, int direction, float range) {
        return axis * (ObstacleConfig::GetDirectionSign(direction) * range);
    };
    endPos = startPos + (obstacle.xMove   ? way(right, obstacle.initXMoveDir, obstacle.xMoveRange)
                         : obstacle.yMove ? way(up, obstacle.initYMoveDir, obstacle.yMoveRange)
                         : obstacle.zMove ? way(forward, obstacle.initZMoveDir, obstacle.zMoveRange)
                                          : Vec3());

    const float left = std::min(Dot(startPos, right), Dot(endPos, right)) - length;
    const float near = std::min(Dot(startPos, forward), Dot(endPos, forward)) - length;
    const float width = std::abs(Dot(endPos - startPos, right)) + 2 * length;
    const float depth = std::abs(Dot(endPos - startPos, forward)) + 2 * length;
    const Vec3 corner = right * left + forward * near + up * startPos.y;
    area = {corner, corner + right * width, corner + right * width + forward * depth,
            corner + forward * depth, corner};

    if (endPos != startPos) AddArrow({startPos, endPos}, obstacle.yMove ? forward : up);
    if (!obstacle.rotate || obstacle.rotateAxis < 0 || obstacle.rotateAxis > 2) return;
    const Vec3 axis = std::array{Vec3::Right(), up, Vec3::Forward()}[std::size_t(obstacle.rotateAxis)];
    const Vec3 from = (obstacle.rotateAxis == 2 ? up : Vec3::Forward()) * circleRadius;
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
