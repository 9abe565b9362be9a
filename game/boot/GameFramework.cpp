#include "game/core/state/GameFramework.h"

#include "engine/base/Clock.h"
#include "game/boot/GameBoot.h"
#include "game/core/log/GameException.h"
#include "game/core/service/Module.h"
#include "game/core/state/SceneManager.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/AvatarCacher.h"
#include "game/data/GameResManager.h"
#include "game/data/managers/AntiAddictionSdkManager.h"
#include "game/data/managers/MoPubAdManager.h"
#include "game/net/WebRequestManager.h"
#include "game/play/battle/BattleWindow.h"
#include "game/play/match/NewMatchPlay.h"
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
    states.Update();
    if (auto network = Module<WebRequestManager>::Instance()) network->Update();
}

void GameFramework::Dispose() {
    IsLoginSuccess = false;
    reloadNotice.clear();
    states.Dispose();
    Module<SceneManager>::Destroy();
    Module<GameResManager>::Destroy();
    Module<WebRequestManager>::Destroy();
    Module<MoPubAdManager>::Destroy();
}

engine::TaskHandle GameFramework::RunTask(engine::Task task) {
    GameBoot* boot = GameBoot::Get();
    if (!boot) throw GameException("no task can run before the game has started");
    return StartTask(*boot, std::move(task));
}

void GameFramework::ReloadGame() {
    static bool isRestarting = false;
    if (std::exchange(isRestarting, true)) return; // something that ends has asked for it again
    void (*const steps[])() = {
        GameUtil::EndBattle, // while its windows are there
        [] { PoolManager::Instance().ClearData(); },
        [] { AntiAddictionSdkManager::Instance().LogoutRs(); },
        [] { AntiAddictionSdkManager::Instance().ClearData(); },
        [] { UIManager::Instance().QuitGameUILog(); },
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

namespace {

WindowBase* TopWindow() {
    return GameFramework::gameStateManager() ? UIManager::Instance().GetTop() : nullptr;
}

// A match has begun before its lane is there.
bool IsMatchOpen() {
    const NewMatchPlay* match = NewMatchPlay::Current();
    return match && !match->IsOver();
}

std::string WhatQuittingCosts() {
    if (IsMatchOpen()) return NewMatchPlay::Current()->IsDecided() ? "" : BattleWindow::WhatLeavingCosts();
    const WindowBase* top = TopWindow();
    return top ? top->WhatQuittingCosts() : "";
}

bool TellsBeforeQuitting(const std::function<void()>& quit) {
    if (IsMatchOpen()) return NewMatchPlay::LeavesBeforeQuitting(quit);
    WindowBase* top = TopWindow();
    return top && top->TellsBeforeQuitting(quit);
}

std::weak_ptr<void> quitAnswer; // as long as it is awaited

}

bool GameFramework::IsAskedToQuit() { return !quitAnswer.expired(); }

bool GameFramework::MayQuit() {
    constexpr double kDoubleClick = 1; // seconds
    static double closedAt = 0;
    static bool isLeaving = false; // others may still have to hear of it
    std::shared_ptr<void> isAwaited = quitAnswer.lock();
    const bool isAsked = isAwaited != nullptr;
    if (isAsked && engine::Clock::RealTime() <= closedAt + kDoubleClick) return false;
    if (isAsked && isLeaving) return true;
    if (!isAsked) isAwaited = std::make_shared<int>();
    const auto quit = [isAwaited] { QuitGame(); };
    const auto leave = [quit] {
        isLeaving = true;
        if (!TellsBeforeQuitting(quit)) quit();
    };
    const std::string cost = isAsked ? "" : WhatQuittingCosts(); // who closes it again has answered
    isLeaving = cost.empty();
    if (!cost.empty())
        UIManager::Instance().AskToLeave(cost, LocalizeKey::Get(LocalizeKey::LEAVE), leave,
                                         [] { return WhatQuittingCosts().empty(); });
    else if (!TellsBeforeQuitting(quit))
        return true;
    quitAnswer = isAwaited;
    closedAt = engine::Clock::RealTime();
    return false;
}

void GameFramework::ReloadWithNotice(std::string text) {
    ReloadGame();
    reloadNotice = std::move(text);
}

}
