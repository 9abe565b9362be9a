// Waits for other threads, and does on the main thread what they post to it. False when what they should do
// hasn't come after a minute, which is enough for a very busy machine.
#pragma once
#include "engine/base/MainThread.h"

#include <chrono>
#include <functional>
#include <thread>

inline bool WaitUntil(const std::function<bool()>& isDone) {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::seconds kPatience{60};
    constexpr std::chrono::milliseconds kBetweenLooks{1};
    const auto latest = Clock::now() + kPatience;
    while (!isDone()) {
        if (Clock::now() > latest) return false;
        engine::MainThread::RunPosted();
        std::this_thread::sleep_for(kBetweenLooks);
    }
    return true;
}
