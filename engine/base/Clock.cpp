#include "engine/base/Clock.h"

#include "engine/base/SinceBoot.h"

#include <chrono>

namespace engine::Clock {

namespace {

constexpr float kLongestFrame = 1 / 3.f; // in seconds; a longer stall must not throw the game far ahead

double gameTime = 0;
float frameDelta = 0, realDelta = 0, scale = 1;
std::int64_t frames = 0;
std::weak_ptr<void> hold; // there as long as somebody keeps it

double start = SinceBoot(); // when RealTime was 0
bool isStepped = false;
double steppedTime = 0;  // RealTime in stepped mode
double steppedSince = 0; // what it was when that mode began

}

double GameTime() { return gameTime; }
float FrameDelta() { return frameDelta; }
void SetTimeScale(float newScale) { scale = std::max(0.f, newScale); }

double RealTime() { return isStepped ? steppedTime : SinceBoot() - start; }
float RealDelta() { return realDelta; }
std::int64_t FrameCount() { return frames; }

std::int64_t WallSeconds() {
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    const std::int64_t seconds = std::chrono::duration_cast<std::chrono::seconds>(now).count();
    if (!isStepped) return seconds;
    // The steps take hardly any time, but count as if they had taken as long as they say.
    return seconds + std::int64_t(steppedTime - steppedSince);
}

std::shared_ptr<void> Hold() {
    if (auto kept = hold.lock()) return kept;
    frameDelta = 0; // nothing moves in this frame any more
    const auto begun = std::make_shared<char>();
    hold = begun;
    return begun;
}

bool IsHeld() { return !hold.expired(); }

void Advance(float realSeconds) {
    realDelta = realSeconds;
    frameDelta = IsHeld() ? 0 : std::min(realSeconds, kLongestFrame) * scale;
    gameTime += frameDelta;
    if (isStepped) steppedTime += realSeconds;
    frames++;
}

void SetStepped(bool stepped) {
    // RealTime goes on from where it is. Before the first frame it begins anew, however long loading took.
    const double now = frames > 0 ? RealTime() : 0;
    steppedTime = now;
    steppedSince = now;
    start = SinceBoot() - now;
    isStepped = stepped;
}

}
