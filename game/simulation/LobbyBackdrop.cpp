#include "game/simulation/LobbyBackdrop.h"

#include "common/tables/MatchTables.h"
#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
#include "game/data/Halls.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/simulation/Models.h"

namespace game {

static void UnloadBackdrop(SceneHandle scene) {
    if (auto scenes = Module<SceneManager>::Instance()) scenes->UnloadScene(scene);
}

LobbyBackdrop::~LobbyBackdrop() { UnloadBackdrop(displayScene); }

void LobbyBackdrop::OnEnterMainLobby() {
    isSeen = true;
    SceneManager& scenes = *Module<SceneManager>::Instance();
    const int eloId = OwnLeague();
    if (std::exchange(sceneEloId, eloId) == eloId) return scenes.SetSceneVisiable(displayScene, true);
    UnloadBackdrop(std::exchange(displayScene, {}));
    const auto* league = FindRow<EloData>(eloId);
    const auto* hall = league ? FindRow<SceneConfigData>(league->sceneId) : nullptr;
    if (!hall) return;
    scenes.LoadSceneAsync(HallScene(hall->scenePath), engine::LoadMode::Additive,
                          [self = engine::Handle(this), eloId](SceneHandle scene) {
                              if (self && self->sceneEloId == eloId)
                                  self->OnMainSceneLoaded(scene);
                              else
                                  UnloadBackdrop(scene); // nobody waits for it any more
                          });
}

void LobbyBackdrop::OnMainSceneLoaded(SceneHandle scene) {
    displayScene = scene;
    if (!scene) sceneEloId = -1; // the next time tries again
    if (!scene) return;
    if (engine::Object* camera = engine::Instantiate("SceneSetup/SceneDisplayCam")) {
        camera->name = "SceneDisplayCamera";
        scene->Adopt(*camera);
    }
    scene->SetVisible(isSeen);
}

void LobbyBackdrop::OnLeaveMainLobby() {
    isSeen = false;
    if (displayScene) displayScene->SetVisible(false);
}

}
