// How a play wants its lane: what the hall or the mode changes of the usual one. Plays describe it
// (BowlingGameBase::DescribeLane), and RegularBowlingScene builds the lane by it.
#pragma once
#include "common/lane/LanePhysics.h"
#include "common/tables/MatchTables.h"

namespace game {

struct LaneSetup {
    int pinCount = 10;
    float pinGap = 0;               // between neighbours; 0: the usual one
    std::optional<float> pinBounce; // 0: not at all; empty: that of their model
    float pinWeight = 0;            // on top of what the player's pins weigh
    std::optional<float> pinMass;   // in place of both
    float uprightPin = kUprightPin; // a pin that leans more has fallen; see LanePhysics.h
    float startOffset = 0;          // metres by which the ball starts nearer to the pins
    bool hasOpponent = false;       // whose hand is seen while they aim
    float pinsBefore = 0;           // metres from the nearest pin to the rack's centre, in the domino mode
    bool isLongField = false;       // pins stand all along the lane: they are seen from higher up
    bool hasObstacles = false;

    // Something far from the rack may throw balls or pins aside: only high walls keep them on the lane.
    bool NeedsSideWalls() const { return isLongField || hasObstacles; }

    // As the hall has it.
    static LaneSetup Of(const std::optional<SceneConfigData>& hall) {
        if (!hall) return {};
        return {.pinGap = hall->pinGap,
                .pinBounce = hall->pinBounce,
                .pinWeight = hall->pinWeight,
                .startOffset = hall->ballPos};
    }
};

}
