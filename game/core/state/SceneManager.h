// The scenes that the game has loaded, by name. Handles of scenes that have gone are empty and ignored.
#pragma once
#include "engine/scene/Scene.h"

namespace game {

using SceneHandle = engine::Handle<engine::Scene>;

class SceneManager : public engine::Entity {
public:
    SceneManager();
    void Dispose(); // unloads what it has seen loaded

    // Calls back once this very scene is there; with an empty handle when it can't be loaded.
    void LoadSceneAsync(const std::string& name, engine::LoadMode mode,
                        std::function<void(SceneHandle)> done = {});
    // It goes when the frame has ended; from now on, who looks for it by name finds it no more.
    void UnloadScene(SceneHandle scene);
    void UnloadScene(std::string_view name) { UnloadScene(GetLoadedScene(name)); }
    SceneHandle GetLoadedScene(std::string_view name) const;
    bool IsSceneLoaded(std::string_view name) const { return bool(GetLoadedScene(name)); }
    void SetSceneVisiable(SceneHandle scene, bool visible);
    void SetActiveScene(SceneHandle scene);
    // The first component of its kind on the scene's root objects.
    template <class T> T* ConvertScene(SceneHandle scene) const {
        return scene ? scene->FindOnRoots<T>() : nullptr;
    }

    SceneHandle equipDisplayScene; // where balls and pins are shown off

private:
    std::vector<SceneHandle> loadedScenes;
    engine::Connection loaded;
};

}
