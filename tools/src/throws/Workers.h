#pragma once
#include <functional>

// Runs the same function on so many threads at once, this one included. Returns once all have ended.
void RunOnThreads(unsigned threads, const std::function<void()>& work);
