// The hall of the player's league, through which a camera glides: what a lobby could stand in front of. The
// test scene "BackdropTest" looks at it.
#pragma once
#include "game/core/state/SceneManager.h"

namespace game {

class LobbyBackdrop final : public engine::Entity {
public:
    ~LobbyBackdrop() override;

    void OnEnterMainLobby(); // shows it, and loads it first if the player has another league than before
    void OnLeaveMainLobby(); // hides it

    SceneHandle displayScene; // empty while it isn't loaded

private:
    void OnMainSceneLoaded(SceneHandle scene);

    int sceneEloId = -1; // whose hall it is
    bool isSeen = false;
};

}
