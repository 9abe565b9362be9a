// Background jobs that tasks can wait for.
#pragma once
#include "engine/base/Worker.h"
#include "engine/scene/Task.h"

#include <future>

namespace engine {

//     auto adding = InBackground([rows = std::move(rows)] { return Sum(rows); });
//     int total = co_await std::move(adding);
// The job must own what it uses: it runs to its end even when the task is stopped meanwhile.
template <class F> TaskOf<std::invoke_result_t<F&>> InBackground(F job) {
    auto work = std::make_shared<std::packaged_task<std::invoke_result_t<F&>()>>(std::move(job));
    auto result = work->get_future();
    auto isDone = std::make_shared<bool>(false);
    Worker::Run([work] { (*work)(); }, [isDone] { *isDone = true; });
    auto ready = [isDone] { return *isDone; };
    co_await Until(ready);
    co_return result.get();
}

}
