// The state below all plays, from before the sign-in to the next restart: the lobby with its windows. As
// long as it lasts, there are the keepers and managers that know of the player.
#pragma once
#include "engine/base/Event.h"
#include "game/core/state/SceneManager.h"
#include "game/core/state/StateBase.h"

namespace game {

class GameRunningState : public StateBase {
public:
    // Asks the server what has changed, and loads the scene that shows balls and pins, unless it is there.
    void OnEnterMainLobby();
    static void UseEquipDisplayScene(SceneHandle scene); // hides it until a window shows something in it

protected:
    void OnEnter() override;
    void OnUpdate() override;
    void OnOverlap(StateBase& newState) override;
    void OnExit() override;

private:
    void OnLoginSuccess();
    void OnEquipDisplaySceneLoaded(SceneHandle scene);

    bool equipDisplaySceneLoading = false;
    engine::Connection signedIn, enteredLobby, chatFrames;
};

}
