#include "game/boot/GameBoot.h"

#include "engine/assets/Assets.h"
#include "engine/audio/Audio.h"
#include "engine/base/Clock.h"
#include "engine/base/Files.h"
#include "engine/base/Settings.h"
#include "engine/platform/Program.h"
#include "engine/scene/Scene.h"
#include "game/core/log/GameLog.h"
#include "game/core/providers/NativeServices.h"
#include "game/core/providers/PushService.h"
#include "game/core/service/Module.h"
#include "game/core/settings/Makers.h"
#include "game/core/settings/Preferences.h"
#include "game/core/signal/SignalMgr.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/FreeLater.h"
#include "game/core/util/LocalizeKey.h"
#include "game/core/util/Random.h"
#include "game/data/Downloads.h"
#include "game/data/managers/AntiAddictionSdkManager.h"
#include "game/data/managers/FacebookHelper.h"
#include "game/data/managers/GAHelper.h"
#include "game/makers/services/TestSocialNetwork.h"
#include "game/makers/services/TestStore.h"
#include "game/makers/services/TestVideos.h"
#include "game/net/WebRequestManager.h"
#include "game/play/battle/BattleWindow.h"
#include "game/ui/actions/IAPManager.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"

namespace game {

DEFINE_FIELDS(GameBoot, debugLog, heartLog, testVideos)
REGISTER_COMPONENT(GameBoot)

namespace {

engine::Handle<GameBoot> instance;

// Lets the device call the player back after some days away. Each start puts that off.
void PrepareRecall() {
    constexpr std::int64_t kSecondsAway = 68 * 3600;
    NativeNotification::ClearAllNotifications();
    Preferences::pushAuthorization = true; // whether or not the player allows it, which the device knows
    // The player has no name yet: signing in comes later.
    const std::string guest = engine::Format("Guest{0}", 10000 + RandomBelow(89999));
    NativeNotification::Notify({.title = LocalizeKey::Format("push_recall_title", guest),
                                .text = LocalizeKey::Get("push_recall_content"),
                                .fireTime = engine::Clock::WallSeconds() + kSecondsAway,
                                .repeatInterval = kSecondsAway});
}

}

GameBoot* GameBoot::Get() { return instance.Get(); }

const engine::FileLock& GameBoot::LockFolder() {
    if (!folder || !*folder) folder.emplace(engine::Assets::WritableFolder() / "game.lock");
    return *folder;
}

// ---- the start

void GameBoot::OnAwake() {
    instance = *this;
    ProvideTestServices();
    Makers::areShown = std::getenv("LANECREST_MAKERS") != nullptr;
    BattleWindow::offersAllEquipment = std::getenv("LANECREST_ALL_EQUIPMENT") != nullptr;
    if (LockFolder().IsTaken()) return GiveWay();
    const std::filesystem::path& data = engine::Assets::WritableFolder();
    engine::RemoveUnfinished(data);
    GameLog::SetFile(data / "log.txt");
    GameLog::filterLogType = debugLog || Makers::areShown ? ELogType::Log : ELogType::Error;
    WebRequestManager::heartLog = heartLog;
    engine::Settings::Open(data / "settings.json");
    IAPManager::Instance(); // its first call takes up unfinished purchases
    UseOwnFiles();          // until the sign-in brings those of a server
}

// Stand-ins for services that the desktop doesn't have, for makers.
void GameBoot::ProvideTestServices() {
    if (testVideos) TestVideos::Use();
    if (const char* ends = std::getenv("LANECREST_VIDEOS"); ends && !TestVideos::Use(ends))
        engine::LogError("LANECREST_VIDEOS can't be ", ends);
    if (const char* name = std::getenv("LANECREST_SOCIAL"))
        SocialNetwork::Provide(std::make_unique<TestSocialNetwork>(name));
    if (const char* ends = std::getenv("LANECREST_STORE"); ends && !TestStore::Use(ends))
        engine::LogError("LANECREST_STORE can't be ", ends);
}

// Another game uses the data folder, and can't be shown: this one writes nothing, says so, and quits.
void GameBoot::GiveWay() {
    SetEnabled(false);
    UseOwnFiles();
    UIManager::Instance().ShowCommonPopupOK("", LocalizeKey::Get("game_runs_already"), LocalizeKey::ok(),
                                            GameFramework::QuitGame, GameFramework::QuitGame);
}

void GameBoot::StartFramework() {
    framework = std::make_shared<GameFramework>();
    // A failure is logged, and the game goes on without what is missing.
    engine::RunGuarded("framework", [this] { framework->Initialize(); });
    GameFramework::gameStateManager()->PushState(GetString(EGameState::Initialize));
}

void GameBoot::OnStart() {
    engine::Scene::Persistent().Adopt(Owner());
    StartFramework(); // first, whatever the device's services may throw
    PushService& push = PushService::Instance();
    push.AskPermission([](bool accepted) {
        GameLog::Log(std::string("OnPromptForPushNotification ") + (accepted ? "True" : "False"));
    });
    if (Preferences::pushUserId.Get().empty()) GetPushUserId();
    push.ClearNotifications();
    push.PauseInAppMessages(true);
    PrepareRecall();
    GAHelper::DesignEvent("open_game");
}

void GameBoot::GetPushUserId() {
    PushService::Instance().RequestIds(engine::Guarded(
        this, [this](const std::string& id, const std::string& token) { OnIdsAvailable(id, token); }));
}

void GameBoot::OnIdsAvailable(const std::string& playerId, const std::string& pushToken) {
    constexpr int kMostAnswers = 50;
    constexpr double kSecondsBetweenTries = 0.5;
    idAnswers++;
    if (!playerId.empty()) {
        Preferences::pushUserId = playerId;
        Preferences::pushNotificationToken = pushToken;
        GameLog::Log("Push service has given its ids");
        return;
    }
    GameLog::Log("Get null push userId");
    if (idAnswers < kMostAnswers) engine::CallAfter(*this, kSecondsBetweenTries, [this] { GetPushUserId(); });
}

// ---- running, and restarts

void GameBoot::OnUpdate() {
    const std::shared_ptr<GameFramework> running = framework; // this update may restart the game
    if (running) running->Update();
    saving.Update();
}

void GameBoot::Reload() {
    EndFramework();
    UseOwnFiles();
    StartFramework();
}

void GameBoot::EndFramework() {
    if (!framework) return;
    engine::RunGuarded("framework", [this] { framework->Dispose(); });
    FreeLater(std::move(framework)); // which leaves null; the old one may be in the midst of its update
}

// ---- what the system tells

void GameBoot::OnApplicationPause(bool paused) {
    engine::PauseAudio(paused);
    if (!paused) return SignalMgr::Raise<EGameEvent::SwitchToGame>();
    engine::Settings::Save(); // a game in the background may be ended without a word
    SignalMgr::Raise<EGameEvent::SwitchToBackground>();
}

void GameBoot::OnFocus(bool focused) {
    if (auto facebook = Module<FacebookHelper>::Instance(); facebook && focused) facebook->HandleAppLink();
    PushService::Instance().PauseInAppMessages(focused); // they would cover the game
}

void GameBoot::OnQuit() {
    if (!framework) return; // another game has the folder
    AntiAddictionSdkManager::Instance().OnForceQuit();
    engine::Settings::Save(); // before anything can go wrong; plays save what they count at their end
    GameUtil::EndBattle();    // while its windows are there
}

void GameBoot::OnDestroy() {
    EndFramework();
    GameLog::SetFile({});
    folder.reset();
}

engine::Task DelayCall(float delay, std::function<void()> call) {
    co_await engine::Seconds(delay);
    if (call) call();
}

}
