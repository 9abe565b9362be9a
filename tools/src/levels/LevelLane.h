// The game's own lane with the obstacles of a level, for tools/levels: nothing is drawn, so that throws
// take no longer than their computing.
#pragma once
#include "common/tables/LevelConfig.h"
#include "game/core/state/GameFramework.h"
#include "game/simulation/RegularBowlingScene.h"

// How a player means to throw or, with the usual errors, how they do.
struct Plan {
    float across = 0; // where the ball starts: metres from the lane's middle
    float stick = 0;  // how far it is drawn sideways; always all the way back
    float moment = 0; // seconds after the round has begun
};

class LevelLane {
public:
    LevelLane();
    ~LevelLane();

    // The obstacles from now on. Each throw or look ahead finds them as they are when a round begins.
    void Place(const game::RoundObstacleList& obstacles) { round.roundObstacleList = {obstacles}; }
    // Both have a bit for each pin: which stand, and which of those fall.
    int Throw(const Plan& plan, int standing);

    // Which of the plans lead past the obstacles, by their places in the list.
    std::vector<bool> LookAhead(const std::vector<Plan>& plans);
    float ArrivalAcross(const Plan& plan) const; // where its ball meets the head pin

private:
    game::ThrowParam ParamOf(const Plan& plan) const;
    engine::Vec3 StartOf(const Plan& plan) const;
    bool IsPathFree(const Plan& plan, float from, float to) const; // between two times after its release
    void Wait(float seconds);
    void Step();
    void SetUpPins(int standing);

    game::GameFramework framework;
    engine::Handle<game::RegularBowlingScene> lane;
    game::LevelConfig round; // a level of one round
    float speed = 0;
};
