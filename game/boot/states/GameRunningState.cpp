#include "game/boot/states/GameRunningState.h"

#include "common/GameConstDefine.h"
#include "engine/physics/Physics.h"
#include "game/api/BattleRequests.h"
#include "game/boot/RunningModules.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Makers.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/state/SceneManager.h"
#include "game/core/state/StateBase.h"
#include "game/data/Sync.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/managers/ActivityManager.h"
#include "game/data/managers/AntiAddictionSdkManager.h"
#include "game/data/managers/PerttyManager.h"
#include "game/net/GameRequestManager.h"
#include "game/ui/actions/IAPManager.h"
#include "game/ui/framework/UIManager.h"

namespace game {

REGISTER_STATE("GameLogic.State.GameState", GameRunningState)

void GameRunningState::OnEnter() {
    equipDisplaySceneLoading = false;
    engine::Physics::SetAutomatic(false); // throws step it by hand
    RunningModules::Create();
    chatFrames = Module<GameRequestManager>::Instance()->onMessage.Add(BattleRequests::TakeChatFrame);
    const EWindow first = Makers::choosesRoute ? EWindow::SetRoute : EWindow::Login;
    Makers::choosesRoute = false;
    UIManager::Instance().ShowWindow(first);
    AudioManager::Instance().PlayBgm(AudioEnum::HallBgm, true, 1);
    OnEnterMainLobby(); // before the sign-in, it only loads the scene
    signedIn = SignalMgr::Subscribe<EGameEvent::LoginSuccess>(this, &GameRunningState::OnLoginSuccess);
    enteredLobby =
        SignalMgr::Subscribe<EGameEvent::EnterMainLobby>(this, &GameRunningState::OnEnterMainLobby);
}

void GameRunningState::OnLoginSuccess() { IAPManager::Instance().FinishPurchases(); }

void GameRunningState::OnEnterMainLobby() {
    if (GameFramework::IsLoginSuccess) Sync::Ask();
    auto scenes = Module<SceneManager>::Instance();
    if (!scenes || scenes->equipDisplayScene || equipDisplaySceneLoading) return;
    equipDisplaySceneLoading = true;
    scenes->LoadSceneAsync(GameConstDefine::EQUIP_DISPLAY_SCENE, engine::LoadMode::Additive,
                           Guarded(this, &GameRunningState::OnEquipDisplaySceneLoaded));
}

void GameRunningState::OnEquipDisplaySceneLoaded(SceneHandle scene) {
    equipDisplaySceneLoading = false;
    auto scenes = Module<SceneManager>::Instance();
    if (!scene || !scenes) return;
    if (!IsGameState(EGameState::Running)) return scenes->UnloadScene(scene); // a play has begun meanwhile
    UseEquipDisplayScene(scene);
}

void GameRunningState::UseEquipDisplayScene(SceneHandle scene) {
    SceneManager& scenes = *Module<SceneManager>::Instance();
    scenes.SetSceneVisiable(scene, false);
    scenes.equipDisplayScene = scene;
    SignalMgr::Raise<EGameEvent::OnEquipSceneLoad>();
}

void GameRunningState::OnUpdate() {
    Module<GameRequestManager>::Instance()->Update();
    AntiAddictionSdkManager::Instance().Update();
    if (!GameFramework::IsLoginSuccess) return;
    Module<EquipDataKeeper>::Instance()->UpdatePinDuration();
    Module<PerttyManager>::Instance()->Update();
    Module<ActivityManager>::Instance()->Update();
}

// Plays do without the scene that shows balls and pins. Back in the lobby, it is loaded again.
void GameRunningState::OnOverlap(StateBase&) {
    auto scenes = Module<SceneManager>::Instance();
    if (!scenes) return;
    scenes->UnloadScene(scenes->equipDisplayScene);
    scenes->equipDisplayScene = {};
}

void GameRunningState::OnExit() {
    enteredLobby.Reset();
    signedIn.Reset();
    chatFrames.Reset();
    RunningModules::Destroy();
}

}
