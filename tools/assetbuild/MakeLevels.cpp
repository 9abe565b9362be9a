// make-levels SOURCE OUTPUT: turns the texts in assets/levels/ into one asset for each single level.
#include "common/tables/LevelConfig.h"
#include "engine/base/Json.h"
#include "engine/base/Log.h"
#include "tools/assetbuild/TableText.h"

#include <fstream>
#include <iostream>

using namespace game;
namespace fs = std::filesystem;

namespace {

struct Level {
    int id = 0, score = 0;
    std::vector<std::string> rounds;
    FIELDS(id, score, rounds)
};

struct Obstacle {
    std::string pattern, kind;
    float x = 0, z = 0;
    float slide = 0, rise = 0, run = 0; // across, up or along the lane
    float speed = 0;
    float turn = 0, topple = 0; // flat above the lane, or over its own foot
    FIELDS(pattern, kind, x, z, slide, rise, run, speed, turn, topple)
};

ObstacleConfig Build(const Obstacle& obstacle) {
    const float turn = obstacle.turn != 0 ? obstacle.turn : obstacle.topple;
    return {.obstaclePrefab = "Prefab/Obstacle/" + obstacle.kind,
            .xpos = obstacle.x,
            .zpos = obstacle.z,
            .rotate = turn != 0,
            .rotateAxis = obstacle.turn != 0 ? 1 : 0,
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

}

int main(int, char** arguments) try {
    fs::path source = arguments[1], output = arguments[2];
    std::map<std::string, RoundObstacleList> patterns{{"free", {}}};
    for (const Obstacle& obstacle : ReadTable<Obstacle>(source / "Patterns.txt"))
        patterns[obstacle.pattern].obstacleList.push_back(Build(obstacle));
    for (const Level& level : ReadTable<Level>(source / "Levels.txt")) {
        if (level.id < 0 || level.id >= kLevelCount)
            throw std::runtime_error(engine::Concat(
                "level ", level.id, ": kLevelCount in common/tables/LevelConfig.h is ", kLevelCount));
        LevelConfig config{.levelID = level.id, .completeScore = level.score};
        for (const std::string& pattern : level.rounds) {
            if (!patterns.contains(pattern))
                throw std::runtime_error(
                    engine::Concat("level ", level.id, ": no pattern is called ", pattern));
            config.roundObstacleList.push_back(patterns[pattern]);
        }
        std::ofstream out(output / (LevelConfigName(level.id) + ".json"), std::ios::binary);
        if (!(out << engine::WriteJson(config) && out.flush()))
            throw std::runtime_error("cannot write the levels");
    }
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
