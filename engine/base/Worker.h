// One background thread of the lowest priority, for work that would stall a frame.
#pragma once
#include <functional>

namespace engine::Worker {

// Jobs run one after another; a job that throws is logged. `done` follows on the main thread in any case.
// What is still waiting when the program ends is dropped.
void Run(std::function<void()> job, std::function<void()> done = {});
// For runs that must repeat: from now on jobs are done before Run returns.
void SetSynchronous(bool synchronous);

}
