#include "game/simulation/LobbyBackdrop.h"

#include "common/tables/MatchTables.h"
#include "engine/scene/Layout.h"
#include "game/core/service/Module.h"
#include "game/data/GameDataHub.h"
#include "game/data/Halls.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/simulation/Models.h"

namespace game {

// Without a SceneManager, the game is ending, and all scenes with it.
static void UnloadBackdrop(SceneHandle scene) {
    if (auto scenes = Module<SceneManager>::Instance()) scenes->UnloadScene(scene);
}

LobbyBackdrop::~LobbyBackdrop() { UnloadBackdrop(displayScene); }

void LobbyBackdrop::OnEnterMainLobby() {
    isSeen = true;
    const int eloId = OwnLeague();
    if (eloId != sceneEloId) {
        sceneEloId = eloId;
        UnloadBackdrop(std::exchange(displayScene, {}));
        LoadHall();
    }
    if (displayScene) displayScene->SetVisible(true);
}

void LobbyBackdrop::LoadHall() {
    const auto* league = FindRow<EloData>(sceneEloId);
    const auto* hall = league ? FindRow<SceneConfigData>(league->sceneId) : nullptr;
    if (!hall) return OnMainSceneLoaded({});
    const auto onLoaded = [self = engine::Handle(this), eloId = sceneEloId](SceneHandle scene) {
        if (self && self->sceneEloId == eloId)
            self->OnMainSceneLoaded(scene);
        else
            UnloadBackdrop(scene); // nobody waits for it any more
    };
    Module<SceneManager>::Instance()->LoadSceneAsync(HallScene(hall->scenePath), engine::LoadMode::Additive,
                                                     onLoaded);
}

void LobbyBackdrop::OnMainSceneLoaded(SceneHandle scene) {
    UnloadBackdrop(displayScene); // loaded twice, as the league went to and fro
    displayScene = scene;
    if (!scene) {
        sceneEloId = -1; // the next time tries again
        return;
    }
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
