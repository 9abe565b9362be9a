// How a sparring partner throws: it chooses a ball and a gesture, with a random aiming error. The pins fall
// by the same simulation as for everybody.
#pragma once
#include "common/lane/ThrowRecorder.h"
#include "server/rules/MatchLane.h"
#include "server/store/Luck.h"
#include "server/store/ServerTables.h"

namespace game::server {

struct Gesture {
    float across = 0; // how far to the side the ball starts
    engine::Vec2 stick;
};

class Bowler {
public:
    // `error`: the usual distance from what it aims at.
    Bowler(const ServerTables& tables, const Tuning& tuning, float error, Luck luck);
    static float ErrorOf(int rating);

    Gesture Aim(const EquipItem& ball, const MatchLane& lane, int standing);
    // The throw as it leaves the hand. `releaseTime`: on the turn's clock.
    ThrowToRecord Throw(const Gesture& gesture, const EquipItem& ball, const MatchLane& lane, int standing,
                        float releaseTime);

    float Between(float low, float high);

    int clubBonus = 0; // to each attribute of its balls

private:
    float Deviation(); // normally distributed
    ThrowParam ParamOf(engine::Vec2 stick, const EquipItem& ball) const;

    const ServerTables& tables;
    const Tuning& tuning;
    Luck luck;
    float error = 0; // at the pins
    float hook = 0;  // of its usual gesture
};

}
