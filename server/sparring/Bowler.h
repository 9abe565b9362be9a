// How a sparring partner throws: it picks a ball and a gesture, and its hand misses what it aims at. What
// falls is up to the same simulation as for everybody.
#pragma once
#include "common/lane/ThrowRecorder.h"
#include "server/rules/MatchLane.h"
#include "server/store/ServerTables.h"

#include <random>

namespace game::server {

struct Gesture {
    float across = 0; // of the ball at the start
    engine::Vec2 stick;
};

class Bowler {
public:
    // `error`: how far it usually misses what it aims at.
    Bowler(const ServerTables& tables, const Tuning& tuning, float error, std::uint64_t seed);
    static float ErrorOf(int rating);

    Gesture Aim(const EquipItem& ball, const MatchLane& lane, int standing);
    // As it leaves the hand, released at that time of the turn's clock.
    ThrowToRecord Throw(const Gesture& gesture, const EquipItem& ball, const MatchLane& lane, int standing,
                        float releaseTime);

    float Between(float low, float high);

private:
    float Deviation(); // normal
    ThrowParam ParamOf(engine::Vec2 stick, const EquipItem& ball) const;

    const ServerTables& tables;
    const Tuning& tuning;
    std::mt19937_64 random;
    float error = 0; // at the pins
    float hook = 0;  // of its usual gesture
};

}
