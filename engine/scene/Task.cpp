#include "engine/scene/Task.h"

#include "engine/base/Clock.h"
#include "engine/base/Log.h"
#include "engine/scene/Object.h"
#include "engine/scene/TaskRun.h"

namespace engine {

namespace detail {

struct TaskRun {
    TaskRun(Entity& owner, Task task) : owner(&owner), root(std::move(task)) {
        root->frame.promise().run = this;
        at = root->frame;
    }

    void Resume() {
        running = true;
        at.resume();
        running = false;
        if (root->frame.done() && !stopped) {
            if (auto error = root->frame.promise().error)
                RunGuarded("task", [&] { std::rethrow_exception(error); });
            stopped = true;
        }
        if (stopped) Free();
    }
    void Stop() {
        stopped = true;
        if (!running) Free();
    }
    // Ends the coroutine, and with it everything that it holds.
    void Free() {
        ready = nullptr;
        auto ending = std::move(root);
        root.reset();
    }

    Handle<Entity> owner;
    std::optional<Task> root;
    std::coroutine_handle<> at;
    Wait wait = Wait::NextFrame;
    double until = 0;
    std::int64_t frame = 0;
    std::function<bool()> ready;
    bool running = false, stopped = false;
};

namespace {

std::vector<std::shared_ptr<TaskRun>> runs;

bool IsDue(const TaskRun& run, bool endOfFrame) {
    if ((run.wait == Wait::EndOfFrame) != endOfFrame) return false;
    switch (run.wait) {
    case Wait::GameSeconds:
        return Clock::FrameCount() > run.frame && Clock::GameTime() >= run.until;
    case Wait::RealSeconds:
        return Clock::FrameCount() > run.frame && Clock::RealTime() >= run.until;
    case Wait::Condition:
        return run.ready();
    case Wait::EndOfFrame:
        return true;
    case Wait::NextFrame:
        return Clock::FrameCount() > run.frame;
    }
    return false;
}

}

void Suspend(TaskRun& run, std::coroutine_handle<> at, Wait wait, double seconds,
             std::function<bool()> ready) {
    if (wait == Wait::GameSeconds && Clock::IsHeld()) wait = Wait::RealSeconds;
    run.at = at;
    run.wait = wait;
    run.until = seconds + (wait == Wait::RealSeconds ? Clock::RealTime() : Clock::GameTime());
    run.frame = Clock::FrameCount();
    run.ready = std::move(ready);
}

void RunTasks(bool endOfFrame) {
    std::size_t count = runs.size(); // those started meanwhile have had their first step
    for (std::size_t i = 0; i < count; i++) {
        std::shared_ptr<TaskRun> run = runs[i];
        if (run->stopped) continue;
        if (!run->owner) {
            run->Stop();
            continue;
        }
        bool due = false;
        if (!RunGuarded("task condition", [&] { due = IsDue(*run, endOfFrame); }))
            run->Stop();
        else if (due)
            run->Resume();
    }
    std::erase_if(runs, [](auto& run) { return run->stopped; });
}

void StopAllTasks() {
    for (auto& run : std::exchange(runs, {})) run->Stop();
}

}

TaskHandle StartTask(Entity& owner, Task task) {
    TaskHandle handle;
    auto* component = dynamic_cast<Component*>(&owner);
    auto* object = component ? &component->Owner() : dynamic_cast<Object*>(&owner);
    if (!owner.IsAlive() || (object && !object->IsActive())) {
        LogWarning("a task can't start on ",
                   object ? "the switched-off object \"" + object->name + "\"" : "a destroyed owner");
        return handle;
    }
    auto run = std::make_shared<detail::TaskRun>(owner, std::move(task));
    handle.run = run;
    detail::runs.push_back(run);
    run->Resume();
    return handle;
}

void StopTasksOf(const Entity& owner) {
    for (std::size_t i = 0; i < detail::runs.size(); i++) {
        if (detail::runs[i]->owner.Id() != owner.Id() || detail::runs[i]->stopped) continue;
        std::shared_ptr<detail::TaskRun> run = detail::runs[i]; // ending it may start others
        run->Stop();
    }
}

void TaskHandle::Stop() {
    if (auto alive = run.lock(); alive && !alive->stopped) alive->Stop();
}

bool TaskHandle::IsRunning() const {
    auto alive = run.lock();
    return alive && !alive->stopped;
}

namespace {
Task Delayed(double seconds, std::function<void()> call) {
    co_await Seconds(seconds);
    call();
}
}

TaskHandle CallAfter(Entity& owner, double gameSeconds, std::function<void()> call) {
    return StartTask(owner, Delayed(gameSeconds, std::move(call)));
}

}
