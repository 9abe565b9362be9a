/*
 * Sets up an online match from what MatchInfoKeeper holds: the number of rounds, and with it a
 * score keeper for each player. The lane and the battle window follow. Reconnecting is left to
 * GameRequestManager.
 */
#include "game/play/NewMatchPlay.h"

#include "game/core/service/Module.h"
#include "game/net/GameRequestManager.h"
#include "game/play/battle/BattleWindow.h"
#include "game/simulation/RegularBowlingScene.h"
#include "game/ui/framework/UIManager.h"

namespace game {

void NewMatchPlay::PrepareData() {
    totalRound = Module<MatchInfoKeeper>::Instance()->totalRound;
    // Replaces the keepers of one round from the declaration, so totals mean nothing before this.
    scores.fill(BowlingScoreKeeper(totalRound));
}

void NewMatchPlay::OnSceneLoadedSetup() {
    RegularBowlingScene::Build().Owner().name = "MatchPlay Scene Setup";
}

void NewMatchPlay::BeginPlay() {
    battleWindow = static_cast<BattleWindow*>(UIManager::Instance().ShowWindow(EWindow::Battle));
}

void NewMatchPlay::Update() {}
void NewMatchPlay::Dispose() { RegularPlay::Dispose(); }
// The player's value is the index, so it has to be 0 or 1.
int NewMatchPlay::GetTotalScore(EPlayer player) const { return scores[int(player)].totalScore(); }
bool NewMatchPlay::CommonStatusCodeHandle(EErrorCode code) {
    return code == EErrorCode::MatchResultNotFinish;
}
void NewMatchPlay::MatchPlayError(IBattleRequest*) { TryReconnect(); }
void NewMatchPlay::TryReconnect() { Module<GameRequestManager>::Instance()->Reconnect(); }

}
