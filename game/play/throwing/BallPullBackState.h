// The swing: the ball is drawn back and up, held, and brought forward again.
#pragma once
#include "game/play/RegularPlay.h"

namespace game {

class BallPullBackState : public StateBase {
protected:
    void OnEnter() override;
    // To where it is so many seconds after the release. True once it leaves the hand.
    bool UpdateBall(float time);

    RegularPlay& Play() const { return dynamic_cast<RegularPlay&>(*owner()); }

    float currentTime = 0;

private:
    engine::Vec3 throwPos;
};

}
