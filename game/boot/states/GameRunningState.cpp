#include "game/boot/states/GameRunningState.h"

#include "common/GameConstDefine.h"
#include "engine/physics/Physics.h"
#include "game/core/audio/AudioManager.h"
#include "game/core/providers/FacebookHelper.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/state/SceneManager.h"
#include "game/core/state/StateBase.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/AchievementDataKeeper.h"
#include "game/data/keepers/BonusWheelDataKeeper.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/FriendDataKeeper.h"
#include "game/data/keepers/FunPlayDataKeeper.h"
#include "game/data/keepers/MailDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/RankDataKeeper.h"
#include "game/data/keepers/ShopDataKeeper.h"
#include "game/data/keepers/TournamentDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/keepers/WheelDataKeeper.h"
#include "game/data/managers/ActivityManager.h"
#include "game/data/managers/ClubManager.h"
#include "game/data/managers/FragmentManager.h"
#include "game/data/managers/GiftBagManager.h"
#include "game/data/managers/InviteManager.h"
#include "game/data/managers/PerttyManager.h"
#include "game/data/managers/TokenManager.h"
#include "game/net/GameRequestManager.h"
#include "game/ui/framework/UIManager.h"

namespace game {

REGISTER_STATE("GameLogic.State.GameState", GameRunningState)

namespace {

// Created and destroyed in this order; listeners of a signal are called in it too.
template <class... T> struct ModuleList {
    static void Create() { (Module<T>::Create(), ...); }
    static void Destroy() { (Module<T>::Destroy(), ...); }
};
using Modules = ModuleList<UserInfoKeeper, MailDataKeeper, RankDataKeeper, EquipDataKeeper,
                           BonusWheelDataKeeper, GameDataHub, ShopDataKeeper, MatchInfoKeeper,
                           WheelDataKeeper, AchievementDataKeeper, TournamentDataKeeper, FunPlayDataKeeper,
                           FacebookHelper, FriendDataKeeper, FragmentManager, TokenManager, InviteManager,
                           ClubManager, GiftBagManager, PerttyManager, ActivityManager, GameRequestManager>;

}

void GameRunningState::OnEnter() {
    equipDisplaySceneLoading = false;
    engine::Physics::SetAutomatic(false); // throws step it by hand
    Modules::Create();
    UIManager::Instance().ShowWindow(EWindow::Login);
    AudioManager::Instance().PlayBgm(AudioEnum::HallBgm, true, 1);
    OnEnterMainLobby();
    enteredLobby =
        SignalMgr::Subscribe<EGameEvent::EnterMainLobby>(this, &GameRunningState::OnEnterMainLobby);
}

void GameRunningState::OnEnterMainLobby() {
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
    scenes->SetSceneVisiable(scene, false);
    scenes->equipDisplayScene = scene;
    SignalMgr::Raise<EGameEvent::OnEquipSceneLoad>();
}

void GameRunningState::OnUpdate() {
    Module<GameRequestManager>::Instance()->Update();
    if (!GameFramework::IsLoginSuccess) return;
    Module<PerttyManager>::Instance()->Update();
    Module<ActivityManager>::Instance()->Update();
}

void GameRunningState::OnOverlap(StateBase&) {
    if (auto scenes = Module<SceneManager>::Instance())
        scenes->UnloadScene(std::exchange(scenes->equipDisplayScene, {}));
}

void GameRunningState::OnExit() {
    enteredLobby.Reset();
    Modules::Destroy();
}

}
