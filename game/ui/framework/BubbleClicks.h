// Takes down a hint as soon as the player goes on: a call waits for the next touch on the interface, or for a
// window to leave. There is one at a time, without a BubblePopupWindow.
#pragma once
#include <functional>

namespace game {

void RegisterBubble(std::function<void()> call); // a Guarded one; the former one is called first
void UnregisterBubble();                         // calls it now
void CheckBubbleTouch();                         // once a frame

}
