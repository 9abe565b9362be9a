#include "engine/scene/Scene.h"

#include "engine/base/Log.h"
#include "engine/base/MainThread.h"
#include "engine/scene/Layout.h"

namespace engine {

namespace {
struct Scenes {
    std::vector<std::unique_ptr<Scene>> all;
    Handle<Scene> active, persistent; // empty until one is set, or made
    Event<Scene&, LoadMode> loaded;
    Event<Scene&> unloaded;
};
Scenes& State() {
    static Scenes* scenes = new Scenes; // never destroyed: static objects may use it when the program ends
    return *scenes;
}
}

Scene::~Scene() = default;

void Scene::SetVisible(bool visible) {
    std::vector<Handle<Object>> objects; // switching one may add or destroy others
    for (auto& root : roots) objects.push_back(*root);
    for (auto& object : objects)
        if (object) object->SetActive(visible);
}

void Scene::Adopt(Object& object) { Object::Attach(object.Detach(), nullptr, this); }

Scene& Scene::Create(std::string name) {
    State().all.push_back(std::make_unique<Scene>(std::move(name)));
    return *State().all.back();
}

Scene& Scene::Persistent() {
    auto& persistent = State().persistent;
    if (!persistent) persistent = Create("Persistent");
    return *persistent;
}

Scene& Scene::Active() {
    Scene* active = State().active.Get();
    return active ? *active : Persistent();
}

void Scene::SetActive(Scene& scene) { State().active = scene; }

std::vector<Scene*> Scene::All() {
    std::vector<Scene*> scenes;
    for (auto& scene : State().all) scenes.push_back(scene.get());
    return scenes;
}

Event<Scene&, LoadMode>& Scene::Loaded() { return State().loaded; }
Event<Scene&>& Scene::Unloaded() { return State().unloaded; }

void Scene::UnloadNow(Scene& scene) {
    State().unloaded.Raise(scene);
    while (!scene.roots.empty()) { // the end of one may destroy others
        if (scene.roots.back()->isEnding) throw Fault("a scene can't end while one of its objects does");
        Destroy(*scene.roots.back());
    }
    scene.Expire();
    std::erase_if(State().all, [&](auto& other) { return other.get() == &scene; });
}

void Scene::Unload(Handle<Scene> scene) {
    MainThread::Post([scene] {
        if (scene) UnloadNow(*scene);
    });
}

void Scene::Load(std::string name, LoadMode mode, std::function<void(Scene*)> done) {
    MainThread::Post([name = std::move(name), mode, done = std::move(done)] {
        const std::shared_ptr<const Layout> layout = Layout::Get("Scene/" + name);
        if (!layout) LogError("scene ", name, " can't be loaded");
        Scene* const loaded = layout ? &LoadNow(name, *layout, mode) : nullptr;
        if (done) done(loaded);
    });
}

// Whoever unloads it again meanwhile only does so in the next frame.
Scene& Scene::LoadNow(const std::string& name, const Layout& layout, LoadMode mode) {
    if (mode == LoadMode::Single)
        for (Scene* other : All())
            if (other != &Persistent()) UnloadNow(*other);
    Scene& scene = Create(name);
    if (mode == LoadMode::Single) SetActive(scene);
    layout.BuildScene(scene);
    State().loaded.Raise(scene, mode);
    return scene;
}

}
