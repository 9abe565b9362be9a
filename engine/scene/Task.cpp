#include "engine/scene/Task.h"

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/scene/Object.h"
#include "engine/scene/TaskLoop.h"

namespace engine {

namespace detail {

struct TaskRun {
    TaskRun(Entity& owner, Task started) : owner(owner), task(std::move(started)) {
        task->frame.promise().run = this;
        at = task->frame;
    }

    void Resume() {
        isRunning = true;
        at.resume();
        isRunning = false;
        if (!isStopped && task->frame.done()) {
            if (const auto error = task->frame.promise().error)
                RunGuarded("task", [&] { std::rethrow_exception(error); }); // logs it
            isStopped = true;
        }
        if (isStopped) Free();
    }
    void Stop() {
        if (isStopped) return;
        isStopped = true;
        if (!isRunning) Free(); // else Resume does so, once it has come to its next wait
    }

    const Handle<Entity> owner;
    std::optional<Task> task; // the one that was started; those that it awaits belong to it
    bool isRunning = false;   // its code, right now
    bool isStopped = false;   // also when it has come to its end

    // ---- what it waits for
    std::coroutine_handle<> at; // where it goes on: in itself, or in a task that it awaits
    Wait wait = Wait::NextFrame;
    std::int64_t frame = 0; // in which it began to wait
    double until = 0;       // game time or real time, by `wait`
    std::function<bool()> ready;

private:
    // Ends the coroutine, and with it everything that it holds. That may ask for this run again.
    void Free() {
        ready = nullptr;
        const auto ending = std::exchange(task, std::nullopt);
    }
};

namespace {

std::vector<std::shared_ptr<TaskRun>> runs;

bool IsDue(const TaskRun& run) {
    const bool isNextFrame = Clock::FrameCount() > run.frame;
    switch (run.wait) {
    case Wait::GameSeconds:
        return isNextFrame && Clock::GameTime() >= run.until;
    case Wait::RealSeconds:
        return isNextFrame && Clock::RealTime() >= run.until;
    case Wait::Condition:
        return run.ready();
    case Wait::EndOfFrame:
        return true; // it is only asked for then
    case Wait::NextFrame:
        return isNextFrame;
    }
    return false;
}

void RunDueTasks(bool isFrameEnd) {
    const std::size_t count = runs.size(); // those that start meanwhile have had their first step
    for (std::size_t i = 0; i < count; i++) {
        const std::shared_ptr<TaskRun> run = runs[i]; // the list may grow, and move, while it runs
        if (run->isStopped) continue;
        if (!run->owner) {
            run->Stop();
            continue;
        }
        if ((run->wait == Wait::EndOfFrame) != isFrameEnd) continue;
        bool isDue = false;
        const bool isAnswered = RunGuarded("task condition", [&] { isDue = IsDue(*run); });
        if (!isAnswered)
            run->Stop();
        else if (isDue)
            run->Resume();
    }
    std::erase_if(runs, [](auto& run) { return run->isStopped; });
}

}

void RunTasks() { RunDueTasks(false); }
void RunTasksAtFrameEnd() { RunDueTasks(true); }

void Suspend(TaskRun& run, std::coroutine_handle<> at, Wait wait, double seconds,
             std::function<bool()> ready) {
    if (wait == Wait::GameSeconds && Clock::IsHeld()) wait = Wait::RealSeconds;
    run.at = at;
    run.wait = wait;
    run.until = seconds + (wait == Wait::RealSeconds ? Clock::RealTime() : Clock::GameTime());
    run.frame = Clock::FrameCount();
    run.ready = std::move(ready);
}

void StopAllTasks() {
    for (auto& run : std::exchange(runs, {})) run->Stop();
}

}

TaskHandle StartTask(Entity& owner, Task task) {
    const auto* component = dynamic_cast<Component*>(&owner);
    const auto* object = component ? &component->Owner() : dynamic_cast<Object*>(&owner); // null for others
    if (!owner.IsAlive() || (object && !object->IsActive())) {
        LogWarning("a task can't start on ",
                   object ? "the switched-off object \"" + object->name + "\"" : "a destroyed owner");
        return {};
    }
    const auto run = std::make_shared<detail::TaskRun>(owner, std::move(task));
    detail::runs.push_back(run);
    TaskHandle handle;
    handle.run = run;
    run->Resume();
    return handle;
}

void StopTasksOf(const Entity& owner) {
    for (std::size_t i = 0; i < detail::runs.size(); i++) { // by index: the end of one may start others
        const std::shared_ptr<detail::TaskRun> run = detail::runs[i];
        if (run->owner.Id() == owner.Id()) run->Stop();
    }
}

void TaskHandle::Stop() {
    if (const auto started = run.lock()) started->Stop();
}

bool TaskHandle::IsRunning() const {
    const auto started = run.lock();
    return started && !started->isStopped;
}

static Task Delayed(double seconds, std::function<void()> call) {
    co_await Seconds(seconds);
    call();
}

TaskHandle CallAfter(Entity& owner, double gameSeconds, std::function<void()> call) {
    return StartTask(owner, Delayed(gameSeconds, std::move(call)));
}

}
