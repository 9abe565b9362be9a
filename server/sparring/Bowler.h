// How a sparring partner throws: like a player, it places the ball and draws the stick, but misses what it
// aims at by chance, the more the worse it is. The pins then fall by the same simulation as for everybody.
//
//     const Gesture gesture = bowler.Aim(ball, lane, standing);
//     const ThrowToRecord thrown = bowler.Throw(gesture, ball, lane, standing, releaseTime);
//
// `standing` is a mask of the pins that stand.
#pragma once
#include "common/lane/ThrowRecorder.h"
#include "common/rules/BallAttributes.h"
#include "server/rules/MatchLane.h"
#include "server/store/Luck.h"
#include "server/store/ServerTables.h"

namespace game::server {

struct Gesture {
    float across = 0;   // how far to the side the ball starts, in metres
    engine::Vec2 stick; // x: for a hook; y: for speed
};

class Bowler {
public:
    // `tables` must outlive it. `error`: by how much it usually misses at the pins, in metres. `clubBonus`:
    // to each attribute of its balls.
    Bowler(const ServerTables& tables, float error, Luck luck, int clubBonus = 0);
    static float ErrorOf(int rating);

    // `lane`: from LaneOf, so that it has a scene.
    Gesture Aim(const EquipItem& ball, const MatchLane& lane, int standing);
    // The throw as it leaves the hand. `releaseTime`: on the turn's clock.
    ThrowToRecord Throw(const Gesture& gesture, const EquipItem& ball, const MatchLane& lane, int standing,
                        float releaseTime);

    float RandomBetween(float low, float high);

private:
    float RandomDeviation(); // normally distributed around 0, mostly between -1 and 1
    float Wildness() const;
    float PlaceToHit(const MatchLane& lane, const std::vector<StandingPin>& pins);
    void StartFor(float target, float distance, const EquipItem& ball, Gesture& gesture) const;
    EquipAttributeInfo AttributesOf(const EquipItem& ball) const;
    ThrowParam ParamOf(engine::Vec2 stick, const EquipItem& ball) const;

    const ServerTables& tables;
    Luck luck;       // its order of draws stays: tests have a seed
    float error = 0; // the only measure of its skill; Wildness and the like follow from it
    int clubBonus = 0;
    float hook = 0; // how far it usually draws the stick to the side
};

}
