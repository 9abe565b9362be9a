// The hall of the player's league, through which a camera glides: a background for the lobby, which doesn't
// use it at present. The makers' test scene "BackdropTest" shows it.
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
    void LoadHall(); // of `sceneEloId`
    void OnMainSceneLoaded(SceneHandle scene);

    int sceneEloId = -1; // the league whose hall is loaded, or being loaded; -1: none
    bool isSeen = false; // the player is in the lobby
};

}
