// How the level editor draws what an obstacle needs of the lane: its area, its way and its turn.
#pragma once
#include "common/lane/LaneGeometry.h"
#include "common/tables/LevelConfig.h"

namespace game {

struct ObstacleDrawing {
    static constexpr float thickness = 0.01f, length = 0.1f; // of lines; from its way to the area's edge
    static constexpr int circleSeg = 50;
    static constexpr float circleRadius = 0.25f;
    static constexpr float arrowLength = 0.05f, arrowAngle = 30; // of each side of a head
    static constexpr engine::Color areaColor{0, 1, 0, 0.7f}, outlineColor{0.1f, 0.1f, 0.1f, 1};

    using Line = std::vector<engine::Vec3>;
    engine::Vec3 startPos, endPos; // of its way; the same for one that stays
    Line area;                     // round it, closed
    std::vector<Line> arrows;      // the way and the turn, each with a head

    ObstacleDrawing(const ObstacleConfig& obstacle, const LaneGeometry& lane);

private:
    void AddArrow(Line line, engine::Vec3 normal);
};

}
