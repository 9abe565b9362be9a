// How a play wants its lane: what the hall or the mode changes.
#pragma once
#include "common/lane/LanePhysics.h"
#include "common/tables/MatchTables.h"

namespace game {

struct LaneSetup {
    int pinCount = 10;
    float pinGap = 0;               // 0: the usual one
    std::optional<float> pinBounce; // none: that of their model
    float pinWeight = 0;            // on top of the pins' own
    std::optional<float> pinMass;   // whatever the pins weigh
    float uprightPin = kUprightPin; // whatever leans more has fallen
    float startOffset = 0;          // of the ball, towards the pins
    bool hasOpponent = false;       // whose hand is seen
    float pinsBefore = 0;           // how far before the rack's centre the first ones stand, if further
    bool isLongField = false;       // pins stand far along the lane: they are seen from higher up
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
