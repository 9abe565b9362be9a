/*
 * Plays one level on top of SoloPlay's rounds: it adds the obstacles, shows the scores in the
 * battle window and compares the total with the level's goal. The level is looked up once the lane
 * is loaded, and BeginPlay, rounds and results all read it. A lost level shows its result at once,
 * while a won one waits for the server's reward. Until the server has the win, `stake` holds a
 * last word that sends it if the game is about to close.
 */
#include "game/play/SinglePlay.h"

#include "common/tables/LevelConfig.h"
#include "game/api/LevelRoutes.h"
#include "game/core/state/GameFramework.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/EquipDataKeeper.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/data/managers/GAHelper.h"
#include "game/play/battle/BattleWindow.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/OwedResult.h"
#include "game/ui/framework/UIManager.h"
#include "game/ui/openings/SingleLevelWindowData.h"

namespace game {

LaneSetup SinglePlay::DescribeLane() const {
    LaneSetup setup = SoloPlay::DescribeLane();
    setup.hasObstacles = true;
    return setup;
}

void SinglePlay::OnSceneLoadedSetup() {
    SoloPlay::OnSceneLoadedSetup();
    level = Tables().GetLevelConfig(Match().singleLevelId); // Match() has found it
    RegularBowlingScene::Instance()->RoundObstacleSetup(*level, 1);
    // Tells PrepareRound to leave round 1 alone, once. After ReTry the flag is down, and the
    // obstacles of round 1 are set up again.
    isFirstRoundSetUp = true;
}

void SinglePlay::BeginPlay() {
    battleWindow = static_cast<BattleWindow*>(UIManager::Instance().ShowWindow(EWindow::Battle));
    Reset();
    NewRound();
    GAHelper::StartSingleLevel(level->levelID);
}

void SinglePlay::Reset() {
    // False means that there is nothing to send. Otherwise `then` is called later, whether the win
    // has been sent or given up.
    const auto sendWin = [this](const PopupHandler& then) {
        if (!HasWon()) return false;
        SendWin([then](auto&) { then(); }, then);
        return true;
    };
    stake = GameFramework::Hold({.lastWord = sendWin});
    battleWindow->ClearScorePanel();
    ShowGoal();
    SoloPlay::Reset();
}

void SinglePlay::PrepareRound() {
    if (!isFirstRoundSetUp) Lane().RoundObstacleSetup(*level, currentRound);
    isFirstRoundSetUp = false;
    battleWindow->ShowRound(currentRound);
}

void SinglePlay::OnRackFull() { battleWindow->ShowPinPreview(0); }

void SinglePlay::ReTry() {
    // Has to come before Reset, which shows the total but leaves the scores as they are.
    scores.ClearScore();
    Match().ResetBallQueue(Equipment().useEquipBallList);
    Reset();
    NewRound();
}

// After the level is lost: the play is at rest. The window, opened anew, notes the other rounds once more.
void SinglePlay::ReplayLastRound() {
    scores.ClearLastRound();
    battleWindow->ClearLastRound(scores);
    UIManager::Instance().ShowWindow(EWindow::Battle,
                                     ShowOption::Data(BattleWindowData{.localScoreKeeper = &scores}));
    // NewRound counts up first: of 10 rounds, 9 is set here and round 10 is played.
    currentRound = totalRound - 1;
    NewRound();
}

void SinglePlay::ShowGoal() { battleWindow->SetSingleScore(scores.totalScore(), level->completeScore); }

void SinglePlay::CheckThrowResult() {
    // Goes first, because it fills the mask and the scores that the window is given below.
    SoloPlay::CheckThrowResult();
    battleWindow->ShowThrowScore(currenPlayer, currentRound, currentThrow, scores, false);
    battleWindow->ShowHitPinPreview(fallenPins);
    ShowGoal();
}

void SinglePlay::ShowVelocity(float kmh, float ratio) { battleWindow->ShowVelocityBoard(kmh, ratio); }
void SinglePlay::ShowChangeEquip() { battleWindow->ShowChangeEquipButton(); }
void SinglePlay::HideChangeEquip() { battleWindow->HideChangeEquipButton(); }

void SinglePlay::PlayFinish() {
    GameLog::Log("Single play finish");
    if (HasWon()) return UploadResult();
    const int total = scores.totalScore(); // a level that is lost: nobody waits for the server
    UIManager::Instance().ShowWindow(EWindow::SingleLevelResult,
                                     ShowOption::Data(SingleLevelResultWindowData{level->levelID, total}));
    NetworkManager::PassLevelRequest(level->levelID, false, total, {});
}

// Before the lane is loaded there is no level, and so no win.
bool SinglePlay::HasWon() const { return level && scores.totalScore() >= level->completeScore; }

// Takes the place of EndThrowLogic, which would go on to another throw if the round isn't
// finished. The flag is cleared so that the next update doesn't end the same throw again, and
// finish the play twice.
void SinglePlay::EndWon() {
    isCurrentThrowEnd = false;
    throwStates.PopAllState();
    PlayFinish();
}

void SinglePlay::UploadResult() {
    const auto showReward = [this](const std::optional<RewardItem>& reward) {
        // Dropped only now that the server has answered; until then, closing the game still sends
        // the win.
        stake.reset();
        UIManager::Instance().ShowWindow(
            EWindow::SingleLevelResult,
            ShowOption::Data(SingleLevelResultWindowData{level->levelID, scores.totalScore(), reward}));
    };
    SendWin(showReward, [] { UIManager::Instance().BackToMainPage(); });
    // Doesn't wait for the reply, so it is reported even if the player gives up sending.
    GAHelper::CompleteSingleLevel(level->levelID);
}

void SinglePlay::SendWin(std::function<void(const std::optional<RewardItem>&)> sent, PopupHandler givenUp) {
    // Holds a handle in place of a bare pointer, so that it can tell when the play is gone. `send`
    // uses `this` and relies on being called only while this is true.
    const auto listens = [play = engine::Handle<SinglePlay>(this)] { return bool(play); };
    auto send = [this](auto reply) { // only while it listens
        return NetworkManager::PassLevelRequest(level->levelID, true, scores.totalScore(), reply);
    };
    SendWithRetry(listens, send, std::move(sent), OwedResult(std::move(givenUp)));
}

}
