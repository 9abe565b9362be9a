// A scene owns root objects, and ends with them. Several can be there at once: the game loads each as a whole
// from the layout "Scene/NAME", beside the persistent one, whose objects last until the program ends.
#pragma once
#include "engine/base/Event.h"
#include "engine/scene/Object.h"
#include "engine/scene/World.h"

namespace engine {

class Layout;

enum class LoadMode {
    Single,   // in place of all others but the persistent one; becomes the active one
    Additive, // beside the others
};

class Scene final : public Entity {
public:
    const std::string name;
    const std::vector<std::unique_ptr<Object>>& Roots() const { return roots; }
    void SetVisible(bool visible); // switches every root object on or off
    void Adopt(Object& object);    // moves it here, as a root
    template <class T> T* FindOnRoots() const {
        for (auto& root : roots)
            if (T* found = root->Get<T>()) return found;
        return nullptr;
    }

    // Objects that are created without a parent belong to it. The persistent one unless another one was set.
    static Scene& Active();
    static void SetActive(Scene& scene);
    static Scene& Persistent(); // made on the first call; lasts until World::Quit
    static std::vector<Scene*> All();
    static Scene& Create(std::string name); // empty

    // When the next frame begins, builds the scene, raises Loaded and calls back: with null if it can't be
    // built.
    static void Load(std::string name, LoadMode mode, std::function<void(Scene*)> done = {});
    static void Unload(Handle<Scene> scene); // when the next frame begins; an empty handle is ignored
    static Event<Scene&, LoadMode>& Loaded();
    static Event<Scene&>& Unloaded(); // raised just before its objects go

    explicit Scene(std::string name) : name(std::move(name)) {} // for Create
    ~Scene() override;

private:
    friend class Object;
    friend class World;
    static Scene& LoadNow(const std::string& name, const Layout& layout, LoadMode mode);
    static void UnloadNow(Scene& scene); // between frames: never from one of its objects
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
