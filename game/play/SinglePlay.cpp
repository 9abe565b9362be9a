#include "game/play/SinglePlay.h"

#include "game/api/LevelRoutes.h"
#include "game/core/providers/Reports.h"
#include "game/core/service/Module.h"
#include "game/core/util/LocalizeKey.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/play/battle/BattleTipUI.h"
#include "game/play/battle/BattleWindow.h"
#include "game/play/battle/BowlingOperationUI.h"
#include "game/play/throwing/BowlingMovementState.h"
#include "game/play/throwing/EBowlingPlayState.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/GameUtil.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/SingleLevelWindowData.h"

namespace game {

namespace {
MatchInfoKeeper& Keeper() { return *Module<MatchInfoKeeper>::Instance(); }
EquipDataKeeper& Equipment() { return *Module<EquipDataKeeper>::Instance(); }
}

SinglePlay::SinglePlay() { throwStates.statesRoot = kThrowStates; }

void SinglePlay::Dispose() {
    throwStates.Dispose();
    RegularPlay::Dispose();
}

void SinglePlay::PrepareData() {
    totalRound = Keeper().totalRound;
    scores = BowlingScoreKeeper(totalRound);
}

LaneSetup SinglePlay::DescribeLane() const {
    LaneSetup setup = RegularPlay::DescribeLane();
    setup.startOffset = 0;
    return setup;
}

void SinglePlay::OnSceneLoadedSetup() {
    RegularBowlingScene::Build().Owner().name = "SinglePlay Scene Setup";
    Keeper().selfPlayer = MatchInfoKeeper::LocalPlayer();
    Keeper().opponent.reset();
}

void SinglePlay::BeginPlay() {
    battleWindow = static_cast<BattleWindow*>(UIManager::Instance().ShowWindow(EWindow::Battle));
    level = Module<GameDataHub>::Instance()->GetLevelConfig(Keeper().singleLevelId);
    Reset();
    NewRound();
    GAHelper::StartSingleLevel(level->levelID);
}

void SinglePlay::Update() {
    if (paused) return;
    throwStates.Update();
    if (isCurrentThrowEnd) EndThrowLogic();
}

void SinglePlay::SetPaused(bool pause) {
    paused = Lane().paused = pause;
    PausePhysics(pause);
    Lane().PauseObstacles(pause);
    if (auto* moving = dynamic_cast<BowlingMovementState*>(throwStates.CurrentState()))
        moving->SetPaused(pause);
    BowlingOperationUI* gesture = BowlingOperationUI::Current();
    if (!gesture || throwStates.CurrentStateName() != GetString(EBowlingPlayState::SingleLocalPrepare))
        return;
    if (!pause) return gesture->Enable();
    gesture->Disable();
    Lane().HideBallArcLine();
}

void SinglePlay::Pause() { SetPaused(true); }
void SinglePlay::Resume() { SetPaused(false); }

// ---- rounds and throws

void SinglePlay::Reset() {
    paused = Lane().paused = false;
    PausePhysics(false);
    if (battleWindow) {
        battleWindow->ClearScorePanel();
        ShowGoal();
    }
    isCurrentThrowEnd = false;
    throwStates.PopAllState();
    currenPlayer = EPlayer::LocalPlayer;
    currentRound = 0;
}

void SinglePlay::NewRound() {
    currentRound++;
    currentThrow = 0;
    Lane().RoundObstacleSetup(*level, currentRound);
    Lane().RoundSetup(currenPlayer);
    Tips().YourTurn(currentRound);
    if (battleWindow) {
        battleWindow->ShowRound(currentRound);
        battleWindow->ShowPinPreview(0);
    }
    NewThrow();
}

void SinglePlay::NewThrow() {
    RunPhysics(false);
    currentThrow++;
    ResetPins(scores);
    GameLog::Log(engine::Concat("New throw [", currentRound, "/", currentThrow, "]"));
    Lane().Balls().ResetBall();
    Lane().GobackToPrepareCamera(EPlayer::LocalPlayer);
    throwStates.PushState(GetString(EBowlingPlayState::ChooseBall));
}

void SinglePlay::EndThrowLogic() {
    isCurrentThrowEnd = false;
    throwStates.PopState();
    if (!scores.IsRoundFinish(currentRound))
        NewThrow();
    else if (currentRound == totalRound || scores.totalScore() >= level->completeScore)
        PlayFinish();
    else
        NewRound();
}

void SinglePlay::ReTry() {
    scores.ClearScore();
    Keeper().ResetBallQueue(Equipment().useEquipBallList);
    Reset();
    NewRound();
}

void SinglePlay::ReplayLastRound() {
    scores.ClearLastRound();
    battleWindow->ClearLastRound(scores);
    UIManager::Instance().ShowWindow(EWindow::Battle, ShowOption::Data(BattleWindowData{&scores, nullptr}));
    currentRound = totalRound - 1;
    NewRound(); // which the window shows
}

// ---- what the player sees

void SinglePlay::ShowGoal() { battleWindow->SetSingleScore(scores.totalScore(), level->completeScore); }

void SinglePlay::CheckThrowResult() {
    RegularPlay::CheckThrowResult();
    const int knocked = GameUtil::GetScore(fallenPins);
    const ERoundStatus status = scores.SetScoreMask(currentRound, currentThrow, fallenPins);
    if (battleWindow) {
        battleWindow->ShowThrowScore(currenPlayer, currentRound, currentThrow, scores, false);
        battleWindow->ShowHitPinPreview(fallenPins);
        ShowGoal();
    }
    Tips().ThrowResult(status, knocked);
}

void SinglePlay::ShowVelocity(float kmh, float ratio) {
    if (battleWindow) battleWindow->ShowVelocityBoard(kmh, ratio);
}
void SinglePlay::ShowChangeEquip() {
    if (battleWindow) battleWindow->ShowChangeEquipButton();
}
void SinglePlay::HideChangeEquip() {
    if (battleWindow) battleWindow->HideChangeEquipButton();
}

// ---- the end

void SinglePlay::PlayFinish() {
    GameLog::Log("Single play finish");
    const int total = scores.totalScore();
    if (total >= level->completeScore) return UploadResult();
    UIManager::Instance().ShowWindow(EWindow::SingleLevelResult,
                                     ShowOption::Data(SingleLevelResultWindowData{level->levelID, total}));
    NetworkManager::PassLevelRequest(level->levelID, false, total, {});
}

void SinglePlay::UploadResult() {
    auto send = [this](auto reply) {
        return NetworkManager::PassLevelRequest(level->levelID, true, scores.totalScore(), reply);
    };
    auto show = [this](const std::optional<RewardItem>& reward) {
        UIManager::Instance().ShowWindow(
            EWindow::SingleLevelResult,
            ShowOption::Data(SingleLevelResultWindowData{level->levelID, scores.totalScore(), reward}));
    };
    SendWithRetry([play = engine::Handle<SinglePlay>(this)] { return bool(play); }, send, show,
                  {.question = LocalizeKey::uploadResultFailedRetry(),
                   .no = LocalizeKey::no(),
                   .noHandler = GameUtil::LeaveBattleToMainPage});
    GAHelper::CompleteSingleLevel(level->levelID);
}

}
