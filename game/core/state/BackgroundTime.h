// How long the game was in the background while its state was on top, for a play that has to catch up.
#pragma once
#include "engine/base/Event.h"

namespace game {

class BackgroundTime {
public:
    virtual ~BackgroundTime() = default;
    float leaveDuration = 0; // seconds still to catch up with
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
