#include "engine/base/Clock.h"

#include "engine/base/SinceBoot.h"

#include <chrono>

namespace engine::Clock {

namespace {
double start = SinceBoot();
double gameTime = 0, steppedTime = 0, steppedSince = 0;
float frameDelta = 0, realDelta = 0, scale = 1;
std::int64_t frames = 0;
bool isStepped = false;
std::weak_ptr<void> hold;
}

double GameTime() { return gameTime; }
float FrameDelta() { return frameDelta; }
float RealDelta() { return realDelta; }
std::int64_t FrameCount() { return frames; }
void SetTimeScale(float newScale) { scale = std::max(0.f, newScale); }
bool IsHeld() { return !hold.expired(); }
std::shared_ptr<void> Hold() {
    if (auto kept = hold.lock()) return kept;
    frameDelta = 0; // nothing moves in this frame any more
    const auto begun = std::make_shared<char>();
    hold = begun;
    return begun;
}
void SetStepped(bool stepped) {
    steppedTime = steppedSince = frames > 0 ? RealTime() : 0; // loading takes longer at times
    start = SinceBoot() - steppedTime;                        // it never goes back
    isStepped = stepped;
}

double RealTime() { return isStepped ? steppedTime : SinceBoot() - start; }

std::int64_t WallSeconds() {
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::seconds>(now).count() +
           (isStepped ? std::int64_t(steppedTime - steppedSince) : 0); // as if it had taken that long
}

void Advance(float realSeconds) {
    realDelta = realSeconds;
    // A long stall must not throw the game far ahead.
    frameDelta = IsHeld() ? 0 : std::min(realSeconds, 1 / 3.f) * scale;
    gameTime += frameDelta;
    steppedTime += realSeconds;
    frames++;
}

}
