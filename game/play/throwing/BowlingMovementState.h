// The ball rolls until its throw is over.
#pragma once
#include "game/core/audio/AudioManager.h"
#include "game/play/throwing/ThrowState.h"

namespace game {

class BowlingMovementState : public ThrowState {
public:
    void SetPaused(bool paused); // only what is heard

protected:
    void OnEnter() override;
    void OnExit() override;
    void StopRollingSound();
    void SparkAtHit();
    void BeginTrailAnew(); // where the ball is moved to

private:
    SoundLoop rolling;
};

}
