// The swing: after the release, the ball is drawn back and up, and then forward until it leaves the hand.
#pragma once
#include "game/play/throwing/ThrowState.h"

namespace game {

class BallPullBackState : public ThrowState {
protected:
    void OnEnter() override;
    // Places the ball where it is `time` seconds after the player has let go. Returns for how many seconds it
    // has been out of the hand; less than 0 while it still is in it.
    // `pace`: how many times as fast as in truth it will be shown to roll; the swing ends at that speed.
    float UpdateBall(float time, float pace = 1);

    engine::Vec3 throwPos; // where the ball was when the player let go
};

}
