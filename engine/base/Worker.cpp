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
    std::function<void()> done;

    void Do(const std::stop_token& stop = {}) {
        RunGuarded("background job", [&] { work(stop); });
        work = {}; // what it holds is released before `done` runs
        if (done) MainThread::Post(std::move(done));
    }
};

class WorkerThread {
public:
    explicit WorkerThread(bool isUrgent) : isUrgent(isUrgent) {}

    void Add(Order order) {
        std::lock_guard lock(mutex);
        orders.push_back(std::move(order));
        changed.notify_one();
    }

private:
    void Work(std::stop_token stop) {
        if (!isUrgent) setpriority(PRIO_PROCESS, 0, 19); // on Linux: of this thread
        while (true) {
            Order order;
            {
                std::unique_lock lock(mutex);
                if (!changed.wait(lock, stop, [this] { return !orders.empty(); }) || stop.stop_requested())
                    return;
                order = std::move(orders.front());
                orders.pop_front();
            }
            order.Do(stop);
        }
    }

    const bool isUrgent;
    std::mutex mutex;
    std::condition_variable_any changed;
    std::deque<Order> orders;
    std::jthread thread{[this](std::stop_token stop) { Work(stop); }}; // last: it uses all of the above
};

std::unique_ptr<WorkerThread> urgent, patient;

}

void detail::Add(bool isLong, Work work, std::function<void()> done) {
    Order order{std::move(work), std::move(done)};
    if (isSynchronous) return order.Do();
    [[maybe_unused]] static const int atExit = std::atexit(Finish); // wherever the program ends
    auto& worker = isLong ? patient : urgent;
    if (!worker) worker = std::make_unique<WorkerThread>(!isLong);
    worker->Add(std::move(order));
}

void Finish() {
    urgent.reset();
    patient.reset();
}

void SetSynchronous(bool synchronous) { isSynchronous = synchronous; }

}
