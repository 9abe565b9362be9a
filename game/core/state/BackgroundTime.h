// Counts how long the game was in the background. An online match doesn't wait for that, so that its play
// has to catch up. A state derives from this, and watches from its entry to its exit. Each match has a new
// state, so that nothing is left of the last one.
#pragma once
#include "engine/base/Event.h"

namespace game {

class BackgroundTime {
public:
    virtual ~BackgroundTime() = default;
    float leaveDuration = 0; // seconds that the play has yet to catch up with
    void MinusLeaveDuration(float duration);
    void AddLeaveDuration(float duration);

protected:
    void Watch();
    void StopWatching();

private:
    void OnSwitchToBackground();
    void OnSwitchToGame();

    double leaveTime = 0; // on the real-time clock
    bool inGame = true;
    engine::Connection toBackground, toGame;
};

}
