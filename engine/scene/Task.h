// Tasks do step by step what takes several frames. They are coroutines on the main thread:
//
//     Task Blink(Handle<Lamp> lamp, int times) {
//         for (int i = 0; i < times && lamp; i++) {
//             lamp->Flash();
//             co_await Seconds(0.5);
//         }
//     }
//     TaskHandle blinking = StartTask(*this, Blink(lamp, 3));
//
// A task can await the functions below, such as Seconds, and other tasks. It begins at once, and then goes on
// at most once a frame; but when a task that it awaits has ended, it goes on in the same frame.
//
// Pass values and handles: references may be gone when the task goes on.
// A lambda or brace-made record that owns something (a string, a shared_ptr) must be made before the co_await
// expression, not inside it: g++ 12 destroys such a temporary twice.
#pragma once
#include "engine/base/Entity.h"
#include "engine/base/Guard.h"

#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <optional>

namespace engine {

namespace detail {
struct TaskRun; // a started task, with those that it awaits
}

template <class T = void> class TaskOf; // a task that gives a T to the one that awaits it
using Task = TaskOf<>;

// ---- to start and stop them

class TaskHandle {
public:
    void Stop(); // also from inside the task: it then ends at its next wait
    bool IsRunning() const;

private:
    friend TaskHandle StartTask(Entity& owner, Task task);
    std::weak_ptr<detail::TaskRun> run; // empty when it didn't start
};

// A task ends when its owner is destroyed; that of an object or a component also when the object is switched
// off. On a switched-off object it doesn't start.
TaskHandle StartTask(Entity& owner, Task task);
void StopTasksOf(const Entity& owner);
// Calls once after some game time, unless the owner has gone by then.
TaskHandle CallAfter(Entity& owner, double gameSeconds, std::function<void()> call);

// ---- how they wait

namespace detail {

enum class Wait { NextFrame, GameSeconds, RealSeconds, EndOfFrame, Condition };

// Notes where the task goes on, and when. `seconds` and `ready` are for the kinds of wait that need them.
void Suspend(TaskRun& run, std::coroutine_handle<> at, Wait wait, double seconds,
             std::function<bool()> ready);

struct WaitAwaiter {
    Wait wait;
    double seconds = 0;
    std::function<bool()> ready = {};
    bool await_ready() { return wait == Wait::Condition && ready(); }
    template <class P> void await_suspend(std::coroutine_handle<P> at) {
        Suspend(*at.promise().run, at, wait, seconds, std::move(ready));
    }
    void await_resume() {}
};

}

inline detail::WaitAwaiter NextFrame() { return {detail::Wait::NextFrame}; }
inline detail::WaitAwaiter EndOfFrame() { return {detail::Wait::EndOfFrame}; }
// What begins while the game is paused, such as the pause's own window, goes on during the pause.
inline detail::WaitAwaiter Seconds(double gameSeconds) { return {detail::Wait::GameSeconds, gameSeconds}; }
inline detail::WaitAwaiter RealSeconds(double seconds) { return {detail::Wait::RealSeconds, seconds}; }
// Checked at once and then each frame; costs no frame when it is already so.
inline detail::WaitAwaiter Until(std::function<bool()> ready) {
    return {detail::Wait::Condition, 0, std::move(ready)};
}

// ---- what the compiler makes coroutines of

namespace detail {

struct PromiseBase {
    TaskRun* run = nullptr;         // set when it begins
    std::coroutine_handle<> parent; // the task that awaits this one, if any
    std::exception_ptr error;       // what ended it

    // At the end of a task its parent goes on.
    struct Final {
        bool await_ready() noexcept { return false; }
        template <class P> std::coroutine_handle<> await_suspend(std::coroutine_handle<P> self) noexcept {
            return self.promise().parent ? self.promise().parent : std::noop_coroutine();
        }
        void await_resume() noexcept {}
    };
    std::suspend_always initial_suspend() noexcept { return {}; }
    Final final_suspend() noexcept { return {}; }
    void unhandled_exception() { error = std::current_exception(); }
};

template <class T> struct Promise : PromiseBase {
    std::optional<T> value;
    void return_value(T result) { value = std::move(result); }
    T Take() { return std::move(*value); } // once it has ended without an error
};
template <> struct Promise<void> : PromiseBase {
    void return_void() {}
    void Take() {}
};

}

template <class T> class [[nodiscard]] TaskOf {
public:
    struct promise_type : detail::Promise<T> {
        TaskOf get_return_object() {
            return TaskOf(std::coroutine_handle<promise_type>::from_promise(*this));
        }
    };
    TaskOf(TaskOf&& other) noexcept : frame(std::exchange(other.frame, {})) {}
    TaskOf& operator=(TaskOf&& other) noexcept {
        std::swap(frame, other.frame);
        return *this;
    }
    ~TaskOf() {
        if (frame) frame.destroy();
    }

    // Awaiting a task runs it as part of the awaiting one, and gives its result or throws what it threw.
    auto operator co_await() && { return Awaiter{frame}; }

private:
    friend TaskHandle StartTask(Entity& owner, TaskOf<void> task);
    friend struct detail::TaskRun;
    struct Awaiter {
        std::coroutine_handle<promise_type> child;
        bool await_ready() { return false; }
        template <class P> std::coroutine_handle<> await_suspend(std::coroutine_handle<P> parent) {
            child.promise().run = parent.promise().run;
            child.promise().parent = parent;
            return child;
        }
        T await_resume() {
            if (child.promise().error) std::rethrow_exception(child.promise().error);
            return child.promise().Take();
        }
    };
    explicit TaskOf(std::coroutine_handle<promise_type> frame) : frame(frame) {}
    std::coroutine_handle<promise_type> frame; // empty once it was moved elsewhere
};

}
