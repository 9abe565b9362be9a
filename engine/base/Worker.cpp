#include "engine/base/Worker.h"

#include "engine/base/Guard.h"
#include "engine/base/MainThread.h"

#include <condition_variable>
#include <cstdlib>
#include <deque>
#include <sys/resource.h>

namespace engine::Worker {

namespace {

std::atomic<bool> isSynchronous = false;

struct Order {
    detail::Work work;
    std::function<void()> done; // called on the main thread

    void CarryOut(const std::stop_token& stop = {}) {
        RunGuarded("background job", [&] { work(stop); });
        work = {}; // what it holds is released before `done` runs
        if (done) MainThread::Post(std::move(done));
    }
};

class WorkerThread {
public:
    explicit WorkerThread(detail::Length length) : length(length) {}

    void Add(Order order) {
        std::lock_guard lock(mutex);
        orders.push_back(std::move(order));
        changed.notify_one();
    }

private:
    void Work(std::stop_token stop) {
        constexpr int kLowest = 19; // on Linux, of this thread only
        if (length == detail::Length::Long) setpriority(PRIO_PROCESS, 0, kLowest);
        while (std::optional<Order> order = WaitForNext(stop)) order->CarryOut(stop);
    }

    // Nothing once the thread has to end.
    std::optional<Order> WaitForNext(const std::stop_token& stop) {
        std::unique_lock lock(mutex);
        const bool hasOrder = changed.wait(lock, stop, [this] { return !orders.empty(); });
        if (!hasOrder || stop.stop_requested()) return std::nullopt;
        Order next = std::move(orders.front());
        orders.pop_front();
        return next;
    }

    const detail::Length length; // of its jobs
    std::mutex mutex;
    std::condition_variable_any changed;
    std::deque<Order> orders;
    // Last, since it uses all of the above: its end is awaited before they go.
    std::jthread thread{[this](std::stop_token stop) { Work(stop); }};
};

std::unique_ptr<WorkerThread> forShortJobs, forLongJobs; // begun when first needed

}

void detail::Add(Length length, Work work, std::function<void()> done) {
    Order order{std::move(work), std::move(done)};
    if (isSynchronous) {
        order.CarryOut();
        return;
    }
    static std::once_flag once;
    std::call_once(once, [] { std::atexit(Finish); }); // wherever the program ends
    std::unique_ptr<WorkerThread>& worker = length == Length::Long ? forLongJobs : forShortJobs;
    if (!worker) worker = std::make_unique<WorkerThread>(length);
    worker->Add(std::move(order));
}

void Finish() {
    forShortJobs.reset();
    forLongJobs.reset();
}

void SetSynchronous(bool synchronous) { isSynchronous = synchronous; }

}
