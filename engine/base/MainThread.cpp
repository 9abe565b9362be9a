#include "engine/base/MainThread.h"

#include "engine/base/Clock.h"
#include "engine/base/Guard.h"

#include <mutex>
#include <thread>

namespace engine::MainThread {

namespace {

using Work = std::function<void()>;

struct LaterWork {
    double due = 0; // Clock::RealTime
    Work work;
};

const std::thread::id mainThread = std::this_thread::get_id(); // which initialises this file's globals

std::mutex mutex; // of these two
std::vector<Work> posted;
std::vector<LaterWork> later;

std::vector<Work> TakeDue() {
    std::lock_guard lock(mutex);
    std::vector<Work> due;
    due.swap(posted);
    const auto isWaiting = [now = Clock::RealTime()](const LaterWork& entry) { return entry.due > now; };
    const auto firstDue = std::stable_partition(later.begin(), later.end(), isWaiting);
    for (auto entry = firstDue; entry != later.end(); ++entry) due.push_back(std::move(entry->work));
    later.erase(firstDue, later.end());
    return due;
}

}

void Post(Work work) {
    std::lock_guard lock(mutex);
    posted.push_back(std::move(work));
}

void PostLater(double seconds, Work work) {
    std::lock_guard lock(mutex);
    later.push_back({Clock::RealTime() + seconds, std::move(work)});
}

bool IsCurrent() { return std::this_thread::get_id() == mainThread; }

void RunPosted() {
    for (const Work& work : TakeDue()) RunGuarded("posted work", work);
}

}
