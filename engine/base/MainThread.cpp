#include "engine/base/MainThread.h"

#include "engine/base/Clock.h"
#include "engine/base/Guard.h"

#include <mutex>
#include <thread>

namespace engine::MainThread {

namespace {
const std::thread::id mainThread = std::this_thread::get_id();
std::mutex mutex;
std::vector<std::function<void()>> posted;
struct Later {
    double due = 0;
    std::function<void()> work;
};
std::vector<Later> later;
}

void Post(std::function<void()> work) {
    std::lock_guard lock(mutex);
    posted.push_back(std::move(work));
}

void PostLater(double seconds, std::function<void()> work) {
    std::lock_guard lock(mutex);
    later.push_back({Clock::RealTime() + seconds, std::move(work)});
}

void RunPosted() {
    std::vector<std::function<void()>> batch;
    {
        std::lock_guard lock(mutex);
        batch.swap(posted);
        const auto due =
            std::stable_partition(later.begin(), later.end(),
                                  [now = Clock::RealTime()](const Later& entry) { return entry.due > now; });
        for (auto entry = due; entry != later.end(); ++entry) batch.push_back(std::move(entry->work));
        later.erase(due, later.end());
    }
    for (auto& work : batch) RunGuarded("posted work", work);
}

bool IsCurrent() { return std::this_thread::get_id() == mainThread; }

}
