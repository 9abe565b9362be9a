#pragma once
#include <thread>
#include <vector>

// Calls work(0) to work(count - 1), each on a thread of its own, and returns once all have ended.
template <class Work> void InParallel(std::size_t count, const Work& work) {
    std::vector<std::jthread> threads;
    for (std::size_t i = 0; i < count; i++) threads.emplace_back([&work, i] { work(i); });
}
