/*
 * Starts one thread fewer than asked, works on the caller's too, and joins by destruction.
 */
#include "tools/src/throws/Workers.h"

#include <thread>
#include <vector>

void RunOnThreads(unsigned threads, const std::function<void()>& work) {
    std::vector<std::jthread> others;
    for (unsigned i = 1; i < threads; i++) others.emplace_back(work);
    work();
} // which waits for the others
