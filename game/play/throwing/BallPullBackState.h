// The swing: the ball is drawn back and up, held, and brought forward again.
#pragma once
#include "game/play/throwing/ThrowState.h"

namespace game {

class BallPullBackState : public ThrowState {
protected:
    void OnEnter() override;
    // To where it is so many seconds after the release. Tells how many ago it has left the hand; before that,
    // less than 0. `pace` is that at which it is shown to roll on.
    float UpdateBall(float time, float pace = 1);

    float currentTime = 0;
    engine::Vec3 throwPos; // where the ball was let go
};

}
