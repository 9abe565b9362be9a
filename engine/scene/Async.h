// What tasks can wait for beside each other: transfers and background jobs.
#pragma once
#include "engine/base/Worker.h"
#include "engine/net/Http.h"
#include "engine/scene/Task.h"

#include <future>

namespace engine {

//     auto transfer = SendHttp({url});
//     co_await Finished(transfer);
//     if (transfer->Reply().IsOk()) …
inline detail::WaitAwaiter Finished(std::shared_ptr<HttpTransfer> transfer) {
    return Until([transfer = std::move(transfer)] { return transfer->IsDone(); });
}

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
