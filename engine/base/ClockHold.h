// A pause of the game's clock.
#pragma once
#include <memory>

namespace engine::Clock {

// Game time stands still, from this frame on, as long as anybody keeps the result. What begins meanwhile goes
// by real time: the panel over a paused game, and whatever else comes before it.
[[nodiscard]] std::shared_ptr<void> Hold();
bool IsHeld();

}
