#include "engine/scene/World.h"

#include "engine/base/Clock.h"
#include "engine/base/Guard.h"
#include "engine/base/MainThread.h"
#include "engine/scene/Scene.h"
#include "engine/scene/TaskLoop.h"

#include <deque>

namespace engine {

namespace {

// ---- steps of other parts

struct Step {
    const char* name;
    std::function<void()> run;
};
// A deque, since a running step may add others. It stays where it is, and they run in the same frame.
using StepList = std::deque<Step>;

// Made at the first call, since other files add their steps before main begins.
StepList& StepsOf(Phase phase) {
    static std::array<StepList, int(Phase::End) + 1> steps;
    return steps[std::size_t(phase)];
}

void RunSteps(Phase phase) {
    const StepList& steps = StepsOf(phase);
    for (std::size_t i = 0; i < steps.size(); i++) RunGuarded(steps[i].name, steps[i].run);
}

// ---- components: each is scheduled, started, and then updated until it goes

std::vector<Handle<Component>> scheduled; // their OnStart is due

struct Updating {
    int order; // ComponentType::order
    Handle<Component> component;
};
std::vector<Updating> updating; // by order; among equals, whoever started first

}

bool World::AddStep(Phase phase, const char* name, std::function<void()> step) {
    StepsOf(phase).push_back({name, std::move(step)});
    return true;
}

void World::Schedule(Component& component) { scheduled.push_back(component); }

void World::StartScheduled() {
    // By index: starting one may schedule others, which start in the same frame.
    for (std::size_t i = 0; i < scheduled.size(); i++) {
        Component* component = scheduled[i].Get();
        if (!component) continue;
        if (!component->isActive) {
            component->isScheduled = false; // is scheduled again when it becomes active
            continue;
        }
        component->CallGuarded(&Component::OnStart);
        if (!component->type->updates && !component->type->lateUpdates) continue;
        const int order = component->type->order;
        const auto place = std::ranges::upper_bound(updating, order, {}, &Updating::order);
        updating.insert(place, {order, *component});
    }
    scheduled.clear();
}

void World::CallUpdates(bool ComponentType::* isOverridden, void (Component::*update)()) {
    std::erase_if(updating, [](auto& entry) { return !entry.component; });
    StartScheduled();
    for (std::size_t i = 0; i < updating.size(); i++) {
        Component* component = updating[i].component.Get(); // an earlier call may have destroyed it
        if (component && component->isActive && component->type->*isOverridden)
            component->CallGuarded(update);
    }
}

void World::RunFrame(float realSeconds, bool draw) {
    Clock::Advance(realSeconds);
    MainThread::RunPosted();
    RunSteps(Phase::Events);
    CallUpdates(&ComponentType::updates, &Component::OnUpdate);
    RunSteps(Phase::Update);
    detail::RunTasks();
    RunSteps(Phase::Tasks);
    RunSteps(Phase::Tweens);
    CallUpdates(&ComponentType::lateUpdates, &Component::OnLateUpdate);
    RunSteps(Phase::Late);
    RunSteps(Phase::Layout);
    if (draw) {
        RunSteps(Phase::Render);
        RunSteps(Phase::Canvas);
    }
    detail::RunTasksAtFrameEnd();
    RunSteps(Phase::End);
    FreeDestroyed();
}

template <class F> static void ForEachActive(F&& call) {
    std::vector<Handle<Component>> components; // listed first, since a call may make or destroy any
    for (Scene* scene : Scene::All())
        for (auto& root : scene->Roots())
            for (Component* component : root->AllInChildren<Component>()) components.push_back(*component);
    for (auto& component : components)
        if (component && component->IsActive()) RunGuarded(component->Type().name, [&] { call(*component); });
}

void World::Pause(bool paused) {
    ForEachActive([paused](Component& component) { component.OnApplicationPause(paused); });
}

void World::Focus(bool focused) {
    ForEachActive([focused](Component& component) { component.OnFocus(focused); });
}

void World::Quit() {
    ForEachActive([](Component& component) { component.OnQuit(); });
    while (!Scene::All().empty()) Scene::UnloadNow(*Scene::All().front()); // their end may make others
    scheduled.clear();
    updating.clear();
    detail::StopAllTasks();
    FreeDestroyed();
}

}
