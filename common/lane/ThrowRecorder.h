// Simulates a throw of an online match ahead and keeps what both players are going to see of it. Needs no
// picture; belongs to one thread.
#pragma once
#include "common/lane/ThrowSimulation.h"

namespace game {

// How the throw begins. Places are the world's, times those of the turn's clock.
struct ThrowToRecord {
    ThrowParam thrown;
    engine::Vec3 ballPosition;
    float releaseTime = 0, throwTime = 0;
    float ballMass = 3.2f, ballRadius = 0.11f;
    float pinMass = 0.75f, pinBounce = kPinBounce;
    engine::Vec3 rackCentre{0, 0, 10.7f};
    std::vector<StandingPin> pins; // that stand
};

class ThrowRecorder {
public:
    explicit ThrowRecorder(ThrowToRecord begin);

    bool Step();                // one step of physics, 50 of which are a second; false once it is over
    const PlaybackData& Run() { // to the end
        while (Step()) {
        }
        return record;
    }
    const PlaybackData& Record() const { return record; } // complete once it is over

private:
    void RecordPins(float time);
    void TakeResult(float time);

    const ThrowToRecord begin;
    ThrowSimulation simulation;
    PlaybackData record;
    float elapsed = 0;
    bool isOver = false;
};

}
