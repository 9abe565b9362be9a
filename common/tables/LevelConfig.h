// A level that players go through alone: the score to reach, and the obstacles on the lane in each round.
#pragma once
#include "engine/base/Fields.h"

#include <cstdio>

namespace game {

inline constexpr int kLevelCount = 36;

// The asset of a level, such as "LevelConfig/LevelConfig_007".
inline std::string LevelConfigName(int id) {
    char name[40];
    std::snprintf(name, sizeof name, "LevelConfig/LevelConfig_%03d", id);
    return name;
}

// Lengths are in lane units, speeds in lane units or degrees a second.
struct ObstacleConfig {
    std::string obstaclePrefab;         // its layout
    float xpos = 0, ypos = 0, zpos = 0; // from where balls begin: right, up, forward
    bool rotate = false;
    int rotateAxis = 0;          // 0: x, 1: y, 2: z
    int initRotateDirection = 0; // see GetDirectionSign
    float rotateSpeed = 0;
    // It moves to and fro along one axis: the first of these three that is on. See GetDirectionSign.
    bool xMove = false;
    float xMoveSpeed = 0;
    int initXMoveDir = 0;
    float xMoveRange = 0;
    bool yMove = false;
    float yMoveSpeed = 0;
    int initYMoveDir = 0;
    float yMoveRange = 0;
    bool zMove = false;
    float zMoveSpeed = 0;
    int initZMoveDir = 0;
    float zMoveRange = 0;

    static float GetDirectionSign(int direction) { return direction == 0 ? 1.f : -1.f; }
    float GetSignedRotateSpeed() const { return rotateSpeed * GetDirectionSign(initRotateDirection); }

    FIELDS(obstaclePrefab, xpos, ypos, zpos, rotate, rotateAxis, initRotateDirection, rotateSpeed, xMove,
           xMoveSpeed, initXMoveDir, xMoveRange, yMove, yMoveSpeed, initYMoveDir, yMoveRange, zMove,
           zMoveSpeed, initZMoveDir, zMoveRange)
};

struct RoundObstacleList {
    std::vector<ObstacleConfig> obstacleList;
    FIELDS(obstacleList)
};

struct LevelConfig {
    int levelID = 0; // from 0
    int completeScore = 0;
    std::vector<RoundObstacleList> roundObstacleList;

    static constexpr int kMostRounds = 10;
    int LevelRounds() const { return int(roundObstacleList.size()); }
    // New rounds are free of obstacles.
    void SetLevelRounds(int rounds) {
        roundObstacleList.resize(std::size_t(std::clamp(rounds, 0, kMostRounds)));
    }

    FIELDS(levelID, completeScore, roundObstacleList)
};

}
