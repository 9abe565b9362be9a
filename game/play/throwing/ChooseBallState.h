// The player picks one of three balls, which then rolls to the start spot. The first state of each throw.
#pragma once
#include "game/core/signal/SignalMgr.h"
#include "game/play/throwing/ThrowState.h"

namespace game {

class ChooseBallState : public ThrowState {
protected:
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override { signals.Clear(); }

    virtual void OnChooseBall(int ballIndex); // its place in the line-up, from 0
    virtual void OnChooseBallComplete();      // the ball has rolled to the start spot

    bool confirmed = false; // a ball is chosen; each throw makes a new ChooseBallState

private:
    void RemindIfLate();

    float waited = 0; // seconds
    Subscriptions signals;
};

}
