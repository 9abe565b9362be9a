// Takes down a hint that is no BubblePopupWindow as soon as the player goes on: a call waits for the next
// touch on the interface, or for a window to leave. There is one such call at a time.
#pragma once
#include <functional>

namespace game {

void RegisterBubble(std::function<void()> call); // a Guarded one; the former one is called first
void UnregisterBubble();                         // calls it now
void CheckBubbleTouch();                         // once a frame

}
