#pragma once
#include "engine/base/Event.h"
#include "game/core/state/StateBase.h"

namespace game {

// An online match. It measures how long the game was in the background, so that the match can catch up.
class MatchPlayState : public StateBase {
public:
    float leaveDuration = 0; // seconds still to catch up with
    void MinusLeaveDuration(float duration);
    void AddLeaveDuration(float duration);

protected:
    void OnEnter() override;
    void OnUpdate() override;
    void OnExit() override;

private:
    void OnSwitchToBackground();
    void OnSwitchToGame();

    double leaveTime = 0; // on the real-time clock
    bool inGame = true;
    engine::Subscription toBackground, toGame;
};

}
