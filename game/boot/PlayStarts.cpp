// The functions of GameFramework that begin a play. In each of them, MatchInfoKeeper first gets what is
// played and where; then the lane is prepared, which takes a moment, and then the play takes the place of
// the windows. PrepareScene calls back only while its play is there, so that the callbacks may refer to it.
// States wait for their play: either may come first.
#include "common/tables/GlobalConfigData.h"
#include "game/core/service/Module.h"
#include "game/core/state/GameFramework.h"
#include "game/data/EquipValues.h"
#include "game/data/GameDataHub.h"
#include "game/data/GameResManager.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/managers/BowlingChallengeManager.h"
#include "game/makers/TestDataPlay.h"
#include "game/play/BowlingChallengePlay.h"
#include "game/play/DominoBowlingPlay.h"
#include "game/play/DrunkBowlingPlay.h"
#include "game/play/SinglePlay.h"
#include "game/play/StrikeMasterPlay.h"
#include "game/play/ToturialPlay.h"
#include "game/play/match/NewMatchPlay.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/guide/Guide.h"

namespace game {

namespace {

// From the lobby. `fillMatch` gets the MatchInfoKeeper, and the balls that the player uses. Two fingers may
// ask for a play at once: the second does nothing. Unlike a match's state, those of these plays can't fail.
template <class Play, class F> void StartInLobby(EGameState state, F&& fillMatch) {
    if (!IsGameState(EGameState::Running)) return;
    fillMatch(*Module<MatchInfoKeeper>::Instance(), Module<EquipDataKeeper>::Instance()->useEquipBallList);
    Play& play = Module<Play>::Create();
    GameFramework::gameStateManager()->PushState(GetString(state));
    play.PrepareScene([&play] {
        UIManager::Instance().LoadUserOperationUI();
        UIManager::Instance().HideNormalWindow();
        play.StartPlay();
    });
}

template <class Play> void StartFunPlay(EGameState state, FunPlayType type) {
    StartInLobby<Play>(
        state, [type](MatchInfoKeeper& match, const auto& balls) { match.StartFunPlay(type, balls); });
}

// For a play with a window of its own, which takes the place of the others.
template <class Play> void PrepareWithWindow(Play& play, EWindow window) {
    play.PrepareScene([&play, window] {
        UIManager::Instance().LoadUserOperationUI();
        UIManager::Instance().ShowWindow(window);
        play.StartPlay();
    });
}

// The window that shows the opponent stays for a moment.
engine::Task DelayStartMatch(engine::Handle<NewMatchPlay> match, std::function<void()> callback) {
    UIManager::Instance().LoadUserOperationUI();
    co_await engine::Seconds(1);
    if (!match || match->end.IsOver()) co_return; // it was left meanwhile
    if (callback) callback();
    UIManager::Instance().HideNormalWindow();
    match->StartPlay();
}

void StartMatch(EGameState state, std::function<void()> callback) {
    GameFramework::gameStateManager()->PushState(GetString(state));
    NewMatchPlay* match = NewMatchPlay::Current();
    if (!match) return; // the state has failed to begin, and is logged
    match->PrepareScene([match, callback = std::move(callback)] {
        GameFramework::RunTask(DelayStartMatch(engine::Handle(*match), callback));
    });
}

void BeginTestDataPlay(bool isSignedIn) {
    MatchInfoKeeper& match = *Module<MatchInfoKeeper>::Instance();
    const EquipDataKeeper& equipment = *Module<EquipDataKeeper>::Instance();
    match.InitializeTestPlay(isSignedIn ? equipment.useEquipBallList
                                        : std::vector{equipment.testModel.Ball()});
    TestDataPlay& play = Module<TestDataPlay>::Create();
    play.isSignedIn = isSignedIn;
    GameFramework::gameStateManager()->PushState(GetString(EGameState::TestDataPlay));
    PrepareWithWindow(play, EWindow::TestDataPlay);
}

// In place of signing in, since no server is needed. Signing in ends when its window is hidden.
engine::Task LoadTestDataPlay() {
    UIManager::Instance().CloseAllPopupWindow(); // such as the one that says why signing in has failed
    UIManager::Instance().HideNormalWindow();
    co_await ReleaseInBackground(); // files of another version, from which the tables might come
    co_await ReadTablesAhead();
    if (!IsGameState(EGameState::Running)) co_return;
    if (Module<GameDataHub>::Instance()->LoadGameData(int(ETagType::DefaultTag)))
        BeginTestDataPlay(false);
    else
        GameFramework::ReloadGame();
}

// The player has had the lessons, but closed the game before choosing a nation, which ends the tutorial.
void GoOnAfterLessons(ToturialPlay::EDone done) {
    GuideManager::guideTutorialStage = done >= ToturialPlay::EDone::Gift
                                           ? GuideManager::GUIDE_TUTORIAL_PVP
                                           : GuideManager::GUIDE_TUTORIAL_CLICK_BALL;
    const bool hasNation = done >= ToturialPlay::EDone::Nation;
    if (!hasNation && UIManager::Instance().ShowPopupWindow(EWindow::ChooseNation))
        ToturialPlay::AskQuest();
    else
        GameFramework::FinishTutorial();
}

}

// A second call throws, as the state is on top by then.
void GameFramework::StartChallenge(std::function<void()> callback) {
    StartMatch(EGameState::MatchPlay, std::move(callback));
}

void GameFramework::StartMatchPlay() {
    if (IsGameState(EGameState::Running)) StartMatch(EGameState::HttpMatchPlay, {});
}

void GameFramework::StartSinglePlay(int levelId) {
    StartInLobby<SinglePlay>(EGameState::SinglePlay, [levelId](MatchInfoKeeper& match, const auto& balls) {
        match.InitialzieSingleLevel(levelId, balls);
    });
}

void GameFramework::StartDrunkBowling() {
    StartFunPlay<DrunkBowlingPlay>(EGameState::DrunkBowling, FunPlayType::drunkBowling);
}

void GameFramework::StartDominoBowling() {
    StartFunPlay<DominoBowlingPlay>(EGameState::DominoBowling, FunPlayType::dominoBowling);
}

void GameFramework::StartStrikeMaster() {
    StartFunPlay<StrikeMasterPlay>(EGameState::StrikeMaster, FunPlayType::strikeMaster);
}

void GameFramework::StartBowlingChallenge(const DailyChallengeCfg& config) {
    StartInLobby<BowlingChallengePlay>(
        EGameState::BowlingChallenge, [&config](MatchInfoKeeper& match, const auto&) {
            std::vector<EquipItem> balls;
            for (const BallBase& ball : config.ballList)
                if (const auto* row = FindRow<EquipmentData>(ball.id))
                    balls.push_back(InitEquipItemFromConfig(ball.level, *row));
            const PinSolution& pins = Module<BowlingChallengeManager>::Instance()->GetNewShape();
            match.StartBowlingChallengeActivity(int(pins.datas.size()), config.scene, balls);
        });
}

void GameFramework::StartTestDataPlay() {
    if (!IsGameState(EGameState::Running)) return;
    const WindowBase* top = UIManager::Instance().GetTop();
    const bool isSigningIn =
        top && (top->WindowId() == EWindow::Login || top->WindowId() == EWindow::SetRoute);
    if (IsLoginSuccess && !isSigningIn)
        BeginTestDataPlay(true);
    else
        RunTask(LoadTestDataPlay());
}

void GameFramework::StartTutorial() {
    constexpr int kPins = 10;
    gameStateManager()->PushState(GetString(EGameState::Toturial)); // also where no lesson is left to play
    const ToturialPlay::EDone done = ToturialPlay::Done();
    if (done != ToturialPlay::EDone::Nothing) return GoOnAfterLessons(done);
    Module<MatchInfoKeeper>::Instance()->InitializeTutorial(
        kPins, RowOf<GlobalConfigData>(0).tutorialSceneId,
        Module<EquipDataKeeper>::Instance()->useEquipBallList);
    PrepareWithWindow(Module<ToturialPlay>::Create(), EWindow::Toturial);
}

void GameFramework::FinishTutorial() {
    ToturialPlay::NoteDone(ToturialPlay::EDone::Nation);
    UIManager::Instance().BackToMainPage();
}

}
