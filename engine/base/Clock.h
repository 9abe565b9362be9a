// The game's clocks. Each has one use; never mix them. Main thread, but for WallSeconds.
#pragma once
#include <cstdint>
#include <memory>

namespace engine::Clock {

// Seconds of the game's time, for waits, tweens, physics and animation. It stands still while it is held,
// runs at its own scale, and a frame that took very long only counts as a third of a second.
double GameTime();
float FrameDelta(); // of it since the last frame
void SetTimeScale(float scale);

double RealTime();          // seconds since the program began; never stops: countdowns, the clock of a turn
float RealDelta();          // seconds since the last frame
std::int64_t WallSeconds(); // seconds since 1970, as the device's clock says
std::int64_t FrameCount();

// Game time stands still, from this frame on, as long as anybody keeps the result. What begins meanwhile goes
// by real time, such as the panel over a paused game.
[[nodiscard]] std::shared_ptr<void> Hold();
bool IsHeld();

// ---- for the frame loop, and for tests and pictures that choose their moment

void Advance(float realSeconds); // to the next frame
void SetStepped(bool stepped);   // true: RealTime only goes on by what Advance is given

}
