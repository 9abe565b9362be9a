// Below all play, from sign-in to the next restart: it owns what is known of the player.
#pragma once
#include "engine/base/Event.h"
#include "game/core/state/SceneManager.h"
#include "game/core/state/StateBase.h"

namespace game {

class GameRunningState : public StateBase {
public:
    void OnEnterMainLobby(); // sees to it that the equipment showcase is loaded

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
