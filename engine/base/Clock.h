// The game's clocks. Each has one use; never mix them.
#pragma once
#include <cstdint>

namespace engine::Clock {

double GameTime();  // seconds of scaled game time, which a stall holds up: waits, tweens, physics, animation
float FrameDelta(); // scaled seconds since the last frame
float RealDelta();  // unscaled seconds since the last frame
double RealTime();  // seconds since start, never stops: countdowns, turn clock
std::int64_t WallSeconds(); // seconds since 1970, as the device's clock says
std::int64_t FrameCount();

void SetTimeScale(float scale);

// For the frame loop, and for tests and pictures that choose their moment.
// In stepped mode RealTime advances only by what Advance is given.
void Advance(float realSeconds);
void SetStepped(bool stepped);

}
