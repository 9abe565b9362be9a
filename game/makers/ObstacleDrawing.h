// The lines that the level editor draws for an obstacle: around the area that it needs on the lane, along
// the way that it moves, and around it if it turns. LevelEditor.cpp puts them on the lane.
#pragma once
#include "common/lane/LaneGeometry.h"
#include "common/tables/LevelConfig.h"

namespace game {

// Lengths are in metres.
struct ObstacleDrawing {
    static constexpr float thickness = 0.01f; // of all lines
    static constexpr float length = 0.1f;     // from the obstacle's way to the edge of its area
    static constexpr int circleSeg = 50;      // straight pieces of the circle that shows a turn
    static constexpr float circleRadius = 0.25f;
    static constexpr float arrowLength = 0.05f, arrowAngle = 30; // of each side of an arrow's head; degrees
    static constexpr engine::Color areaColor{0, 1, 0, 0.7f}, outlineColor{0.1f, 0.1f, 0.1f, 1};

    using Line = std::vector<engine::Vec3>;
    engine::Vec3 startPos, endPos; // of the way; the same for an obstacle that stays
    Line area;                     // a closed rectangle
    std::vector<Line> arrows;      // the way and the turn, and the sides of their heads

    ObstacleDrawing(const ObstacleConfig& obstacle, const LaneGeometry& lane);

private:
    void AddTurn(const ObstacleConfig& obstacle);
    void AddArrow(Line line, engine::Vec3 normal); // the head lies in the plane that `normal` stands on
};

}
