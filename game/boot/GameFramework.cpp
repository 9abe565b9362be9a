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
#include "game/simulation/TuningAssets.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/PoolManager.h"
#include "game/ui/framework/UIManager.h"

namespace game {

namespace {

enum class ELeaving { No, Asked, Telling } leaving{};
std::weak_ptr<Stake> atStake; // the latest
double closedAt = 0;          // the window, or when the question about it was in sight
int framesAsked = 0;

}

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
    constexpr int kUntilSeen = 3; // frames, of which the first ones may be long
    if (leaving == ELeaving::Asked && framesAsked++ < kUntilSeen) closedAt = engine::Clock::RealTime();
    states.Update();
    if (auto network = Module<WebRequestManager>::Instance()) network->Update();
}

void GameFramework::Dispose() {
    IsLoginSuccess = false;
    reloadNotice.clear();
    Module<WebRequestManager>::Destroy(); // it notes whose answers are still on their way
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

// ---- leaving

namespace {

// False: the server has nothing to hear. Else `leave` follows by itself.
bool TellFirst(const std::function<void()>& leave) {
    const auto stake = atStake.lock();
    const auto once = [leave] {
        if (std::exchange(leaving, ELeaving::No) == ELeaving::Telling) leave();
    };
    leaving = ELeaving::Telling;
    if (stake && stake->lastWord && stake->lastWord(once)) return true;
    leaving = ELeaving::No;
    return false;
}

}

std::shared_ptr<void> GameFramework::Hold(Stake stake) {
    const auto held = std::make_shared<Stake>(std::move(stake));
    atStake = held;
    return held;
}

std::string GameFramework::PriceOfLeaving() {
    const auto stake = atStake.lock();
    return stake && stake->price ? stake->price() : "";
}

void GameFramework::AskToLeave(std::function<void()> leave) {
    const std::string price = PriceOfLeaving();
    if (price.empty()) return leave();
    leaving = ELeaving::Asked;
    framesAsked = 0;
    const auto stay = [] { leaving = ELeaving::No; };
    const auto agree = [=] {
        stay();
        leave();
    };
    const auto askAnew = [=] { // the price has changed
        stay();
        if (!PriceOfLeaving().empty()) AskToLeave(leave);
    };
    UIManager::Instance().ShowMessage({.isFinal = true,
                                       .comesFirst = true,
                                       .isNoMain = true,
                                       .content = price,
                                       .okString = LocalizeKey::Get(LocalizeKey::LEAVE),
                                       .noString = LocalizeKey::Get("battle_keep_playing"),
                                       .okHandler = agree,
                                       .noHandler = stay,
                                       .isOver = [price] { return PriceOfLeaving() != price; },
                                       .overHandler = askAnew});
}

bool GameFramework::MayQuit(bool byPlayer) {
    constexpr double kDoubleClick = 1; // seconds
    const double now = engine::Clock::RealTime();
    if (byPlayer && leaving != ELeaving::No && now <= closedAt + kDoubleClick) return false;
    closedAt = now;
    if (leaving == ELeaving::Telling) return true;
    isShutDown = !byPlayer;
    if (leaving == ELeaving::Asked || !byPlayer || PriceOfLeaving().empty()) return !TellFirst(QuitGame);
    AskToLeave([] {
        if (!TellFirst(QuitGame)) QuitGame();
    });
    return false;
}

void GameFramework::SignInAnew() {
    AskToLeave([] {
        if (!TellFirst(ReloadGame)) ReloadGame();
    });
}

void GameFramework::ReloadWithNotice(std::string text) {
    ReloadGame();
    reloadNotice = std::move(text);
}

}
