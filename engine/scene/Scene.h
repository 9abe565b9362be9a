// Scenes own the root objects. They load from the layout "Scene/NAME", alone or beside others.
#pragma once
#include "engine/base/Event.h"
#include "engine/scene/Object.h"
#include "engine/scene/World.h"

namespace engine {

enum class LoadMode { Single, Additive };

class Scene final : public Entity {
public:
    const std::string name;
    const std::vector<std::unique_ptr<Object>>& Roots() const { return roots; }
    void SetVisible(bool visible); // switches every root object
    void Adopt(Object& object);    // moves it here, as a root
    template <class T> T* FindOnRoots() const {
        for (auto& root : roots)
            if (T* found = root->Get<T>()) return found;
        return nullptr;
    }

    // ---- New roots belong to the active scene; there is always one.
    static Scene& Active();
    static void SetActive(Scene& scene);
    static Scene& Persistent(); // lasts until World::Quit
    static std::vector<Scene*> All();
    static Scene& Create(std::string name); // empty

    // Builds the scene between frames, raises Loaded, then calls back: with null when it can't be built.
    // `Single` unloads all others but the persistent one first.
    static void Load(std::string name, LoadMode mode, std::function<void(Scene*)> done = {});
    static void Unload(Handle<Scene> scene); // between frames; an empty handle is ignored
    static Event<Scene&, LoadMode>& Loaded();
    static Event<Scene&>& Unloaded(); // raised just before its objects go

    explicit Scene(std::string name) : name(std::move(name)) {}
    ~Scene() override;

private:
    friend class Object;
    friend class World;
    friend void Destroy(Object& object);
    static void UnloadNow(Scene& scene);
    std::vector<std::unique_ptr<Object>> roots;
};

template <class T> T* World::Find() {
    for (Scene* scene : Scene::All())
        for (auto& root : scene->Roots())
            if (root->IsActive())
                if (T* found = root->GetInChildren<T>()) return found;
    return nullptr;
}

}
