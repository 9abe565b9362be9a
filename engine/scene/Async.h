// Lets a task (see Task.h) wait for a job that a background thread does, while frames go on.
#pragma once
#include "engine/base/Worker.h"
#include "engine/scene/Task.h"

#include <future>

namespace engine {

//     const int total = co_await InBackground([](Rows rows) { return Sum(rows); }, std::move(rows));
// The job captures nothing: all that it needs are its arguments, which are moved to it (see Worker::Job).
// Throws what the job throws. When the task is stopped meanwhile, the job runs to its end all the same.
template <class F, class... Args>
    requires Worker::Job<F, Args...>
TaskOf<std::invoke_result_t<F, Args...>> InBackground(F, Args... args) {
    using Result = std::invoke_result_t<F, Args...>;
    using Answer = std::future<Result>;             // the result, or what the job has thrown
    const auto answer = std::make_shared<Answer>(); // shared, as the job may outlive the task
    constexpr auto job = [](Args... each) {
        std::packaged_task<Result()> work([&] { return F()(std::move(each)...); });
        work();
        return work.get_future();
    };
    Worker::Run(job, [answer](Answer given) { *answer = std::move(given); }, std::move(args)...);
    const std::function<bool()> isHere = [answer] { return answer->valid(); };
    co_await Until(isHere);
    co_return answer->get();
}

}
