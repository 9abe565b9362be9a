// Background threads, for work that would stall a frame.
#pragma once
#include <functional>
#include <stop_token>

namespace engine::Worker {

// Jobs run one after another; a job that throws is logged. `done` follows on the main thread in any case.
// What is still waiting when the program ends is dropped.
void Run(std::function<void()> job, std::function<void()> done = {});
// The same on a thread of its own and the lowest priority, for jobs that take seconds and nobody waits for.
// The job should watch the token, which is set when the program ends.
using LongJob = std::function<void(const std::stop_token& stop)>;
void RunLong(LongJob job, std::function<void()> done = {});
// For reproducible runs: from now on, a job is done before Run returns.
void SetSynchronous(bool synchronous);

}
