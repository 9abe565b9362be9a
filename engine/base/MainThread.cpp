#include "engine/base/MainThread.h"

#include "engine/base/Guard.h"

#include <mutex>
#include <thread>

namespace engine::MainThread {

namespace {
const std::thread::id mainThread = std::this_thread::get_id();
std::mutex mutex;
std::vector<std::function<void()>> posted;
}

void Post(std::function<void()> work) {
    std::lock_guard lock(mutex);
    posted.push_back(std::move(work));
}

void RunPosted() {
    std::vector<std::function<void()>> batch;
    {
        std::lock_guard lock(mutex);
        batch.swap(posted);
    }
    for (auto& work : batch) RunGuarded("posted work", work);
}

bool IsCurrent() { return std::this_thread::get_id() == mainThread; }

}
