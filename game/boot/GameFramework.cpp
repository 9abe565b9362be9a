// The part of GameFramework that needs the windows: its services, and restarting.
#include "game/core/state/GameFramework.h"

#include "game/boot/GameBoot.h"
#include "game/core/log/GameException.h"
#include "game/core/service/Module.h"
#include "game/core/state/SceneManager.h"
#include "game/data/AvatarCacher.h"
#include "game/data/GameResManager.h"
#include "game/data/managers/AntiAddictionSdkManager.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/net/WebRequestManager.h"
#include "game/simulation/TuningAssets.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/PoolManager.h"
#include "game/ui/framework/UIManager.h"

namespace game {

void GameFramework::Initialize() {
    Module<SceneManager>::Create();
    Module<GameResManager>::Create();
    Module<WebRequestManager>::Create();
    Module<MoPubAdManager>::Create();
    states.CacheState(GetString(EGameState::Initialize));
    states.CacheState(GetString(EGameState::Running));
    Tuning(); // throws when it is missing: better now than at the first throw
}

void GameFramework::Update() {
    UpdateLeaving();
    states.Update();
    if (auto network = Module<WebRequestManager>::Instance()) network->Update();
}

void GameFramework::Dispose() {
    IsLoginSuccess = false; // also without ReloadGame
    reloadNotice.clear();
    Module<WebRequestManager>::Destroy(); // first: it still notes unanswered requests for their player
    states.Dispose();
    Module<SceneManager>::Destroy();
    Module<GameResManager>::Destroy();
    Module<MoPubAdManager>::Destroy();
}

engine::TaskHandle GameFramework::RunTask(engine::Task task) {
    GameBoot* boot = GameBoot::Get();
    if (!boot) throw GameException("no task can run before the game has started");
    return StartTask(*boot, std::move(task));
}

void GameFramework::ReloadGame() {
    static bool isRestarting = false;
    if (isRestarting) return; // something that ends by it asks for it again
    isRestarting = true;
    // In this order: first what still needs the player and their windows, last the new game.
    void (*const steps[])() = {
        GameUtil::EndBattle,
        [] { PoolManager::Instance().ClearData(); },
        [] { AntiAddictionSdkManager::Instance().LogoutRs(); },
        [] { AntiAddictionSdkManager::Instance().ClearData(); },
        [] { UIManager::Instance().QuitGameUILog(); }, // only while signed in
        [] { IsLoginSuccess = false; },
        [] { UIManager::Instance().ClearAll(); },
        [] { AvatarCacher::Instance().Clear(); },
        [] {
            if (GameBoot* boot = GameBoot::Get()) boot->Reload();
        },
    };
    for (auto step : steps) engine::RunGuarded("restart", step);
    isRestarting = false;
}

void GameFramework::ReloadWithNotice(std::string text) {
    ReloadGame(); // ends the old game at once, with its notice
    reloadNotice = std::move(text);
}

}
