// The swing: the ball is drawn back and up, held, and brought forward again.
#pragma once
#include "game/play/throwing/ThrowState.h"

namespace game {

class BallPullBackState : public ThrowState {
protected:
    void OnEnter() override;
    // To where it is so many seconds after the release. True once it leaves the hand.
    bool UpdateBall(float time);

    float currentTime = 0;
    engine::Vec3 throwPos; // where the ball was let go
};

}
