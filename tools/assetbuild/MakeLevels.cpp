// make-levels SOURCE OUTPUT: turns SOURCE, assets/levels/, into a file for each single level. Levels.txt has
// a pattern for each round, or "free" for an empty lane, and Patterns.txt the obstacles of each pattern.
#include "common/Find.h"
#include "common/tables/LevelConfig.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "tools/assetbuild/Program.h"
#include "tools/assetbuild/TableText.h"

using namespace engine;
using namespace game;
namespace fs = std::filesystem;

namespace {

struct Level {
    int id = 0, score = 0;           // to reach
    std::vector<std::string> rounds; // the pattern of each
    FIELDS(id, score, rounds)
};

struct Obstacle {
    std::string pattern, kind;
    float x = 0, z = 0; // metres
    // How far it moves across, up or along the lane; below 0: that way first.
    float slide = 0, rise = 0, run = 0;
    float speed = 0;            // of these, in metres a second
    float turn = 0, topple = 0; // degrees a second, flat above the lane or over its own foot
    FIELDS(pattern, kind, x, z, slide, rise, run, speed, turn, topple)
};

ObstacleConfig ToConfig(const Obstacle& obstacle) {
    const bool moves = obstacle.slide != 0 || obstacle.rise != 0 || obstacle.run != 0;
    if ((moves && obstacle.speed <= 0) || (obstacle.turn != 0 && obstacle.topple != 0))
        throw std::runtime_error(obstacle.pattern + " lacks a speed, or turns in two ways");
    const float turn = obstacle.turn + obstacle.topple; // one of them is 0
    return {.obstaclePrefab = "Prefab/Obstacle/" + obstacle.kind,
            .xpos = obstacle.x,
            .zpos = obstacle.z,
            .rotate = turn != 0,
            .rotateAxis = obstacle.turn != 0 ? 1 : 0, // upright, or across the lane
            .initRotateDirection = turn < 0,
            .rotateSpeed = std::abs(turn),
            .xMove = obstacle.slide != 0,
            .xMoveSpeed = obstacle.speed,
            .initXMoveDir = obstacle.slide < 0,
            .xMoveRange = std::abs(obstacle.slide),
            .yMove = obstacle.rise != 0,
            .yMoveSpeed = obstacle.speed,
            .initYMoveDir = obstacle.rise < 0,
            .yMoveRange = std::abs(obstacle.rise),
            .zMove = obstacle.run != 0,
            .zMoveSpeed = obstacle.speed,
            .initZMoveDir = obstacle.run < 0,
            .zMoveRange = std::abs(obstacle.run)};
}

using Patterns = std::map<std::string, RoundObstacleList>;

Patterns ReadPatterns(const fs::path& file) {
    Patterns patterns{{"free", {}}};
    for (const Obstacle& obstacle : ReadTable<Obstacle>(file))
        patterns[obstacle.pattern].obstacleList.push_back(ToConfig(obstacle));
    return patterns;
}

LevelConfig ToConfig(const Level& level, const Patterns& patterns) {
    if (level.id < 0 || level.id >= kLevelCount)
        throw std::runtime_error(
            Concat("level ", level.id, ": kLevelCount in common/tables/LevelConfig.h is ", kLevelCount));
    LevelConfig config{.levelID = level.id, .completeScore = level.score};
    for (const std::string& name : level.rounds) {
        const RoundObstacleList* pattern = FindIn(patterns, name);
        if (!pattern) throw std::runtime_error(Concat("level ", level.id, ": no pattern is called ", name));
        config.roundObstacleList.push_back(*pattern);
    }
    return config;
}

}

int main(int count, char** arguments) {
    return RunProgram("make-levels SOURCE OUTPUT", count, arguments, [&] {
        const fs::path source = arguments[1], output = arguments[2];
        const Patterns patterns = ReadPatterns(source / "Patterns.txt");
        for (const Level& level : ReadTable<Level>(source / "Levels.txt"))
            WriteOutput(output / (LevelConfigName(level.id) + ".json"), WriteJson(ToConfig(level, patterns)));
    });
}
