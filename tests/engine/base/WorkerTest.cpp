/*
 * Checks that jobs run on another thread and that their answers come back on the main one, which
 * gets them while `WaitUntil` runs what was posted. A second test ends the worker while jobs are
 * running and waiting. The rest is checked while compiling: `Worker::Job` has to refuse arguments
 * and captures that could refer to something gone or shared.
 */
#include "engine/base/Worker.h"

#include "engine/base/Entity.h"
#include "engine/base/MainThread.h"
#include "tests/engine/base/CaughtLog.h"
#include "tests/engine/base/WaitUntil.h"

#include <future>
#include <gmock/gmock.h>

using namespace engine;

namespace {

std::string ThisThread() { return MainThread::IsCurrent() ? "main" : "worker"; }

TEST(Worker, WorksElsewhereAndAnswersHere) {
    const CaughtLog log;
    std::vector<std::string> answers;
    // Runs on the main thread, as the test expects, so the list needs no lock.
    const auto answer = [&](const std::string& result) { answers.push_back(result + ThisThread()); };
    Worker::Run([](const std::string& text) { return text + ThisThread() + ", "; }, answer,
                std::string("from "));
    // The fault still leads to an answer, with an empty text, so the second entry is only the name
    // of the thread.
    Worker::Run([]() -> std::string { throw std::runtime_error("job fault"); }, answer);
    ASSERT_TRUE(WaitUntil([&] { return answers.size() == 2; }));
    EXPECT_THAT(answers, testing::ElementsAre("from worker, main", "main")) << "a fault has no result";
    EXPECT_THAT(log.faults, testing::HasSubstr("job fault"));
}

// What a job was given is still whole when it ends. It is on the heap, since it is too long for the string.
constexpr const char* kGiven = "a text that is too long to lie in the string itself";
// Atomic, since jobs count on other threads while the test reads.
std::atomic<int> begunJobs, soundlyEndedJobs;

TEST(Worker, FinishesWhatRunsAndDropsWhatWaits) {
    constexpr int kJobs = 100;
    begunJobs = 0;
    soundlyEndedJobs = 0;
    const auto job = [](const std::string& text) {
        begunJobs++;
        // The pause keeps jobs waiting when the first has begun, so that `Finish` has some to
        // drop.
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
        if (text == kGiven) soundlyEndedJobs++;
    };
    for (int i = 0; i < kJobs; i++) Worker::Run(job, [] {}, std::string(kGiven));
    ASSERT_TRUE(WaitUntil([] { return begunJobs > 0; }));
    Worker::Finish();
    // A job that was cut off, or whose text was freed too early, would count as begun but not as
    // soundly ended.
    EXPECT_EQ(begunJobs, soundlyEndedJobs);
    EXPECT_LT(soundlyEndedJobs, kJobs);
}

// ---- whoever has started a job may be gone when it runs: so what it could lose isn't compiled

constexpr auto kUse = [](auto&&...) {};
// `kUse` takes anything, so only the type of the argument decides.
template <class T>
concept CanBeGiven = Worker::Job<decltype(kUse), T>;

static_assert(CanBeGiven<std::string> && CanBeGiven<std::vector<std::unique_ptr<int>>>);
static_assert(CanBeGiven<void (*)(int)> && CanBeGiven<std::promise<std::string>>);
// Shared data may be given when it is const. The shared int below could be changed by two threads
// at once, and is refused.
static_assert(CanBeGiven<std::shared_ptr<const std::string>>);

struct Somebody : Entity {};
static_assert(!CanBeGiven<int*> && !CanBeGiven<const std::string&>);
static_assert(!CanBeGiven<std::reference_wrapper<int>> && !CanBeGiven<Handle<Somebody>>);
static_assert(!CanBeGiven<std::string_view> && !CanBeGiven<std::span<int>>);
// Items of a list are checked too, and a std::function is refused, as its type doesn't tell what
// it has captured.
static_assert(!CanBeGiven<std::vector<const char*>> && !CanBeGiven<std::function<void()>>);
static_assert(!CanBeGiven<std::shared_ptr<int>> && !CanBeGiven<std::weak_ptr<const int>>);

// This only has to compile. It is a function because the captures need a local variable.
[[maybe_unused]] void CheckCaptures(int local) {
    const auto byReference = [&local] { return local; };
    const auto byPointer = [pointer = &local] { return *pointer; };
    static_assert(!Worker::Job<decltype(byReference)> && !Worker::Job<decltype(byPointer)>);
    static_assert(!CanBeGiven<decltype(byReference)>);
}

}
