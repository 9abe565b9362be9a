// Loads and unloads the game's scenes, such as lanes, and finds them by name. A scene that has gone leaves
// an empty handle, with which all of these do nothing.
#pragma once
#include "engine/scene/Scene.h"

namespace game {

using SceneHandle = engine::Handle<engine::Scene>;

class SceneManager : public engine::Entity {
public:
    SceneManager();
    void Dispose(); // unloads all scenes that were loaded since it was made

    // Calls back once the scene is there, or with an empty handle when it can't be loaded.
    void LoadSceneAsync(const std::string& name, engine::LoadMode mode,
                        std::function<void(SceneHandle)> done = {});
    // The scene goes when the frame has ended, but isn't found by its name any more from now on.
    void UnloadScene(SceneHandle scene);
    void UnloadScene(std::string_view name) { UnloadScene(GetLoadedScene(name)); }
    // The first whose name has this in it: "bl_newscene_01" finds "Hall/bl_newscene_01". No scene's name lies
    // within another's.
    SceneHandle GetLoadedScene(std::string_view name) const;
    bool IsSceneLoaded(std::string_view name) const { return bool(GetLoadedScene(name)); }
    void SetSceneVisiable(SceneHandle scene, bool visible);
    void SetActiveScene(SceneHandle scene);
    // The first such component on the scene's root objects; null without one.
    template <class T> T* ConvertScene(SceneHandle scene) const {
        return scene ? scene->FindOnRoots<T>() : nullptr;
    }

    SceneHandle equipDisplayScene; // where balls and pins are shown off

private:
    std::vector<SceneHandle> loadedScenes;
    engine::Connection sceneLoaded;
};

}
