// Simulates a throw of an online match before anybody sees it, and records it. Both players are then shown
// the record, and so see the same pins fall. It draws nothing, and belongs to one thread.
#pragma once
#include "common/lane/ThrowSimulation.h"

namespace game {

// How the throw begins. Places are those in the world, and times count from the beginning of the turn.
struct ThrowToRecord {
    ThrowParam thrown;
    engine::Vec3 ballPosition;
    float releaseTime = 0, throwTime = 0; // the player lets go; the ball leaves the hand
    float ballMass = 3.2f, ballRadius = 0.11f;
    float pinMass = 0.75f, pinBounce = kPinBounce;
    engine::Vec3 rackCentre = kRackCentre;
    std::vector<StandingPin> pins; // that stand
};

class ThrowRecorder {
public:
    explicit ThrowRecorder(ThrowToRecord begin);

    bool Step(); // simulates one step of the physics (kStep); returns false once the throw is over
    const PlaybackData& Run() {
        while (Step()) {
        }
        return record;
    }
    const PlaybackData& Record() const { return record; } // complete once the throw is over

private:
    void RecordPins(float time);
    void RecordBall(float time);
    bool HasEnded(float time) const;
    void TakeResult(float time);

    const ThrowToRecord begin;
    ThrowSimulation simulation;
    PlaybackData record;
    float elapsed = 0; // seconds since the ball has left the hand
    bool isOver = false;
};

}
