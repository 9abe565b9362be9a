#include "engine/base/Worker.h"

#include "engine/base/Guard.h"
#include "engine/base/MainThread.h"

#include <condition_variable>
#include <deque>
#include <sys/resource.h>

namespace engine::Worker {

namespace {

std::atomic<bool> isSynchronous = false;

struct Job {
    LongJob work;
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

    void Add(Job job) {
        std::lock_guard lock(mutex);
        jobs.push_back(std::move(job));
        changed.notify_one();
    }

private:
    void Work(std::stop_token stop) {
        if (!isUrgent) setpriority(PRIO_PROCESS, 0, 19); // on Linux: of this thread
        while (true) {
            Job job;
            {
                std::unique_lock lock(mutex);
                if (!changed.wait(lock, stop, [this] { return !jobs.empty(); }) || stop.stop_requested())
                    return;
                job = std::move(jobs.front());
                jobs.pop_front();
            }
            job.Do(stop);
        }
    }

    const bool isUrgent;
    std::mutex mutex;
    std::condition_variable_any changed;
    std::deque<Job> jobs;
    std::jthread thread{[this](std::stop_token stop) { Work(stop); }}; // last: it uses all of the above
};

}

void SetSynchronous(bool synchronous) { isSynchronous = synchronous; }

void Run(std::function<void()> job, std::function<void()> done) {
    Job whole{[job = std::move(job)](const std::stop_token&) { job(); }, std::move(done)};
    if (isSynchronous) return whole.Do();
    static WorkerThread worker(true);
    worker.Add(std::move(whole));
}

void RunLong(LongJob job, std::function<void()> done) {
    if (isSynchronous) return Job{std::move(job), std::move(done)}.Do();
    static WorkerThread worker(false);
    worker.Add({std::move(job), std::move(done)});
}

}
