// The ball has left the hand, and its throw goes on until the result is known. Derived states move ball and
// pins by physics or by a record; this one has the sounds and the trail.
#pragma once
#include "game/core/audio/AudioManager.h"
#include "game/play/throwing/ThrowState.h"

namespace game {

class BowlingMovementState : public ThrowState {
public:
    void SetPaused(bool paused); // silences the ball; who pauses the play also stops the game's time

protected:
    void OnEnter() override;
    void OnExit() override;
    void StopRollingSound(); // and what is seen behind the rolling ball
    void SparkAtHit();       // where the ball touches the pins
    void BeginTrailAnew();   // after the ball was moved, or the ribbon would lead to its new place

private:
    SoundLoop rolling;
};

}
