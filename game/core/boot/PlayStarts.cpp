// How the plays begin.
#include "game/core/boot/GameFramework.h"
#include "game/core/boot/Module.h"
#include "game/equipment/EquipDataKeeper.h"
#include "game/play/SinglePlay.h"
#include "game/ui/framework/UIManager.h"

namespace game {

namespace {

template <class Play> void Start(EGameState state) {
    Play& play = Module<Play>::Create();
    GameFramework::gameStateManager()->PushState(GetString(state));
    play.PrepareScene([&play] {
        UIManager::Instance().LoadUserOperationUI();
        UIManager::Instance().HideNormalWindow();
        play.StartPlay();
    });
}

}

void GameFramework::StartSinglePlay(int levelId) {
    Module<MatchInfoKeeper>::Instance()->InitialzieSingleLevel(
        levelId, Module<EquipDataKeeper>::Instance()->useEquipBallList);
    Start<SinglePlay>(EGameState::SinglePlay);
}

}
