#include "game/play/battle/ActivityBattle.h"

#include "common/rules/ScoreKeeper.h"
#include "engine/scene/Layout.h"
#include "engine/tween/Tween.h"
#include "game/core/state/GameFramework.h"
#include "game/data/GameDataHub.h"
#include "game/data/keepers/UserInfoKeeper.h"
#include "game/play/ActivityPlay.h"
#include "game/ui/framework/PlayerName.h"
#include "game/ui/framework/transition/Restart.h"
#include "game/ui/framework/widgets/Wording.h"

using namespace engine;

namespace game {

REGISTER_WINDOW(ActivityBattle, ActivityBattle, Page, "ActivityBattle", "单机玩法战斗界面")

ActivityBattleData ActivityBattle::Sample() {
    return {.mode = FunPlayType::BowlingChallenge, .pins = &Tables().GetAllData<PinSolution>().at(0)};
}

void ActivityBattle::OnEnterBegin(const std::any& data) {
    signals.Clear(); // the window may be shown again without having left
    if (auto* given = OpenedWith<ActivityBattleData>(data)) ShowMode(*given);
    signals.Add<EGameEvent::ChooseBallEnter>(this, &Self::OnChooseBall);
    signals.Add<EGameEvent::ChooseBallConfirm>(this, &Self::OnBallChosen);
    pausePanel->Owner().SetActive(false);
    velocityBoard->Owner().SetActive(false);
    Restart(*tip);
}

void ActivityBattle::ShowMode(const ActivityBattleData& shown) {
    play = shown.play;
    curtain->SetAlpha(0);
    ApplyStyle(Owner(), "hud-none"); // hides the parts of the mode before
    const PlayerInfo player = Player().GetPlayerInfo();
    switch (shown.mode) {
    case FunPlayType::drunkBowling:
        ApplyStyle(Owner(), "hud-drunk");
        scores->SetupPanel(shown.rounds, UIRoundPanel::Card::Named);
        scores->Row(EPlayer::LocalPlayer).SetPlayer(player);
        signals.Add<EGameEvent::PlayerRoundEnter>(this, &Self::OnPlayerRoundEnter);
        signals.Add<EGameEvent::CheckThrowScore>(this, &Self::OnCheckThrowScore);
        break;
    case FunPlayType::dominoBowling:
        ApplyStyle(Owner(), "hud-domino");
        SetDominoScore(shown.rounds, 0);
        break;
    case FunPlayType::strikeMaster:
        ApplyStyle(Owner(), "hud-strikes");
        SetStrikeMasterScore(0);
        break;
    case FunPlayType::BowlingChallenge:
        ApplyStyle(Owner(), "hud-challenge");
        if (shown.pins) pins->SetPointsPos(*shown.pins);
        ShowPinPreview(0);
        break;
    }
    ShowAvatar(player, *avatar);
    Wording::Say(*name, [player] { return PlayerName(player); });
}

void ActivityBattle::ShowThrowScore(const BowlingScoreKeeper& score, int round, int throwIndex) {
    UIScoreRow& row = scores->Row(EPlayer::LocalPlayer);
    row.SetThrow(round, throwIndex, score);
    row.SetRounds(score, round);
    row.SetTotal(score.totalScore(), 1);
    row.SetMax(score.GetMaxReachableScore());
}

void ActivityBattle::SetDominoScore(int left, int pinsDown) {
    roundsLeft->SetText(std::to_string(left));
    number->SetText(std::to_string(pinsDown));
}

void ActivityBattle::SetStrikeMasterScore(int strikes) { number->SetText(Concat('x', strikes)); }

void ActivityBattle::CloseCurtain(float seconds) { Tween::Fade(*curtain, 1, seconds); }
void ActivityBattle::OpenCurtain(float seconds) { Tween::Fade(*curtain, 0, seconds); }

void ActivityBattle::OnBack() {
    if (pausePanel->IsActive()) return OnContinue();
    OnPause();
}

void ActivityBattle::OnPause() {
    if (play) play->Pause();
    pausePanel->Show();
}

void ActivityBattle::OnContinue() {
    if (play) play->Resume();
    pausePanel->Hide();
}

void ActivityBattle::OnExit() { GameFramework::AskToLeave(WhileShown(&ActivityBattle::GiveUp)); }

void ActivityBattle::GiveUp() {
    OnContinue();
    if (play) play->GiveUp();
}

}
