/*
 * Adds up absences on the real-time clock between a switch to the background and the next one
 * back; callers then take off what they have caught up with.
 */
#include "game/core/state/BackgroundTime.h"

#include "engine/base/Clock.h"
#include "game/core/signal/SignalMgr.h"

namespace game {

void BackgroundTime::Watch() { // the connections end with this object at the latest
    toBackground = SignalMgr::Subscribe<EGameEvent::SwitchToBackground>([this] { OnSwitchToBackground(); });
    toGame = SignalMgr::Subscribe<EGameEvent::SwitchToGame>([this] { OnSwitchToGame(); });
}

void BackgroundTime::StopWatching() {
    toBackground.Reset();
    toGame.Reset();
}

void BackgroundTime::OnSwitchToBackground() {
    // A repeated switch must not move the start of the absence.
    if (!inGame) return;
    inGame = false;
    leaveTime = engine::Clock::RealTime();
}

void BackgroundTime::OnSwitchToGame() {
    if (inGame) return;
    inGame = true;
    // Left at 100, back at 130: 30 more seconds.
    leaveDuration += float(engine::Clock::RealTime() - leaveTime);
}

void BackgroundTime::MinusLeaveDuration(float duration) {
    // Taking 8 from 5 leaves 0; a negative duration changes nothing.
    leaveDuration = std::max(0.f, leaveDuration - std::max(0.f, duration));
}

void BackgroundTime::AddLeaveDuration(float duration) { leaveDuration += std::max(0.f, duration); }

}
