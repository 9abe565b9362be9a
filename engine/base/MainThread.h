// Work that other threads pass to the main thread, which does it between the steps of a frame.
#pragma once
#include <functional>

namespace engine::MainThread {

void Post(std::function<void()> work);                      // from any thread; each runs guarded, in order
void PostLater(double seconds, std::function<void()> work); // from the main one, after so much real time
bool IsCurrent();

void RunPosted(); // for the frame loop; what is posted meanwhile runs next time

}
