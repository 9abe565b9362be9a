// The part of GameFramework that needs the windows: its services, restarting and leaving. Plays begin in
// PlayStarts.cpp.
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

enum class ELeaving {
    No,
    Asked,  // the player reads what it costs
    Telling // the server hears the last word, and then the game is left
} leaving{};
std::weak_ptr<Stake> atStake; // held by who has called Hold
// From when on closing the window again is an answer, in real time: earlier, it's only a double click.
double answersFrom = 0;
int framesAsked = 0; // in which the question was shown

void IgnoreDoubleClick() {
    constexpr double kDoubleClickSeconds = 1;
    answersFrom = engine::Clock::RealTime() + kDoubleClickSeconds;
}

}

// ---- what it is made of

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
    constexpr int kFramesUntilSeen = 3; // the first ones with the question may be long
    if (leaving == ELeaving::Asked && framesAsked < kFramesUntilSeen) {
        framesAsked++;
        IgnoreDoubleClick();
    }
    states.Update();
    if (auto network = Module<WebRequestManager>::Instance()) network->Update();
}

void GameFramework::Dispose() {
    IsLoginSuccess = false;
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

// Tells the server the last word, and calls `leave` afterwards. False if there is none: the caller leaves.
bool TellFirst(const std::function<void()>& leave) {
    const auto stake = atStake.lock();
    const auto onTold = [leave] { // may be called twice: the second time does nothing
        const bool isAwaited = leaving == ELeaving::Telling;
        leaving = ELeaving::No;
        if (isAwaited) leave();
    };
    leaving = ELeaving::Telling;
    if (stake && stake->lastWord && stake->lastWord(onTold)) return true;
    leaving = ELeaving::No;
    return false;
}

void TellAndLeave(const std::function<void()>& leave) {
    if (!TellFirst(leave)) leave();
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
    const auto askAnew = [=] { // the price has changed while the player was asked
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
    const bool isDoubleClick = leaving != ELeaving::No && engine::Clock::RealTime() <= answersFrom;
    if (byPlayer && isDoubleClick) return false;
    IgnoreDoubleClick();
    if (leaving == ELeaving::Telling) return true; // who closes it again doesn't wait for the server
    isShutDown = !byPlayer;
    const bool hasAgreed = leaving == ELeaving::Asked; // closing again is an answer too
    if (hasAgreed || !byPlayer || PriceOfLeaving().empty()) return !TellFirst(QuitGame);
    AskToLeave([] { TellAndLeave(QuitGame); });
    return false;
}

void GameFramework::SignInAnew() {
    AskToLeave([] { TellAndLeave(ReloadGame); });
}

void GameFramework::ReloadWithNotice(std::string text) {
    ReloadGame();
    reloadNotice = std::move(text);
}

}
