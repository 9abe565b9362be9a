#include "game/boot/OfflineStart.h"

#include "common/GameConstDefine.h"
#include "engine/platform/Program.h"
#include "game/api/LevelStandIn.h"
#include "game/boot/RunningModules.h"
#include "game/boot/SampleState.h"
#include "game/core/service/Module.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/state/SceneManager.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/ui/framework/UIManager.h"

namespace game {

namespace {

constexpr int kLoadoutSize = 6;

EquipItem Own(int id) {
    const auto* config = FindRow<EquipmentData>(id);
    if (!config) throw engine::Fault(engine::Concat("A new player's ball or pins ", id, " don't exist"));
    return {.uuid = std::to_string(id),
            .id = id,
            .level = config->baseLevel,
            .remainDuration = -1,
            .quality = int(config->equipQuality)};
}

void FillKeepers() {
    const GameDataHub& hub = *Module<GameDataHub>::Instance();
    std::vector<EquipItem> owned;
    std::vector<std::string> loadout;
    for (int id : hub.GlobalConfig()->initBallId) {
        owned.push_back(Own(id));
        if (int(loadout.size()) < kLoadoutSize) loadout.push_back(owned.back().uuid);
    }
    owned.push_back(Own(hub.GlobalConfig()->initPinId.at(0)));
    auto& equipment = *Module<EquipDataKeeper>::Instance();
    equipment.UpdateEquipmentInfo(std::move(loadout), owned.back().uuid);
    equipment.UpdateEquipmentList(owned);
}

// False, and logged, when the tables in use are damaged or lack what a new player needs.
bool LoadTables() {
    GameDataHub& hub = *Module<GameDataHub>::Instance();
    if (!hub.LoadGameData(0) || !hub.GlobalConfig()) return false;
    return engine::RunGuarded("tables", [] {
        FillKeepers();
        Module<MatchInfoKeeper>::Instance()->InitialzieSingleLevel(
            0, Module<EquipDataKeeper>::Instance()->useEquipBallList);
    });
}

// False when even the tables that came with the game are of no use.
bool LoadPlayer() {
    auto& resources = *Module<GameResManager>::Instance();
    resources.ReleaseResourceToDisk();
    if (LoadTables()) return true;
    resources.ReleaseResourceToDisk(GameResManager::EKeep::Nothing);
    return LoadTables();
}

engine::Task EnterGame() {
    co_await engine::Until([] { return IsGameState(EGameState::Running); });
    while (LoadPlayer()) {
        LevelStandIn::LoadProgress();
        GameFramework::IsLoginSuccess = true;
        UIManager::Instance().BackToMainPage();
        // And again after a restart.
        co_await engine::Until(
            [] { return !GameFramework::IsLoginSuccess && IsGameState(EGameState::Running); });
    }
    engine::FailProgram("The game's files are damaged. Install it again.");
}

}

SampleGame::SampleGame() {
    Module<SceneManager>::Create();
    Module<GameResManager>::Create();
    RunningModules::Create();
    if (!LoadPlayer()) return;
    Module<SceneManager>::Instance()->LoadSceneAsync(
        GameConstDefine::EQUIP_DISPLAY_SCENE, engine::LoadMode::Additive, [](SceneHandle scene) {
            Module<SceneManager>::Instance()->SetSceneVisiable(scene, false);
            Module<SceneManager>::Instance()->equipDisplayScene = scene;
            SignalMgr::Raise<EGameEvent::OnEquipSceneLoad>();
        });
    FillSampleState();
    Module<MatchInfoKeeper>::Instance()->InitialzieSingleLevel(
        0, Module<EquipDataKeeper>::Instance()->useEquipBallList);
}

SampleGame::~SampleGame() {
    RunningModules::Destroy();
    Module<GameResManager>::Destroy();
    Module<SceneManager>::Destroy();
}

void StartOffline() { GameFramework::RunTask(EnterGame()); }

}
