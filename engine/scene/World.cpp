#include "engine/scene/World.h"

#include "engine/base/Clock.h"
#include "engine/base/Guard.h"
#include "engine/base/MainThread.h"
#include "engine/scene/Scene.h"
#include "engine/scene/TaskRun.h"

#include <deque>

namespace engine {

namespace {

struct Step {
    const char* name;
    std::function<void()> run;
};
// A running step may add others: they keep their places, and begin in the same frame.
using StepList = std::deque<Step>;
std::array<StepList, int(Phase::End) + 1>& Steps() {
    static std::array<StepList, int(Phase::End) + 1> steps;
    return steps;
}
void RunSteps(Phase phase) {
    const StepList& steps = Steps()[int(phase)];
    for (std::size_t i = 0; i < steps.size(); i++) RunGuarded(steps[i].name, steps[i].run);
}

std::vector<Handle<Component>> starting;
struct Updating {
    int order;
    Handle<Component> component;
};
std::vector<Updating> updating; // by order, then age

template <class F> void ForEachActive(F&& call) {
    std::vector<Handle<Component>> components; // a call may make or destroy any
    for (Scene* scene : Scene::All())
        for (auto& root : scene->Roots())
            for (Component* component : root->AllInChildren<Component>()) components.push_back(*component);
    for (auto& component : components)
        if (component && component->IsActive()) RunGuarded(component->Type().name, [&] { call(*component); });
}

}

void World::AddStep(Phase phase, const char* name, std::function<void()> step) {
    Steps()[int(phase)].push_back({name, std::move(step)});
}

void World::Schedule(Component& component) { starting.push_back(component); }

void World::StartPending() {
    // Starting one may create others, which start in the same frame.
    for (std::size_t i = 0; i < starting.size(); i++) {
        Component* component = starting[i].Get();
        if (!component) continue;
        if (!component->live) {
            component->scheduled = false; // queued again when it is enabled
            continue;
        }
        component->started = true;
        RunGuarded(component->type->name, [&] { component->OnStart(); });
        if (!component->type->updates && !component->type->lateUpdates) continue;
        const int order = component->type->order;
        updating.insert(std::ranges::upper_bound(updating, order, {}, &Updating::order), {order, *component});
    }
    starting.clear();
}

void World::RunUpdates(bool late) {
    std::erase_if(updating, [](auto& entry) { return !entry.component; });
    StartPending();
    for (std::size_t i = 0; i < updating.size(); i++) {
        Component* component = updating[i].component.Get();
        if (!component || !component->live) continue;
        if (late ? component->type->lateUpdates : component->type->updates)
            RunGuarded(component->type->name,
                       [&] { late ? component->OnLateUpdate() : component->OnUpdate(); });
    }
}

void World::RunFrame(float realSeconds, bool draw) {
    Clock::Advance(realSeconds);
    MainThread::RunPosted();
    RunSteps(Phase::Events);
    RunUpdates(false);
    RunSteps(Phase::Update);
    detail::RunTasks(false);
    RunSteps(Phase::Tasks);
    RunSteps(Phase::Tweens);
    RunUpdates(true);
    RunSteps(Phase::Late);
    RunSteps(Phase::Layout);
    if (draw) {
        RunSteps(Phase::Render);
        RunSteps(Phase::Canvas);
    }
    detail::RunTasks(true);
    RunSteps(Phase::End);
    FreeDestroyed();
}

void World::Pause(bool paused) {
    ForEachActive([paused](Component& component) { component.OnApplicationPause(paused); });
}

void World::Focus(bool focused) {
    ForEachActive([focused](Component& component) { component.OnFocus(focused); });
}

void World::Quit() {
    ForEachActive([](Component& component) { component.OnQuit(); });
    for (Scene* scene : Scene::All()) Scene::UnloadNow(*scene);
    starting.clear();
    updating.clear();
    detail::StopAllTasks();
    FreeDestroyed();
}

}
