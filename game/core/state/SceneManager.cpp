/*
 * Keeps a list of handles to loaded scenes, which the engine's load event fills, whoever began the
 * load. Lookups by name search this list in the order of loading, and unloading takes a scene off
 * it before the engine is told. Handles of scenes that went in another way stay until the next
 * load sweeps them out.
 */
#include "game/core/state/SceneManager.h"

#include "engine/base/Log.h"

namespace game {

SceneManager::SceneManager() {
    const auto onLoaded = [this](engine::Scene& scene, engine::LoadMode) {
        engine::LogInfo("On scene", scene.name, " loaded");
        std::erase_if(loadedScenes, [](const SceneHandle& other) { return !other; });
        loadedScenes.push_back(scene);
    };
    sceneLoaded = engine::Scene::Loaded().Add(onLoaded); // until Dispose
}

void SceneManager::Dispose() {
    const std::vector<SceneHandle> scenes = loadedScenes; // from which UnloadScene takes them out
    for (const SceneHandle& scene : scenes) UnloadScene(scene);
    sceneLoaded.Reset();
}

void SceneManager::UnloadScene(SceneHandle scene) {
    // Erased first, so that a lookup right after this call misses a scene that the engine still
    // holds.
    std::erase(loadedScenes, scene);
    engine::Scene::Unload(scene);
}

void SceneManager::LoadSceneAsync(const std::string& name, engine::LoadMode mode,
                                  std::function<void(SceneHandle)> done) {
    const auto onLoaded = [self = engine::Handle(this), done = std::move(done)](engine::Scene* scene) {
        if (!self) return engine::Scene::Unload(scene); // the game has been restarted meanwhile
        if (done) done(scene);
    };
    engine::Scene::Load(name, mode, onLoaded);
}

SceneHandle SceneManager::GetLoadedScene(std::string_view name) const {
    auto found = std::find_if(loadedScenes.begin(), loadedScenes.end(), [&](auto& scene) {
        // The handle is tested first, since the list may hold empty ones between two loads.
        return scene && scene->name.find(name) != std::string::npos;
    });
    return found == loadedScenes.end() ? SceneHandle() : *found;
}

void SceneManager::SetSceneVisiable(SceneHandle scene, bool visible) {
    if (scene) scene->SetVisible(visible);
}

void SceneManager::SetActiveScene(SceneHandle scene) {
    if (scene) engine::Scene::SetActive(*scene);
}

}
