// How the plays begin.
#include "game/core/service/Module.h"
#include "game/core/state/GameFramework.h"
#include "game/data/keepers/EquipDataKeeper.h"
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
