// What stands, slides and turns on the lane in a round of a single level, as the level's row describes it.
#pragma once
#include "common/lane/LaneGeometry.h"
#include "engine/scene/Object.h"

namespace game {

struct LevelConfig;
struct ObstacleConfig;

class Obstacles {
public:
    // Replaces those of the round before. Rounds count from 1; one that the level doesn't have gets none.
    void Setup(const LevelConfig& level, int round, const LaneGeometry& lane);

private:
    void Place(const ObstacleConfig& config, const LaneGeometry& lane);

    std::vector<engine::Handle<engine::Object>> objects;
};

}
