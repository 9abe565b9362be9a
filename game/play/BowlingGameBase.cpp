#include "game/play/BowlingGameBase.h"

#include "game/core/audio/AudioManager.h"
#include "game/core/log/GameException.h"
#include "game/core/service/Module.h"
#include "game/core/state/GameFramework.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/keepers/MatchInfoKeeper.h"
#include "game/simulation/Models.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"

namespace game {

namespace {
SceneManager& Scenes() { return *Module<SceneManager>::Instance(); }

// The play owns this task, so that it is always there.
engine::Task TellOfLongLoading(const BowlingGameBase& play) {
    constexpr double kPatienceSeconds = 4;
    co_await engine::RealSeconds(kPatienceSeconds);
    if (play.sceneReady) co_return;
    const auto waiting = UIManager::Instance().ShowLoading(0);
    co_await engine::Until([&play] { return play.sceneReady; });
}
}

void BowlingGameBase::PrepareScene(std::function<void()> onReady) {
    UIManager& ui = UIManager::Instance();
    start = ui.GetTop();
    quiet = ui.KeepQuiet();
    opening = ui.PrepareStage();
    if (!engine::RunGuarded("play", [this] { PrepareData(); })) return LeaveWithoutLane();
    sceneReadyHandler = std::move(onReady);
    StartTask(*this, TellOfLongLoading(*this));
    LoadLane(Match().battleSceneName);
}

void BowlingGameBase::ChangeLane(const std::string& name, std::function<void()> onReady) {
    Scenes().UnloadScene(std::exchange(bowlingScene, {}));
    sceneReadyHandler = std::move(onReady);
    LoadLane(name);
}

void BowlingGameBase::LoadLane(const std::string& name) {
    sceneReady = false;
    const std::string hall = HallScene(name);
    if (SceneHandle loaded = Scenes().GetLoadedScene(hall)) {
        Scenes().SetSceneVisiable(loaded, true);
        return OnSceneLoaded(loaded);
    }
    const auto onLoaded = [play = engine::Handle(*this)](SceneHandle scene) {
        if (play)
            play->OnSceneLoaded(scene);
        else
            engine::Scene::Unload(scene); // the play has ended meanwhile
    };
    Scenes().LoadSceneAsync(hall, engine::LoadMode::Additive, onLoaded);
}

void BowlingGameBase::OnSceneLoaded(SceneHandle scene) {
    const bool isSetUp = scene && engine::RunGuarded("lane", [&] { SetUpLane(scene); });
    if (!isSetUp) LeaveWithoutLane(); // the log says why
}

void BowlingGameBase::SetUpLane(SceneHandle scene) {
    Scenes().SetActiveScene(scene);
    bowlingScene = scene;
    OnSceneLoadedSetup();
    lane = Scenes().ConvertScene<RegularBowlingScene>(scene);
    if (!lane) throw GameException("Scene[" + scene->name + "] is missing BowlingSceneBase component!");
    const auto onReady = [this] {
        sceneReady = true;
        if (sceneReadyHandler) sceneReadyHandler();
    };
    lane->Initialize(DescribeLane(), Guarded(this, onReady),
                     Guarded(this, &BowlingGameBase::LeaveWithoutLane));
}

LaneSetup BowlingGameBase::DescribeLane() const {
    LaneSetup setup = LaneSetup::Of(Match().sceneConfig);
    setup.pinCount = Match().pinCount;
    return setup;
}

RegularBowlingScene& BowlingGameBase::Lane() const { return *lane; }

void BowlingGameBase::LeaveWithoutLane() {
    OnLaneFailed();
    UIManager::Instance().ShowTip(LocalizeKey::Get("lane_load_failed"));
}

void BowlingGameBase::StartPlay() {
    UIManager::Instance().ClearStage();
    const auto begin = [this] {
        BeginPlay();
        opening.reset();
    };
    lane->EnterCinematic(Guarded(this, begin), Guarded(this, &BowlingGameBase::LeaveWithoutLane));
    if (const auto& config = Match().sceneConfig)
        AudioManager::Instance().PlayBgm(AudioEnum(config->bgm), true, 1);
}

void BowlingGameBase::HideScene() { Scenes().SetSceneVisiable(bowlingScene, false); }

void BowlingGameBase::ReturnToStart() {
    opening.reset();
    EWindow before = start ? start->WindowId() : EWindow::MainPage;
    if (before == EWindow::Login) before = EWindow::MainPage; // there is no way back to signing in
    GameFramework::gameStateManager()->PopToState(GetString(EGameState::Running));
    UIManager::Instance().ShowWindow(before);
}

void BowlingGameBase::Dispose() {
    quiet.reset();
    opening.reset();
    if (lane) StopTasksOf(*lane); // which stays until the frame has ended
    Scenes().UnloadScene(bowlingScene);
    AudioManager::Instance().PlayBgm(AudioEnum::HallBgm, true, 1);
}

}
