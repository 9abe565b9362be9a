#include "game/core/state/SceneManager.h"

#include "engine/base/Log.h"

namespace game {

SceneManager::SceneManager() {
    loaded = engine::Scene::Loaded().Add([this](engine::Scene& scene, engine::LoadMode) {
        engine::LogInfo("On scene", scene.name, " loaded");
        std::erase_if(loadedScenes, [](auto& other) { return !other; });
        loadedScenes.push_back(scene);
    });
}

void SceneManager::Dispose() {
    for (SceneHandle scene : std::exchange(loadedScenes, {})) UnloadScene(scene);
    loaded.Reset();
}

void SceneManager::UnloadScene(SceneHandle scene) {
    std::erase(loadedScenes, scene);
    engine::Scene::Unload(scene);
}

void SceneManager::LoadSceneAsync(const std::string& name, engine::LoadMode mode,
                                  std::function<void(SceneHandle)> done) {
    engine::Scene::Load(name, mode,
                        [self = engine::Handle(this), done = std::move(done)](engine::Scene* scene) {
                            if (!self) return engine::Scene::Unload(scene); // a restart has come first
                            if (done) done(scene);
                        });
}

SceneHandle SceneManager::GetLoadedScene(std::string_view name) const {
    auto found = std::find_if(loadedScenes.begin(), loadedScenes.end(), [&](auto& scene) {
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
