// A call that waits for the next touch on the interface, or for a window to leave: it takes down what was
// only there to explain something. There is one at a time; the next has it called first.
#pragma once
#include <functional>

namespace game {

void RegisterBubble(std::function<void()> call);
void UnregisterBubble(); // calls it now
void CheckBubbleTouch(); // once a frame

}
